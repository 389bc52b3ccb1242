#include "apps/game/SignInPage.h"

#include "client/api/BackendService.h"
#include "common/RandomId.h"
#include "engine/world/World.h"
#include "framework/services/Logger.h"

using Ostrels::BackendService;
using Ostrels::HttpAnswer;
using Ostrels::Logger;

namespace {
constexpr std::string_view Session = "session=";
}

SignInPage::SignInPage(Engine::World& world, std::string server, std::string name)
    : _world(world), _server(std::move(server)), _name(std::move(name)) {
    world.Application.UrlOpener = [this](const std::string& url) { return Open(url); };
    world.AddSystem(Engine::Phase::Update, [this] { _client.Deliver(); });
}

bool SignInPage::IsAddress(std::string_view url) {
    return url.find(Session) != std::string_view::npos;
}

std::string SignInPage::GetPassword() const {
    const std::string key = "SignInPage/" + _name;
    if (!_world.ProtectedStore.Has(key)) {
        _world.ProtectedStore.SetString(key, Common::RandomId());
        _world.ProtectedStore.Save();
    }
    return _world.ProtectedStore.GetString(key);
}

bool SignInPage::Open(const std::string& url) {
    const size_t session = url.find(Session);
    if (session == std::string::npos) return false;
    Ostrels::HttpCall call;
    call.Method = "POST";
    call.Url = _server + "/login";
    call.Headers = {{"Content-Type", "application/x-www-form-urlencoded"}};
    call.Body = url.substr(session) + "&name=" + BackendService::Escape(_name) + "&password=" + GetPassword();
    _client.Send(std::make_shared<const Ostrels::HttpCall>(std::move(call)), 10'000, [this](const HttpAnswer& answer) {
        if (answer.Body.find("YOU'RE LOGGED IN!") == std::string::npos)
            Logger::LogError(_name + " could not be signed in: a name has 3 to 16 characters, and others may have it");
    });
    return true;
}
