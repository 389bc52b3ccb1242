/*
 * Exercises the module life cycle with small modules that note their hooks in one shared list.
 * Start-up creates modules by falling priority, waits for those that are loading, announces
 * readiness and then updates them, with dependencies tracked separately from loading. The cases
 * also cover hooks that throw, removal in the middle of an update, adding a module again and the
 * order of disposal. Since the list outlives the application, calls made during shutdown can be
 * compared as well.
 */
#include "framework/core/modules/Modules.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "tests/framework/core/TestApplication.h"

using namespace Ostrels;

namespace {

// The application builds the modules from their types, so the tests have no instance to ask and
// read this list instead. The fixture empties it before each test.
std::vector<std::string> calls;

size_t CallsOf(const std::string& call) {
    return static_cast<size_t>(std::count(calls.begin(), calls.end(), call));
}

class ModulesTest : public testing::Test {
protected:
    ModulesTest() { calls.clear(); }
};

class QuietModule : public IModule {
public:
    void OnCreate() override {}
    void Dispose() override {}
};

/// Loads during its first three frames.
class SlowModule : public IModule {
public:
    void OnCreate() override { calls.push_back("slow created"); }
    void Dispose() override { calls.push_back("slow disposed"); }
    int32_t GetPriority() override { return 10; }
    bool IsModuleLoading() override { return Core::World()->Clock.Frame() < 3; }
    void OnModuleLoading(float) override { calls.push_back("slow loading"); }
    // Uses another text when the core isn't ready yet, so counting "slow ready" checks the moment
    // of the call along with its number.
    void OnCoreReady() override { calls.push_back(Core::Initialized() ? "slow ready" : "slow ready too early"); }
    void ModuleUpdate(float) override { calls.push_back("slow updated"); }
};

/// Its dependencies are ready at last after two failures.
class DependentModule : public QuietModule {
public:
    void OnCreate() override { calls.push_back("dependent created"); }
    std::vector<ModuleType> GetDependencies() override { return {typeid(SlowModule)}; }
    void OnDependenciesReady() override {
        calls.push_back("dependent asked");
        // The current call is already in the list: the first two calls throw, the third returns. A
        // throw must therefore lead to another attempt and not count as done.
        if (CallsOf("dependent asked") < 3) throw std::runtime_error("not yet");
    }
};

class ForeverWaitingModule : public QuietModule {
public:
    // No module of exactly this class is added. Classes derived from it, this one among them,
    // don't satisfy the dependency.
    std::vector<ModuleType> GetDependencies() override { return {typeid(QuietModule)}; }
    void OnDependenciesReady() override { calls.push_back("impossible"); }
    void ModuleUpdate(float) override { calls.push_back("waiting updated"); }
};

class ThrowingModule : public IModule {
public:
    void OnCreate() override { throw std::runtime_error("broken OnCreate"); }
    void Dispose() override { throw std::runtime_error("broken Dispose"); }
    // The highest priority in the test puts the failures ahead of the other modules, which shows
    // that those still get their turn.
    int32_t GetPriority() override { return 1000; }
    void OnCoreReady() override { throw std::runtime_error("broken OnCoreReady"); }
    void ModuleUpdate(float) override { throw std::runtime_error("broken ModuleUpdate"); }
};

class UnbuildableModule : public QuietModule {
public:
    UnbuildableModule() { throw std::runtime_error("broken constructor"); }
};

class EarlyModule : public QuietModule {
public:
    // Lets updates start before the core is initialized. The text noted below tells the two phases
    // apart.
    bool CanUpdateWhileCoreInitialize() override { return true; }
    void ModuleUpdate(float) override { calls.push_back(Core::Initialized() ? "late update" : "early update"); }
};

TEST_F(ModulesTest, LoadOverSeveralFramesWhileBrokenOnesAreLoggedAndSkipped) {
    TestApplication<UnbuildableModule, DependentModule, SlowModule, ThrowingModule, ForeverWaitingModule, EarlyModule>
        app;
    // The slow module comes first although it is listed later, because its priority is 10.
    EXPECT_EQ(calls, (std::vector<std::string>{"slow created", "dependent created"}));  // by priority
    EXPECT_EQ(app.Log.Count("broken constructor"), 1);
    EXPECT_EQ(app.Log.Count("broken OnCreate"), 1);

    app.World.RunFrames(2);
    EXPECT_FALSE(Core::Initialized());
    EXPECT_EQ(CallsOf("slow loading"), 4);  // start-up asks twice a frame
    EXPECT_EQ(CallsOf("early update"), 2);
    // One loading module holds back the updates and the dependency calls of the others as well.
    EXPECT_EQ(CallsOf("slow updated") + CallsOf("waiting updated") + CallsOf("dependent asked"), 0);

    app.World.RunFrames(4);
    EXPECT_TRUE(Core::Initialized());
    EXPECT_EQ(app.Log.Count("Core initialized in"), 1);
    EXPECT_EQ(CallsOf("slow ready"), 1);
    // Loading ends in frame 3 and updates begin in that same frame, so frames 3 to 6 give four.
    EXPECT_EQ(CallsOf("slow updated"), 4);
    EXPECT_EQ(CallsOf("late update"), 4);
    // An unmet dependency doesn't keep a module from being updated; only its OnDependenciesReady
    // is withheld.
    EXPECT_EQ(CallsOf("waiting updated"), 4);
    // A module whose OnCreate threw stays in the list and goes on being updated, with each failure
    // logged.
    EXPECT_EQ(app.Log.Count("broken ModuleUpdate"), 4);
    EXPECT_EQ(CallsOf("dependent asked"), 3);
    EXPECT_EQ(app.Log.Count("not yet"), 2);
    EXPECT_EQ(CallsOf("impossible"), 0);
    // Reported once, not in each of the frames spent waiting.
    EXPECT_EQ(app.Log.Count("ForeverWaitingModule waits for QuietModule"), 1);

    // Found by the exact class only.
    EXPECT_NE(Core::GetModule<ForeverWaitingModule>(), nullptr);
    EXPECT_EQ(Core::GetModule<QuietModule>(), nullptr);
    EXPECT_EQ(Core::GetModule<UnbuildableModule>(), nullptr);

    Core::Modules()->AddModule(std::make_unique<SlowModule>(), false);
    EXPECT_EQ(app.Log.Count("Can't add module, a module with the same type: "), 1);
    // The refused duplicate never reaches OnCreate, so the count stays at one.
    EXPECT_EQ(CallsOf("slow created"), 1);

    Core::Modules()->Dispose();
    EXPECT_EQ(CallsOf("slow disposed"), 1);
    EXPECT_GE(app.Log.Count("broken Dispose"), 1);
}

// Each set of arguments is a class of its own, so the five modules aren't turned away as
// duplicates of one type.
template <int Priority, bool First, bool Last>
class OrderedModule : public IModule {
public:
    void OnCreate() override { Note("create "); }
    void Dispose() override { Note("dispose "); }
    int32_t GetPriority() override { return Priority; }
    bool DisposeFirst() override { return First; }
    bool DisposeLast() override { return Last; }

private:
    static void Note(const char* what) { calls.push_back(what + std::to_string(Priority)); }
};

TEST_F(ModulesTest, AreDisposedInThreePassesFromTheLowestPriorityUp) {
    {
        TestApplication<OrderedModule<5, false, true>, OrderedModule<1, false, false>, OrderedModule<2, false, false>,
                        OrderedModule<3, true, true>, OrderedModule<4, true, false>>
            app;
        EXPECT_EQ(calls, (std::vector<std::string>{"create 5", "create 4", "create 3", "create 2", "create 1"}));
        // Drops the creation entries, so that only the disposal at the end of the scope is
        // compared.
        calls.clear();
    }
    // Modules 3 and 4 go first, then 1 and 2, then 5. Module 3 asks for both ends, and being first
    // wins.
    EXPECT_EQ(calls, (std::vector<std::string>{"dispose 3", "dispose 4", "dispose 1", "dispose 2", "dispose 5"}));
    EXPECT_TRUE(Core::IsNull());
}

/// Removes itself and another module in the middle of an update.
class LeavingModule : public IModule {
public:
    ~LeavingModule() override { calls.push_back("leaving freed"); }
    void OnCreate() override {}
    void Dispose() override { calls.push_back("leaving disposed"); }
    // Above the slow module's 10, so the removal happens before that module's first update, which
    // then must not come.
    int32_t GetPriority() override { return 100; }
    void ModuleUpdate(float) override {
        Core::Modules()->RemoveModule(typeid(SlowModule));
        // Dispose runs during this call, but the object may only be freed once the update has
        // returned, since the lines below still write to it.
        Core::Modules()->RemoveModule(*this);
        _value = 7;  // the object is still there
        calls.push_back("left " + std::to_string(_value));
    }

private:
    int _value = 0;
};

TEST_F(ModulesTest, MayRemoveThemselvesAndOthersDuringAnUpdate) {
    TestApplication<SlowModule, LeavingModule> app;
    app.World.RunFrames(5);
    EXPECT_EQ(CallsOf("left 7"), 1);
    EXPECT_EQ(CallsOf("leaving disposed"), 1);
    EXPECT_EQ(CallsOf("leaving freed"), 1);
    EXPECT_EQ(CallsOf("slow disposed"), 1);
    EXPECT_EQ(CallsOf("slow updated"), 0);
    EXPECT_EQ(Core::GetModule<LeavingModule>(), nullptr);
}

class ReloadingModule : public QuietModule {
public:
    bool Loading = false;
    bool IsModuleLoading() override { return Loading; }
    // Goes back to loading on its own, and stays there until the test clears the flag.
    void OnReAdd() override { Loading = true; }
    void OnDependenciesReady() override { calls.push_back("ready"); }
    void ModuleUpdate(float) override { calls.push_back("updated"); }
};

TEST_F(ModulesTest, LoadOnceMoreWhenAddedAgain) {
    TestApplication<ReloadingModule> app;
    app.World.RunFrame();
    EXPECT_EQ(calls, (std::vector<std::string>{"ready", "updated"}));
    auto* module = Core::GetModule<ReloadingModule>();
    Core::Modules()->ReAddModule(*module);
    Core::Modules()->ReAddModule(*module);
    // Adding it twice leaves a single entry in the loading list.
    EXPECT_EQ(Core::Modules()->LoadingModules(), std::vector<IModule*>{module});
    app.World.RunFrame();
    // No update while loading, yet the dependency hook has already run again. Finishing the load
    // later doesn't repeat that hook.
    EXPECT_EQ(CallsOf("updated"), 1);
    EXPECT_EQ(CallsOf("ready"), 2);  // loading and waiting for others are told apart
    module->Loading = false;
    app.World.RunFrame();
    EXPECT_EQ(CallsOf("updated"), 2);
    EXPECT_EQ(CallsOf("ready"), 2);
    EXPECT_TRUE(Core::Modules()->LoadingModules().empty());

    // Built here and never added, so the request must be logged and refused.
    QuietModule stranger;
    Core::Modules()->ReAddModule(stranger);
    EXPECT_EQ(app.Log.Count("Can't re add module, the module is not present on modules"), 1);
}

}  // namespace
