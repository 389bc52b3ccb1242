/*
 * Checks timelines, animation players and clip players by letting them run and looking at what
 * they leave behind. For timelines, clips of a test class write each callback into one shared
 * string, which a helper empties, fills by evaluating the director once at a given time, and
 * returns, so a test reads the exact order of events. Timeline files give times in milliseconds,
 * while the code counts in seconds. The player tests build a world of their own and compare
 * positions, colours and scales after a fixed number of frames.
 */
#include "engine/stage/SpriteRenderer.h"
#include "engine/stage/Stage.h"
#include "engine/timeline/AnimationPlayer.h"
#include "engine/timeline/ClipPlayer.h"
#include "engine/timeline/Director.h"
#include "tests/engine/ui/UiFixture.h"
#include "tests/engine/world/ContentFixture.h"

namespace Engine {
namespace {

// Lives outside the fixture because the engine makes the clips, and they have no other way to
// reach the test.
std::string told;

class NoteClip : public ClipBehaviour {
    // The name is required, which one of the broken files further down relies on by leaving it
    // out.
    ENGINE_CLASS(NoteClip, ClipBehaviour) { FIELD(_name, Required); }

public:
    // Writes the name, "*" if the track is bound and "!" on the first call of this instance. The
    // note comes before the rest, so it is there even when the clip then stops its director or
    // throws.
    void OnProcess(const ClipFrame& frame, Object* bound) override {
        told += _name + (bound ? "*" : "") + (_count++ == 0 ? "!" : "") + " ";
        // The bound object is cast without a check, so a test using "stopper" or "changer" has to
        // bind its track to a director. The name and the frame are read again after the call, so
        // both must stay valid until this method returns, even though the timeline has been
        // stopped or taken away.
        if (_name == "stopper") static_cast<Director*>(bound)->Stop();
        if (_name == "changer") static_cast<Director*>(bound)->SetAsset(nullptr);
        if (_name == "broken") throw std::runtime_error("broken clip");
        // Not reached by a clip that throws.
        lastTime = frame.Time;
    }
    void OnPause(const ClipFrame& frame) override {
        EXPECT_TRUE(frame.IsPaused);
        told += "-" + _name + " ";
    }
    // Can be told apart from a pause by its "~", so a test can see that clips are paused before
    // they are destroyed.
    void OnInstanceDestroy() override { told += "~" + _name + " "; }
    // Shared by the instances, it holds the time of whichever clip was processed last.
    static inline double lastTime = 0;

private:
    std::string _name;
    // Belongs to the instance, so a second "!" for the same name proves that a new clip was made.
    int _count = 0;
};

class TimelineTest : public ContentFixture {
protected:
    TimelineTest() {
        // The track has to be known before a timeline that names it is compiled, so it is
        // registered before the test body runs.
        InstallStage(*world).Tracks.Add<NoteClip>("NoteTrack");
        told.clear();
    }
    // Each call makes a new object with its own director, while the timeline asset is looked up by
    // its name.
    Director& Make(const std::string& name) {
        auto& director = world->Create("player").Add<Director>();
        director.SetAsset(world->Assets().Find<Timeline>(name));
        return director;
    }
    // Empties the notes first, so the result holds just what this one evaluation caused. The time
    // may also go backwards.
    static std::string At(Director& director, double time) {
        told.clear();
        director.SetTime(time);
        director.Evaluate();
        return told;
    }
};

TEST_F(TimelineTest, ClipsComeAndGoInOrder) {
    // The clips are listed out of order on purpose, late before early. "moment" has no length.
    Write("timelines/two.json", R"({"length": 1000, "tracks": [
        {"track": "NoteTrack", "clips": [{"clip": "NoteClip", "at": 500, "for": 500, "_name": "late"},
                                         {"clip": "NoteClip", "at": 0, "for": 500, "_name": "early"}]},
        {"track": "NoteTrack", "clips": [{"clip": "NoteClip", "at": 200, "for": 300, "_name": "second"},
                                         {"clip": "NoteClip", "at": 700, "_name": "moment"}]}]})");
    Load();
    Director& director = Make("two");
    ASSERT_TRUE(director.Asset()) << Messages();
    director.Play();
    EXPECT_EQ(told, "") << "playing evaluates nothing by itself";
    director.Bind(1, &director);
    EXPECT_EQ(At(director, 0), "early! ");
    // The star shows that only the second track is bound. That track is processed last, so
    // lastTime belongs to "second", which starts at 0.2 and is therefore at its own time 0.
    EXPECT_EQ(At(director, 0.2), "early second*! ");
    EXPECT_NEAR(NoteClip::lastTime, 0, 1e-9);
    // Those that end go before the next begin, on all tracks.
    EXPECT_EQ(At(director, 0.5), "-early -second late! ");
    EXPECT_EQ(At(director, 0.7), "late moment*! ") << "a clip without a length lasts one frame";
    EXPECT_EQ(At(director, 0.72), "-moment late ");
    // Going back ends "late" and takes up "early" again with the same instance, hence no "!".
    EXPECT_EQ(At(director, 0.1), "-late early ");

