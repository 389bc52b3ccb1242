#pragma once
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// Gives the device's back key its meaning: it closes an open list, goes one screen back, or asks whether to leave the
/// game. While a screen keeps the player, it does nothing.
class AppClose : public IModule {
public:
    /// While blocked the key does nothing.
    void BlockEscape(bool block) { _blockEscape = block; }

    /// Opens the question; only a yes ends the game.
    static void AskWhetherToLeave();

    void OnCreate() override {}
    void Dispose() override {}
    void ModuleUpdate(float deltaTime) override;

private:
    bool _blockEscape = false;
};

}  // namespace Ostrels
