// Uses the gallery as a player would.
#include "apps/gallery/GalleryPages.h"
#include "engine/world/Authoring.h"
#include "engine/world/Log.h"
#include "engine/world/Template.h"
#include "framework/core/modules/ReflectionHelpers.h"
#include "framework/ui/widgets/UIButton.h"
#include "tests/engine/ui/UiFixture.h"

namespace Engine {
namespace {

// Opens the whole gallery for each test and plays it through the fixture's player, finding objects
// by name and reading results from the labels on the pages.
class GalleryTest : public UiFixture {
protected:
    // The gallery's classes are added before the gallery is opened. A failure throws, because
    // GoogleTest's fatal assertions cannot be used in a constructor; the test body then does not
    // run.
    GalleryTest() : UiFixture({CONTENT_DIR, CONTENT_DIR "/../apps/gallery/content"}) {
        Gallery::AddGalleryClasses(world);
        Ostrels::ReflectionHelpers::Clear();
        if (!Gallery::OpenGallery(world)) throw std::runtime_error("the gallery does not open");
        world.RunFrames(3);
    }
    // A failed ASSERT leaves just this helper, not the calling test, which goes on with the page
    // that was open before.
    void OpenPage(const std::string& tab) {
        ASSERT_TRUE(player.Tap("gallery/safe/tabs/" + tab)) << player.Problem();
        world.RunFrames(10);
    }
    // The "action" label keeps its last message, so a control that does nothing gives back the
    // text of the one tapped before it. That is how the disabled controls are checked.
    std::string TapAndRead(std::string_view name) {
        EXPECT_TRUE(player.Tap(PathOf(name))) << player.Problem();
        return Get<Text>("action").GetText();
    }
};

TEST_F(GalleryTest, EveryPartOfTheLibraryOpensWithoutComplaint) {
    std::string complaints;
    // Collects errors logged while the templates open and run, so a part that opens but complains
    // fails the test as well.
    const uint32_t listener = Log::Subscribe([&complaints](const LogMessage& message) {
        if (message.Level >= LogLevel::Error) complaints += message.Context + ": " + message.Text + "\n";
    });
    int count = 0;
    // Each template under "lib/" is put into the gallery and given two frames. The instances are
    // not removed, so later ones open beside the earlier ones.
    for (const std::string& address : world.Assets().List(typeid(Template))) {
        if (!address.starts_with("lib/")) continue;
        ++count;
        if (!world.Instantiate(address, world.Find("gallery"))) complaints += address + " does not open\n";
        world.RunFrames(2);
    }
    // The listener holds a reference to the local string, so it must be gone before the function
    // returns. A fatal assertion placed above this line could skip it.
    Log::Unsubscribe(listener);
    // Guards against a listing that finds nothing, with which the loop would pass without testing
    // a thing.
    EXPECT_GT(count, 15);
    EXPECT_EQ(complaints, "");
}

// A button class that the library has no template for by name; the scaffold is expected to fall
// back on "lib/button" for its base class.
class LoudButton : public Ostrels::UIButton {
    ENGINE_CLASS(LoudButton, UIButton) { FIELD(_volume); }
    float _volume = 1;
};

// Its two required references are what the scaffold has to fill, one with an input box and one
// with a button.
class LoginScreen : public Component {
    ENGINE_CLASS(LoginScreen, Component) {
        FIELD(_name, Required);
        FIELD(_go, Required);
    }

public:
    Ref<InputField> _name;
    Ref<LoudButton> _go;
};

TEST_F(GalleryTest, AFirstTemplateOfAScreenIsMadeOfTheLibrary) {
    world.Classes().Add<LoudButton>();
    world.Classes().Add<LoginScreen>();
    std::string problem;
    const std::string text = ScaffoldTemplate(world, "LoginScreen", problem);
    EXPECT_NE(text.find("lib/input_box"), std::string::npos) << text;
    EXPECT_NE(text.find("lib/button"), std::string::npos) << text;
    // The scaffolded text is parsed and opened like any other template, so the test covers that it
    // works and not just what it says.
    SceneObject* const screen = world.Instantiate(world.Assets().ParseTemplate("login", text), world.Find("gallery"));
    ASSERT_TRUE(screen);
    int clicks = 0;
    // Going through _go shows that the scaffold bound the reference to the very button that the
    // tap reaches.
    screen->Get<LoginScreen>()->_go->OnClick.Add([&clicks] { ++clicks; });
    EXPECT_TRUE(player.Tap(screen->Get<LoginScreen>()->_go->Owner().Path())) << player.Problem();
    EXPECT_EQ(clicks, 1);
}

TEST_F(GalleryTest, ControlsAnswerToFingersAndKeys) {
    EXPECT_EQ(TapAndRead("Play"), "Clicked Play");
    EXPECT_EQ(TapAndRead("Locked"), "Clicked Play") << "a disabled button must stay silent";
    EXPECT_EQ(TapAndRead("Music"), "Switched Music off");
    EXPECT_EQ(TapAndRead("LockedSwitch"), "Switched Music off");

    Slider& volume = Get<Slider>("Volume");
    // Pulls far past the left end; the value stops at 0.
    ASSERT_TRUE(player.Drag(PathOf("Volume"), {-1000, 0})) << player.Problem();
    EXPECT_EQ(volume.Value(), 0);
    Slider& players = Get<Slider>("Players");
    ASSERT_TRUE(player.Drag(PathOf("Players"), {70, 0})) << player.Problem();
    EXPECT_EQ(players.Value(), 4) << "whole numbers only";

    Dropdown& language = Get<Dropdown>("Language");
    TapAndRead("Language");
    ASSERT_TRUE(language.IsOpen());
    // Tap returns false when the touch would not reach the object, so a refusal is the expected
    // result here.
    EXPECT_FALSE(player.Tap(PathOf("Play"))) << "the open list takes every touch";
    // Items count from 0, so item[1] is the second entry and the value becomes 1.
    ASSERT_TRUE(player.Tap(language.Owner().Path() + "/list/area/viewport/content/item[1]")) << player.Problem();
    EXPECT_EQ(language.Value(), 1);
    EXPECT_EQ(Get<Text>("action").GetText(), "Chose Deutsch");
    EXPECT_FALSE(language.IsOpen());
}

TEST_F(GalleryTest, AListAtTheLowerEdgeOpensUpwards) {
    const auto low = world.Assets().ParseTemplate(
        "low", R"({"use": "lib/dropdown", "anchor": "bottom", "with": {"options": ["one", "two", "three"]}})");
    Dropdown& dropdown = *world.Instantiate(low, world.Find("gallery"))->Get<Dropdown>();
    // The direction is not measured. The dropdown sits at the bottom edge, and being able to tap
    // the third entry shows that the list has room on the screen.
    ASSERT_TRUE(player.Tap(dropdown.Owner().Path())) << player.Problem();
    ASSERT_TRUE(player.Tap(dropdown.Owner().Path() + "/list/area/viewport/content/item[2]")) << player.Problem();
    EXPECT_EQ(dropdown.Value(), 2);
}

TEST_F(GalleryTest, TypingCountsCharactersAndRefusesWhatDoesNotBelong) {
    InputField& name = Get<InputField>("Name");
    player.Type("lost");
    EXPECT_EQ(name.GetText(), "") << "nothing has the focus yet";
    TapAndRead("Name");
    EXPECT_TRUE(world.Input.WantsText);
    // Thirteen characters are typed, spaces and the fox counting as one each, and the field takes
    // twelve, so the last one is dropped.
    player.Type("Zoë 🦊 日本語のなまえ");
    EXPECT_EQ(name.GetText(), "Zoë 🦊 日本語のなま") << "twelve characters, however many bytes they take";
    // Backspace takes the twelfth character, Home and Delete take the leading Z, and C takes its
    // place: eleven characters remain, which the pasting below relies on.
    player.Press(Key::Backspace);
    player.Press(Key::Home);
    player.Press(Key::Delete);
    player.Type("C");
    EXPECT_EQ(name.GetText(), "Coë 🦊 日本語のな");

    // Mark everything, cut it, put it back twice.
    const auto control = [this](Key key) {
        // The frame between press and release lets the field handle the key while it is held.
        world.Input.FeedKey(key, true, false, true);
        world.RunFrame();
        world.Input.FeedKey(key, false);
    };
    control(Key::A);
    control(Key::X);
    EXPECT_EQ(name.GetText(), "");
    // The first paste puts back eleven characters. The second has room for one more, so just its
    // leading C fits.
    control(Key::V);
    control(Key::V);
    EXPECT_EQ(name.GetText(), "Coë 🦊 日本語のなC");

    InputField& code = Get<InputField>("Code");
    TapAndRead("Code");
    EXPECT_FALSE(name.IsFocused());
    // The hyphen, space, line break and exclamation mark are refused. Digits are allowed, as 1 and
    // 2 show, so the 7 is dropped for length: the field is full at six characters.
    player.Type("a-b 1\n2!éß7");
    EXPECT_EQ(code.GetText(), "ab12éß");
    // Enter hands in the text and also gives up the focus, after which no text input is wanted.
    player.Press(Key::Enter);
    EXPECT_EQ(Get<Text>("action").GetText(), "Entered ab12éß");
    EXPECT_FALSE(world.Input.WantsText);
}

TEST_F(GalleryTest, LinksInATextCanBeFollowed) {
    OpenPage("tabText");
    Text& terms = Get<Text>("terms");
    const auto links = terms.Lines().Links();
    // Fatal, since links[1] is read below.
    ASSERT_EQ(links.size(), 2u);
    // Link areas are measured from the lower corner of the text's rectangle, so the corner is
    // added before the point is turned into a screen pixel.
    const glm::vec2 corner = terms.Owner().LocalRect().Min();
    const auto click = [&](glm::vec2 point) {
        const glm::vec2 pixel(terms.Owner().PointToWorld({corner + point, 0}));
        Touch(TouchPhase::Began, pixel);
        Touch(TouchPhase::Ended, pixel);
    };
    click(links[1].Areas[0].Center());
    EXPECT_EQ(Get<Text>("followed").GetText(), "Followed the link privacy");
}

TEST_F(GalleryTest, TenThousandCellsScrollWithAFewObjects) {
    OpenPage("tabCollection");
    VirtualGrid& grid = Get<VirtualGrid>("grid");
    ASSERT_EQ(grid.Count(), 10000u);
    // Cells count from 0 and labels from 1, so cell 2 shows "No. 3". This choice is looked at
    // again at the end of the test.
    ASSERT_TRUE(player.Tap(grid.CellOf(2)->Path())) << player.Problem();
    EXPECT_EQ(Get<Text>("selection").GetText(), "Chosen: No. 3");

    ASSERT_TRUE(player.Drag(PathOf("grid"), {0, -350}, 5));
    EXPECT_LT(grid.ScrollPosition(), 0);
    EXPECT_GT(grid.ScrollPosition(), -200) << "beyond its start it gives way only a little";
    // Gives the grid time to spring back to its start.
    world.RunFrames(60);
    EXPECT_EQ(grid.ScrollPosition(), 0);
    ASSERT_TRUE(player.Drag(PathOf("grid"), {0, 300}, 5));
    const float pushed = grid.ScrollPosition();
    EXPECT_GT(pushed, 250);
    world.RunFrames(5);
    // The finger is already up, so any further movement comes from the momentum of the drag.
    EXPECT_GT(grid.ScrollPosition(), pushed) << "a push goes on for a while";

    EXPECT_TRUE(player.Tap(PathOf("end"))) << player.Problem();
    world.RunFrames(60);
    // At the far end item 9999 has a cell and item 2 has none: objects exist for what is near the
    // view, and the child count stays under 100 for 10000 items.
    ASSERT_TRUE(grid.CellOf(9999));
    EXPECT_FALSE(grid.CellOf(2));
    EXPECT_LT(Named("content").Children().size(), 100u);
    EXPECT_TRUE(player.Tap(PathOf("start")));
    world.RunFrames(60);
    ASSERT_TRUE(grid.CellOf(2));
    EXPECT_TRUE(grid.CellOf(2)->Get<Toggle>()->IsOn()) << "the choice belongs to the item, not to the object";
    EXPECT_FALSE(grid.CellOf(3)->Get<Toggle>()->IsOn());
}

TEST_F(GalleryTest, PagesAreTurnedByTabsAndSwipes) {
    OpenPage("tabPages");
    // Lets the turn finish before it looks. Any number of children other than one gives "none", so
    // an old page left beside the new one makes the comparison fail.
    const auto page = [this] {
        world.RunFrames(10);
        const SceneObject& leaf = Named("leaf");
        return leaf.Children().size() == 1 ? leaf.Children()[0]->GetInChildren<Text>()->GetText() : "none";
    };
    const std::string forest = "Swipe to turn the page", shore = "The shore at low tide",
                      peak = "High above everything";
    EXPECT_EQ(page(), forest);
    ASSERT_TRUE(player.Tap(PathOf("tabShore"))) << player.Problem();
    EXPECT_EQ(page(), shore);
    // Tabs and swipes share one position: tap to shore, swipe to peak, swipe again without effect,
    // swipe back to shore. The toggle checked last shows that a swipe also moves the tabs.
    const auto swipe = [this](float way) { ASSERT_TRUE(player.Drag(PathOf("leaf"), {way, 0}, 5)) << player.Problem(); };
    swipe(-300);
    EXPECT_EQ(page(), peak) << "on from the tab that was tapped";
    swipe(-300);
    EXPECT_EQ(page(), peak) << "the last one";
    swipe(300);
    EXPECT_EQ(page(), shore);
    EXPECT_TRUE(Get<Toggle>("tabShore").IsOn());
}

TEST_F(GalleryTest, APanelSlidesOnceUntilItStands) {
    OpenPage("tabWidgets");
    const SceneObject& drawer = Named("drawer");
    world.RunFrames(30);
    // Read after 30 frames so that the panel is at rest; the exact comparisons with open and open
    // + 440 need that.
    const float open = drawer.AnchoredPosition().x;
    ASSERT_TRUE(player.Tap(PathOf("Drawer"))) << player.Problem();
    world.RunFrames(30);
    EXPECT_EQ(drawer.AnchoredPosition().x, open + 440);
    Toggle& toggle = Get<Toggle>("Drawer");
    toggle.SetIsOn(false);
    world.RunFrames(3);
    toggle.SetIsOn(true);
    world.RunFrames(30);
    EXPECT_EQ(drawer.AnchoredPosition().x, open) << "what is asked in between is ignored";
}

TEST_F(GalleryTest, ANotchMovesTheControlsAside) {
    OpenPage("tabWidgets");
    // The shift is checked against the place before the tap, so the test does not depend on where
    // the page puts the button.
    const float before = Named("back").Position().x;
    ASSERT_TRUE(player.Tap(PathOf("Notch"))) << player.Problem();
    world.RunFrames(3);
    EXPECT_NEAR(Named("back").Position().x, before + 86.4f, 0.1f);
}

TEST_F(GalleryTest, APopUpCoversTheScreenUntilItIsClosed) {
    OpenPage("tabPopup");
    ASSERT_TRUE(player.Tap(PathOf("open"))) << player.Problem();
    world.RunFrames(30);
    // The tab is out of reach while the pop-up covers it. The same tap has to succeed once the
    // pop-up has closed.
    EXPECT_FALSE(player.Tap("gallery/safe/tabs/tabText"));
    ASSERT_TRUE(player.Tap(PathOf("cancel"))) << player.Problem();
    world.RunFrames(30);
    EXPECT_TRUE(player.Tap("gallery/safe/tabs/tabText")) << player.Problem();
}

TEST_F(GalleryTest, CreaturesAreDraggedIntoTheTeamAndTradePlaces) {
    OpenPage("tabTeam");
    // A creature is a child of the slot it stands in, so the parent's name tells its place.
    const auto placeOf = [this](std::string_view token) { return Named(token).Parent()->Name(); };
    ASSERT_TRUE(player.DragTo(PathOf("kilnox"), PathOf("second"))) << player.Problem();
    world.RunFrames(30);
    EXPECT_EQ(placeOf("kilnox"), "second");
    // Zero relative to the slot: it has settled there and did not stay where the finger let go.
    EXPECT_EQ(Named("kilnox").LocalPosition(), glm::vec3(0));
    // Dropped on a creature, not on an empty slot. The two trade places, so kilnox goes to bench4,
    // where voltern came from.
    ASSERT_TRUE(player.DragTo(PathOf("voltern"), PathOf("kilnox"))) << player.Problem();
    world.RunFrames(30);
    EXPECT_EQ(placeOf("voltern"), "second");
    EXPECT_EQ(placeOf("kilnox"), "bench4");
    ASSERT_TRUE(player.Drag(PathOf("voltern"), {0, 160}));
    world.RunFrames(30);
    EXPECT_EQ(placeOf("voltern"), "second") << "let go outside of every slot, it flies back";
}

}  // namespace
}  // namespace Engine