    Director& other = Make("two");
    other.Play();
    // The "!" shows that the second director made clips of its own from the shared asset.
    EXPECT_EQ(At(other, 0), "early! ") << "what plays at once shares nothing";

    told.clear();
    director.Stop();
    // Only "early" is running and gets a pause. Then every clip is destroyed, also those long
    // over, track by track and by start time within a track.
    EXPECT_EQ(told, "-early ~early ~late ~second ~moment ");
    EXPECT_FALSE(director.IsPlaying());
    EXPECT_EQ(At(director, 0.1), "");
    told.clear();
    other.Owner().Destroy();
    world->RunFrame();
    // The 13 characters cover "-early ~early", the pause and the first destruction. An object
    // destroyed with a playing director has to clean up as Stop does.
    EXPECT_EQ(told.substr(0, 13), "-early ~early");
}

TEST_F(TimelineTest, ClipsMayStopTheirDirectorOrFail) {
    Write("timelines/risky.json", R"({"length": 1000, "tracks": [{"track": "NoteTrack", "clips": [
        {"clip": "NoteClip", "at": 0, "for": 900, "_name": "broken"},
        {"clip": "NoteClip", "at": 100, "for": 100, "_name": "stopper"}]}]})");
    Load();
    Director& director = Make("risky");
    director.Play();
    director.Bind(0, &director);
    EXPECT_EQ(At(director, 0), "broken*! ");
    // What a clip throws is caught and reported, and the director plays on.
    EXPECT_NE(Messages().find("broken clip"), std::string::npos);
    // "broken" is processed again despite its failure, without "!" since it had counted its first
    // call before throwing. "stopper" then ends the timeline from within, and both clips are
    // paused before either is destroyed.
    EXPECT_EQ(At(director, 0.1), "broken* stopper*! -broken -stopper ~broken ~stopper ");
}

TEST_F(TimelineTest, AClipMayTakeTheTimelineAway) {
    Common::JsonNode document;
    ASSERT_TRUE(Common::JsonNode::TryParse(R"({"length": 1000, "tracks": [{"track": "NoteTrack", "clips": [
        {"clip": "NoteClip", "at": 0, "for": 100, "_name": "changer"},
        {"clip": "NoteClip", "at": 0, "for": 100, "_name": "broken"}]}]})",
                                           document));
    std::vector<std::string> problems;
    Director& director = world->Create("player").Add<Director>();
    // Nobody else holds it.
    director.SetAsset(CompileTimeline("lone", document, world->Stage->Tracks, world->Assets(), problems));
    director.Play();
    director.Bind(0, &director);
    // The round is still finished: "broken" gets its turn after "changer", but without a star, as
    // the binding has gone with the asset. Pauses and destructions follow.
    EXPECT_EQ(At(director, 0), "changer*! broken! -changer -broken ~changer ~broken ");
    EXPECT_FALSE(director.IsPlaying());
}

