/*
 * Writes templates as JSON, instantiates them and checks the objects, fields and messages that
 * result. The classes below declare their fields with macros, which lets templates set them by
 * name, and SetUp adds the components to the world's class table before a test loads its content.
 * The tests go from binding, slots and copies of live objects to refused templates, generated ones
 * and a check of the whole content.
 */
#include "engine/world/Template.h"

#include <gtest/gtest.h>

#include "engine/drawing/Color.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Authoring.h"
#include "engine/world/ClassTable.h"
#include "engine/world/Event.h"
#include "engine/world/World.h"
#include "tests/engine/world/ContentFixture.h"

namespace Engine {
namespace {

// An interface apart from Component: a Ref to it is bound to an object that has a component
// implementing it, here Label.
class IShowsText {
public:
    virtual ~IShowsText() = default;
    virtual std::string Shown() const = 0;
};

class Label : public Component, public IShowsText {
    ENGINE_CLASS(Label, Component) {
        FIELD(_text);
        FIELD(_color);
    }

public:
    std::string Shown() const override { return _text; }
    std::string _text;
    Color _color;
};

enum class Mode { Slow = 1, Fast = 2 };
// Gives the texts by which templates name the values. The parameter has no name because only its
// type matters: it selects the table for this enum.
constexpr auto NamesOf(Mode) {
    return std::array{std::pair{"Slow", Mode::Slow}, std::pair{"Fast", Mode::Fast}};
}

struct Offer {
    ENGINE_RECORD(Offer) {
        FIELD(Price);
        FIELD(Title);
    }

public:
    int Price = 0;
    Ref<IShowsText> Title;
};

class Panel : public Component {
    ENGINE_CLASS(Panel, Component) {
        FIELD(_title, Required);
        FIELD(_mode);
        FIELD(_tag);
        FIELD(_size);
        FIELD(_offers);
        FIELD(_target);
        FIELD(_cell);
        FIELD(_onClose);
        METHOD(Hide);
    }

public:
    // Keeps what the title showed at this moment, so that a test can tell whether the reference
    // was bound before OnCreate ran.
    void OnCreate() override { TitleAtCreation = _title ? _title->Shown() : "unbound"; }
    void Hide() { Owner().SetActive(false); }

    std::string TitleAtCreation;
    Ref<IShowsText> _title;
    Mode _mode = Mode::Slow;
    int _tag = 0;
    glm::vec2 _size{0};
    std::vector<Offer> _offers;
    Ref<SceneObject> _target;
    // Holds something to make copies from, not an object of the scene.
    Prototype<Label> _cell;
    Event<> _onClose;
};

class TemplateTest : public ContentFixture {
protected:
    void SetUp() override {
        world->Classes().Add<Label>();
        world->Classes().Add<Panel>();
        // Lets a template write "text": "5" in place of a whole Label entry with its _text.
        world->Classes().AddShorthand("text", "Label", "_text");
    }
};

TEST_F(TemplateTest, BindsEveryKindOfFieldBeforeAnyCodeRuns) {
    // Makes "tag:rewards" in a template stand for the number 77.
    Write("catalogue.json", R"({"names": {"tag": {"rewards": 77}}})");
    Write("templates/styles.json", R"({"big": {"Label": {"_color": "#102030"}}})");
    // "$label" is replaced by the parameter. "OK" is its default, used when the user of the
    // template gives no other value.
    Write("templates/button.json", R"({"params": {"label": "OK"}, "size": [200, 80], "kids": [
        {"id": "label", "rect": "stretch", "text": "$label", "style": "big"}]})");
    // References start at the object that holds the component: "#" is that object, "#buy/label" a
    // path below it and "#.Hide" a method on it. "buy" comes from the button template with its own
    // label, so the title has to become "Buy" and not "OK".
    Write("templates/shop.json", R"({
        "class": "Panel", "rect": "stretch",
        "set": {"_title": "#buy/label", "_mode": "Fast", "_tag": "tag:rewards", "_size": [3, 4.5], "_target": "#",
                "_offers": [{"Price": 5, "Title": "#price"}], "_cell": "#cell", "_onClose": "#.Hide"},
        "kids": [
            {"id": "buy", "use": "button", "with": {"label": "Buy"}, "anchor": "bottom-right", "margin": 10},
            {"id": "price", "text": "5"},
            {"id": "cell", "prototype": true, "text": "cell"}]})");
    Load();

    SceneObject* shop = world->Instantiate("shop");
    ASSERT_NE(shop, nullptr);
    EXPECT_EQ(shop->Name(), "shop");
    Panel& panel = *shop->Get<Panel>();
    EXPECT_EQ(panel.TitleAtCreation, "Buy");
    EXPECT_EQ(panel._mode, Mode::Fast);
    EXPECT_EQ(panel._tag, 77);
    EXPECT_EQ(panel._size, glm::vec2(3, 4.5f));
    EXPECT_EQ(panel._target, shop);
    ASSERT_EQ(panel._offers.size(), 1u);
    EXPECT_EQ(panel._offers[0].Price, 5);
    EXPECT_EQ(panel._offers[0].Title->Shown(), "5");
    EXPECT_EQ(shop->Find("buy/label")->Get<Label>()->_color.ToHex(), "#102030");

