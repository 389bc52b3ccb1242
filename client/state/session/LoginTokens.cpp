/*
 * Keeps the login tokens in the world's ProtectedStore. Read first moves tokens that still lie in
 * the plain preferences, so whoever reads finds them in one place. Latest goes further and loads
 * the store again from SharedFile, to see what another game has written there.
 */
#include "client/state/session/LoginTokens.h"

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/logs/Credentials.h"

namespace Ostrels {
namespace {

/// Earlier versions kept the tokens where anybody could read them.
void MoveFromPreferences() {
    Engine::Preferences& plain = Core::World()->Preferences;
    Engine::Preferences& store = Core::World()->ProtectedStore;
    bool hasMoved = false;
    for (const char* key : {LoginTokens::KEY_ACCESS_TOKEN, LoginTokens::KEY_REFRESH_TOKEN}) {
        if (!plain.Has(key)) continue;
        // A token that is already in the protected store wins, and the plain one is dropped either
        // way. If saving the store fails, the plain preferences aren't saved, so their file still
        // holds the tokens for the next attempt.
        if (!store.Has(key)) store.SetString(key, plain.GetString(key));
        plain.Delete(key);
        hasMoved = true;
    }
    // First the copy, so that a crash between the two loses nothing.
    if (hasMoved && store.Save()) plain.Save();
}

}  // namespace

LoginTokens LoginTokens::Read() {
    MoveFromPreferences();
    const Engine::Preferences& store = Core::World()->ProtectedStore;
    LoginTokens tokens{store.GetString(KEY_ACCESS_TOKEN), store.GetString(KEY_REFRESH_TOKEN),
                       store.GetString(KEY_PLAYER)};
    Credentials::Hide(tokens.AccessToken);
    Credentials::Hide(tokens.RefreshToken);
    return tokens;
}

LoginTokens LoginTokens::Latest() const {
    // Replaces the whole store in memory, so changes that have not been saved are lost when the
    // file exists.
    if (std::filesystem::exists(SharedFile)) Core::World()->ProtectedStore = Engine::Preferences(SharedFile, true);
    const LoginTokens stored = Read();
    // Tokens of another player are not taken over. An empty Player matches only tokens that were
    // stored without one.
    return stored.IsComplete() && stored.Player == Player ? stored : *this;
}

void LoginTokens::Store() const {
    Credentials::Hide(AccessToken);
    Credentials::Hide(RefreshToken);
    Engine::Preferences& store = Core::World()->ProtectedStore;
    store.SetString(KEY_ACCESS_TOKEN, AccessToken);
    store.SetString(KEY_REFRESH_TOKEN, RefreshToken);
    store.SetString(KEY_PLAYER, Player);
    store.Save();
}

// Clears only the store; a LoginTokens object that a caller holds keeps its values.
void LoginTokens::Delete() {
    Engine::Preferences& store = Core::World()->ProtectedStore;
    store.Delete(KEY_ACCESS_TOKEN);
    store.Delete(KEY_REFRESH_TOKEN);
    store.Delete(KEY_PLAYER);
    store.Save();
}

}  // namespace Ostrels