TEST_F(TimelineTest, FilesUseEachOtherAndMistakesAreTold) {
    // A parameter of null has no default and must be given, while "size" may be left out.
    // "{element}" is filled in within the clip's name.
    Write("timelines/pieces/puff.json",
          R"({"params": {"element": null, "size": 2}, "length": 300, "events": {"hit": 10},
        "tracks": [{"track": "NoteTrack", "clips": [{"clip": "NoteClip", "at": 10, "_name": "puff_{element}"}]}]})");
    Write("timelines/fire.json", R"({"use": "pieces/puff", "with": {"element": "fire"}, "length": 500,
        "tracks": [{"use": "pieces/puff", "at": 200, "with": {"element": "ice"}}]})");
    // Each text is paired with a part of the message it must cause. The place in the list gives
    // the file its number, so the entry using "bad4" has to stay at index 4 to refer to itself.
    const std::pair<const char*, const char*> broken[] = {
        {R"({"length": 0})", "length: must be above 0"},
        {R"({"use": "pieces/puff"})", "it needs \"element\""},
        {R"({"use": "pieces/puff", "with": {"element": "ice", "colour": 1}})", "it has no parameter \"colour\""},
        {R"({"use": "pieces/none"})", "use pieces/none"},
        {R"({"use": "bad4"})", "in a ring"},
        {R"({"length": 9, "tracks": [{"track": "Nothing"}]})", "no such kind of track"},
        {R"({"length": 9, "tracks": [{"track": "NoteTrack", "clips": [{"clip": "Other"}]}]})", "takes no such clip"},
        {R"({"length": 9, "tracks": [{"track": "NoteTrack", "clips": [{"clip": "NoteClip"}]}]})", "_name"},
        {"{", "line 1"},
    };
    for (size_t i = 0; i < std::size(broken); ++i) {
        Write("timelines/bad" + std::to_string(i) + ".json", broken[i].first);
    }
    Load();
    const auto fire = world->Assets().Find<Timeline>("fire");
    ASSERT_TRUE(fire) << Messages();
    // The length of the file itself, 500, wins over the 300 of the piece it uses.
    EXPECT_EQ(fire->Duration, 0.5);
    ASSERT_EQ(fire->Tracks.size(), 2u);
    // The used piece starts at 200 and its clip at 10 within it: 210 milliseconds, or 0.21
    // seconds. The track taken over from the file's own "use" comes first.
    EXPECT_NEAR(fire->Tracks[1].Clips[0].Start, 0.21, 1e-9);
    fire->Tracks[0].Clips[0].Make()->OnInstanceDestroy();
    fire->Tracks[1].Clips[0].Make()->OnInstanceDestroy();
    EXPECT_EQ(told, "~puff_fire ~puff_ice ");
    for (size_t i = 0; i < std::size(broken); ++i) {
        // Emptied before each lookup, so the message found below must come from this Find.
        // Mistakes are thus told when a timeline is asked for, not already by Load.
        messages.clear();
        const std::string name = "bad" + std::to_string(i);
        EXPECT_FALSE(world->Assets().Find<Timeline>(name));
        EXPECT_NE(Messages().find(broken[i].second), std::string::npos) << broken[i].first << "\n" << Messages();
        EXPECT_NE(Messages().find(name + ".json"), std::string::npos);
    }
}