    ASSERT_EQ(shop->Children().size(), 2u);  // the prototype is only copied on demand
    Label* cell = world->Instantiate(panel._cell, shop);
    ASSERT_NE(cell, nullptr);
    EXPECT_EQ(cell->Shown(), "cell");

    SceneObject* button = shop->Find("buy");
    // With both anchors in one point the size no longer depends on a parent, so the numbers below
    // are fixed.
    shop->SetAnchors({0, 0}, {0, 0});
    shop->SetSize({1000, 500});
    // The shop's lower right corner lies at (500, -250) from its centre. The button's pivot sits
    // in that corner, moved inwards by the margin of 10 on both axes: (490, -240).
    EXPECT_EQ(button->PointToWorld({0, 0, 0}) - shop->PointToWorld({0, 0, 0}), glm::vec3(490, -240, 0));

    // RemoveAll does not touch what the template has bound, so Raise still calls Hide.
    panel._onClose.RemoveAll();
    panel._onClose.Raise();
    EXPECT_FALSE(shop->IsActive());
}

TEST_F(TemplateTest, PutsTheUsersChildrenIntoTheSlot) {
    Write("templates/frame.json", R"({"kids": [{"id": "body", "slot": true}, {"id": "footer"}]})");
    Write("templates/popup.json", R"({"use": "frame", "kids": [{"id": "message", "slot": true}]})");
    Write("templates/ask.json",
          R"({"use": "popup", "kids": [{"id": "yes", "use": "frame", "kids": [{"id": "icon"}]}]})");
    Load();
    SceneObject* ask = world->Instantiate("ask");
    ASSERT_NE(ask, nullptr);
    // Each level puts its children into the slot of the template it uses: message goes into
    // frame's body, yes into message. As yes is a frame too, icon goes into the body of yes.
    EXPECT_NE(ask->Find("body/message/yes/body/icon"), nullptr);
    // These are body and footer. The users' children hang below the slot and not beside it.
    EXPECT_EQ(ask->Children().size(), 2u);
}

TEST_F(TemplateTest, RefusesBrokenTemplatesWithPlaceAndReasonAndKeepsTheRest) {
    // Each entry becomes a template file of that name, and the expected text must occur in the log
    // when it is instantiated. The place is written as a path of template, object, class and
    // field, such as "class/a" or "type/Label/_text". The tag 3000000000 is refused because it
    // exceeds the largest int, 2147483647. The entries also use each other: the two loops form one
    // circle, so each reports it from its own start, and "uses_list" builds on "list".
    const struct {
        const char* Name;
        const char* Text;
        const char* Expected;
    } cases[] = {
        {"class", R"({"kids": [{"id": "a", "class": "Nothing"}]})", "class/a: there is no class Nothing"},
        {"missing", R"({"class": "Panel"})", "missing/Panel/_title: Panel needs this field: reference to IShowsText"},
        {"reference", R"({"class": "Panel", "set": {"_title": "#nobody"}})",
         "reference/Panel/_title: there is no object \"#nobody\""},
        {"wrong_target", R"({"class": "Panel", "set": {"_title": "#"}})",
         "wrong_target/Panel/_title: \"#\" has no IShowsText"},
        {"type", R"({"Label": {"_text": 5}})", "type/Label/_text: expected a text, found a number"},
        {"field", R"({"Label": {"_txt": "x"}})", "field/Label/_txt: Label has no such field"},
        {"range", R"({"text": "t", "Panel": {"_title": "#", "_tag": 3000000000}})",
         "range/Panel/_tag: expected a whole"},
        {"symbol", R"({"Label": {"_color": "color:Nope"}})", "nothing is known as \"color:Nope\""},
        {"loop_a", R"({"kids": [{"use": "loop_b"}]})", "the template uses itself: loop_a > loop_b > loop_a"},
        {"loop_b", R"({"kids": [{"use": "loop_a"}]})", "the template uses itself: loop_b > loop_a > loop_b"},
        {"twice", R"({"kids": [{"id": "a"}, {"id": "a"}]})", "two objects have the id \"a\""},
        {"parameter", R"({"kids": [{"use": "good", "with": {"x": 1}}]})", "\"good\" has no parameter \"x\""},
        {"key", R"({"colour": "red"})", "nothing is known as \"colour\""},
        {"kids", R"({"kids": {"id": "a"}})", "\"kids\" must be a list"},
        {"active", R"({"active": "no"})", "\"active\" must be true or false"},
        {"set", R"({"class": "Label", "set": ["_text"]})", "\"set\" must be an object"},
        {"params", R"({"params": ["label"]})", "\"params\" must be an object"},
        {"list", R"([{"id": "a"}])", "expected an object"},
        {"uses_list", R"({"kids": [{"use": "list"}]})", "\"list\" builds on something that is no object"},
        {"json", "{\"kids\": [}", "line 1"},
        {"cell_loop", R"({"text": "t", "Panel": {"_title": "#", "_cell": "cell_loop"}})", "refers to itself"},
    };
    // All files must be there before Load, since some entries refer to others and to "good".
    for (const auto& entry : cases) Write(std::string("templates/") + entry.Name + ".json", entry.Text);
    Write("templates/good.json", R"({"text": "fine"})");
    Load();
    for (const auto& entry : cases) {
        // Drops what Load and the entries before have said, so each entry is judged by its own
        // messages.
        messages.clear();
        // One mistake refuses the whole template, even if it is in a child or a single field.
        EXPECT_EQ(world->Instantiate(entry.Name), nullptr) << entry.Name;
        EXPECT_NE(Messages().find(entry.Expected), std::string::npos) << entry.Name << " said:\n" << Messages();
        EXPECT_NE(Messages().find(std::string(entry.Name) + ".json"), std::string::npos) << Messages();
    }
    EXPECT_NE(world->Instantiate("good"), nullptr);
}

TEST_F(TemplateTest, CopiesALiveObjectAsItWasAuthored) {
    Write("templates/list.json", R"({"text": "title", "kids": [
        {"id": "row", "active": false, "class": "Panel", "set": {"_title": "#inner", "_target": "#outside"},
         "kids": [{"id": "inner", "text": "authored"}]},
        {"id": "outside"}]})");
    Load();
    SceneObject* list = world->Instantiate("list");
    SceneObject* row = list->Find("row");
    // Changes the live object only, so the copy shows whether it is made from the template or from
    // the current state.
    row->Find("inner")->Get<Label>()->_text = "changed";
    SceneObject* copy = world->Instantiate(*row, list);
    ASSERT_NE(copy, nullptr);
    // The row is authored as inactive, but a copy made from it starts active. That is also why its
    // OnCreate has run.
    EXPECT_TRUE(copy->IsActive());
    // "#inner" leads to the copy's own child: the original's child would say "changed".
    EXPECT_EQ(copy->Get<Panel>()->TitleAtCreation, "authored");
    // A reference that leaves the copied part keeps pointing to the same object.
    EXPECT_EQ(copy->Get<Panel>()->_target, list->Find("outside"));
}

