#pragma once
#include <string>
#include <string_view>

#include "framework/services/http/HttpClient.h"

namespace Engine {
class World;
}

/// Signs in on the page of the online services in place of the player and a browser. This device makes up the password
/// of the new account and keeps it.
class SignInPage {
public:
    SignInPage(Engine::World& world, std::string server, std::string name);

    static bool IsAddress(std::string_view url);

private:
    bool Open(const std::string& url);
    std::string GetPassword() const;

    Engine::World& _world;
    std::string _server, _name;
    Ostrels::HttpClient _client;
};