TEST(AnimationPlayers, MoveObjectsByNameAndTrigger) {
    World world;
    InstallStage(world);
    SceneObject* const root = world.Instantiate(world.Assets().ParseTemplate("thing", R"({"plain": true,
        "AnimationPlayer": {"_animations": [
            {"Name": "rise", "Length": 1, "Values": [{"Value": "y", "Keys": [[0, 0, 4], [1, 4, 4]]},
                {"Target": "light", "Value": "SpriteRenderer._color", "Keys": [[0, 1], [1, 0]]}]},
            {"Name": "fall", "Length": 1, "Values": [{"Value": "y", "Keys": [[0, 9], [1, 0]]}]}]},
        "kids": [{"id": "light", "SpriteRenderer": {}},
            {"id": "door", "Animator": {"_states": [
                {"Name": "closed", "Length": 1, "Loop": true, "Values": [{"Value": "x", "Keys": [[0, 1]]}]},
                {"Name": "opening", "Length": 0.5, "Values": [{"Value": "x", "Keys": [[0, 2]]}]},
                {"Name": "open", "Length": 1, "Loop": true, "Values": [{"Value": "x", "Keys": [[0, 3]]}]}],
              "_transitions": [{"From": "closed", "To": "opening", "Trigger": "PLAY"}, {"From": "opening", "To": "open"}]}}]})"));
    ASSERT_TRUE(root);
    auto& player = *root->Get<AnimationPlayer>();
    // Ten frames of 0.05 make half a second. "rise" stands first and starts by itself: y is
    // halfway from 0 to 4, and the light's alpha halfway from 1 to 0.
    world.RunFrames(10, 0.05f);
    EXPECT_NEAR(root->LocalPosition().y, 2, 0.01f);
    EXPECT_NEAR(root->Find("light")->Get<SpriteRenderer>()->Alpha(), 0.5f, 0.01f);
    // A speed of 0 holds the animation where it is without ending it.
    player.States()[0].Speed = 0;
    world.RunFrames(10, 0.05f);
    EXPECT_NEAR(root->LocalPosition().y, 2, 0.01f);
    player.States()[1].Time = 1;
    EXPECT_TRUE(player.Play("fall"));
    // 25 frames make 1.25 seconds, more than the one second of "fall", so it has ended and left y
    // on its last key, 0.
    world.RunFrames(25, 0.05f);
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_NEAR(root->LocalPosition().y, 0, 1e-5f);

    SceneObject& door = *root->Find("door");
    auto& animator = *door.Get<Animator>();
    EXPECT_EQ(animator.CurrentState().Name, "closed");
    animator.SetTrigger("PLAY");
    // The trigger takes effect at once: the door already has the value of "opening" though no
    // frame has run.
    EXPECT_EQ(door.LocalPosition().x, 2);
    // 0.55 seconds are just past the half second of "opening". Its transition has no trigger and
    // is taken when the state ends.
    world.RunFrames(11, 0.05f);
    EXPECT_EQ(animator.CurrentState().Name, "open");
    EXPECT_EQ(door.LocalPosition().x, 3);
    // No transition leads away from "open", so the trigger changes nothing.
    animator.SetTrigger("PLAY");
    EXPECT_EQ(animator.CurrentState().Name, "open");
}

TEST(ClipPlayers, ShowAClipToItsEnd) {
    World world;
    InstallStage(world);
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "clips";
    // The scale goes from 1 to 3 in 2 seconds, so it is 1 plus the seconds played. The other
    // template has no AuthoredClip and cannot serve as a clip.
    TryWriteFile(folder / "templates/film.json", R"({"AuthoredClip": {"Length": 2,
        "Values": [{"Target": "egg", "Value": "scale", "Keys": [[0, 1], [2, 3]]}]}, "kids": [{"name": "egg"}]})");
    TryWriteFile(folder / "templates/plain.json", "{}");
    world.Assets().AddFolder(folder);
    auto& player = world.CreateRect("player").Add<ClipPlayer>();
    int ends = 0;
    player.OnFinished.Add([&ends] { ++ends; });
    player.Play();
    EXPECT_FALSE(player.IsPlaying()) << "there is nothing to play";
    ASSERT_TRUE(player.SetClip("film"));
    EXPECT_EQ(player.Length(), 2);
    player.Play();
    world.RunFrames(10, 0.1f);
    // Looks the object up anew on each call, as it belongs to the clip shown under the player.
    const auto size = [&world] { return world.Find("player/film/egg")->LocalScale().x; };
    EXPECT_NEAR(size(), 2, 0.01f);
    player.Pause();
    world.RunFrames(5, 0.1f);
    EXPECT_NEAR(size(), 2, 0.01f);
    player.Play();
    // One second was played before the pause and two more follow, past the end at 2 seconds. The
    // clip stays on its last value.
    world.RunFrames(20, 0.1f);
    EXPECT_FLOAT_EQ(size(), 3) << "the last picture stays";
    world.RunFrames(20, 0.1f);
    // The 20 further frames after the end must not report it again.
    EXPECT_EQ(ends, 1);
    // Playing after the end starts over and shows the first value at once, before a frame has run.
    player.Play();
    EXPECT_FLOAT_EQ(size(), 1) << "from the start";
    // The failure is expected, so its message is kept off the output. The setting is global and
    // has to be switched back on for what follows.
    Log::SetEcho(false);
    EXPECT_FALSE(player.SetClip("plain"));
    Log::SetEcho(true);
    EXPECT_EQ(player.Length(), 0);
    world.RunFrame();
    // A failed SetClip also takes away the clip shown before, and after one more frame nothing of
    // it is left under the player.
    EXPECT_TRUE(world.Find("player")->Children().empty());
    std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace Engine
