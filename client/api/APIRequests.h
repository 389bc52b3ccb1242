#pragma once
#include <string>

#include "common/json/JsonNode.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// Has the settings of the hosted database, without which the game does not start, and the rule for error texts. The
/// backend's services themselves are in client/api/services; their operations are static.
class APIRequests : public IModule {
public:
    struct SupabaseEndPoint {
        std::string Url;
        std::string PublicKey;
        std::string RedirectUrl;  // of the sign-in alone
    };

    /// What the body of a failed answer says: its cause, else its message, else nothing.
    static std::string GetErrorText(const Common::JsonNode& body);

    // Empty where the remote configuration says nothing.
    SupabaseEndPoint GetSupabaseEndPoint() const;
    SupabaseEndPoint GetSupabaseAuthEndPoint() const;
    /// The hosted database is not told who plays.
    void SetAccessToken(const std::string&) {}

    void OnCreate() override;
    void Dispose() override {}
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    bool IsModuleLoading() override { return _isLoading; }
    bool CanUpdateWhileCoreInitialize() override { return true; }

private:
    bool _isLoading = false;
};

}  // namespace Ostrels
