#pragma once
#include <set>
#include <string>

#include "client/device/DebugConsole.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// Fills the debug console with what the game has to say and to try. The remote configuration decides whether testers
/// can open it.
class DebugConsoleModule : public IModule {
public:
    void UpdateSettings();
    void UpdateOptions();
    /// Nothing when there is one of that name.
    void AddOption(DebugConsole::Option option);
    void RemoveOption(const std::string& name);
    void RemoveAllOptions();

    /// As if the system had paused or resumed the application.
    static void SimulatePause(bool paused);
    /// Asks the backend for the item of the two values; only those for development answer.
    void GenerateItem() const;

    const DebugConsole& Console() const { return _console; }

    void OnCreate() override {}
    void Dispose() override;
    void ModuleUpdate(float) override { _console.Update(); }
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;

private:
    void RemoveInfos();

    DebugConsole _console;
    std::set<std::string> _options;  // by name
    std::string _generateItemKey;
    int32_t _generateItemQty = 1;
};

}  // namespace Ostrels