TEST_F(TemplateTest, AFirstTemplateOfAClassWorksAsItIs) {
    // "standsFor" offers this template wherever a generated one needs a Label, or something a
    // Label can do, such as showing text.
    Write("templates/lib/label.json", R"({"standsFor": "Label", "params": {"label": ""}, "text": "$label"})");
    Load();
    std::string problem;
    const std::string text = ScaffoldTemplate(*world, "Panel", problem);
    // The generated text is parsed directly, without a file in the folder.
    SceneObject* panel = world->Instantiate(world->Assets().ParseTemplate("panel", text));
    ASSERT_NE(panel, nullptr) << text << Messages();
    EXPECT_EQ(panel->Get<Panel>()->TitleAtCreation, "title");
    // The made-up texts come from the field names without the leading underscore, with the
    // record's field added: _offers and Title give "offers_Title".
    EXPECT_EQ(panel->Get<Panel>()->_offers[0].Title->Shown(), "offers_Title");
    EXPECT_NE(world->Instantiate(panel->Get<Panel>()->_cell), nullptr);
    // An unknown class gives an empty text, and the reason is put into problem.
    EXPECT_EQ(ScaffoldTemplate(*world, "Nothing", problem), "");
    EXPECT_EQ(problem, "There is no class Nothing");
}

TEST_F(TemplateTest, TheCheckFindsWhatIsWrongInAllContent) {
    Write("templates/good.json", R"({"text": "fine"})");
    Write("templates/bad.json", R"({"class": "Panel"})");
    Write("configurations/odd.json", R"({"class": "Offer", "Price": "free"})");
    // SetUp adds only Label and Panel, but the configuration is of class Offer.
    world->Classes().Add<Offer>();
    Load();
    const ContentReport report = CheckContent(*world);
    EXPECT_EQ(report.TemplateCount, 2u);
    ASSERT_EQ(report.Problems.size(), 2u);
    // The configuration's problem comes first, then the template's.
    EXPECT_NE(report.Problems[0].find("odd.json: Price: expected a whole number"), std::string::npos);
    EXPECT_NE(report.Problems[1].find("bad.json: bad/Panel/_title"), std::string::npos);
    // Label counts as used through the "text" in good.json. Panel is named only by the template
    // that fails, so it is still listed.
    EXPECT_EQ(report.UnusedClasses, std::vector<std::string>{"Panel"});
    // The check must leave no objects behind in the world.
    EXPECT_EQ(world->ObjectCount(), 0u);
}

}  // namespace
}  // namespace Engine
