// The whole framework without a window, started against the real stand-in of the online services.
#pragma once
#include <gtest/gtest.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "engine/ui/UserInterface.h"
#include "engine/world/Files.h"
#include "framework/services/App.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/ui/Localization.h"
#include "services/DevServer.h"
#include "tests/Waiting.h"
#include "tests/framework/core/TestApplication.h"

/// Keeps the pop-ups for the test to answer.
class TestPopups : public Ostrels::App::IAppController {
public:
    static inline std::vector<Ostrels::App::ErrorPopup> Shown;

    void ShowErrorPopup(const Ostrels::App::ErrorPopup& popup) override { Shown.push_back(popup); }
    void ShowErrorOnInitializationPopup(const std::string& message) override {
        Ostrels::App::ErrorPopup popup;
        popup.Message = message;
        popup.ConfirmAction = [] { Ostrels::Core::Reset(); };
        Shown.push_back(popup);
    }
    void ShowInputPopup(const Ostrels::App::InputPopup&) override {}
};

/// Knows one text.
class TestTexts : public Ostrels::ILocalizeSource {
public:
    std::string GetTranslation(const std::string& term, bool& isKnown) override {
        isKnown = term == "App/maintenance_timestamp_msg";
        return !isKnown ? "" : _language == "French" ? "Retour {[DATE]}" : "Back at {[DATE]}";
    }
    bool IsLoading() override { return false; }
    void Unload() override {}
    bool ChangeLanguage(const std::string& language) override {
        if (language != "French") return false;
        _language = language;
        OnLanguageChange.Raise();
        return true;
    }
    std::vector<std::string> GetSupportedLanguages(bool) override { return {"English", "French"}; }
    std::string GetCurrentLanguage() override { return _language; }

private:
    std::string _language = "English";
};

class ServicesTest : public testing::Test {
protected:
    explicit ServicesTest(const Ostrels::Online::DevServerOptions& options = ServerOptions()) : Server(options) {
        std::string name = (std::filesystem::temp_directory_path() / "services-XXXXXX").string();
        _folder = mkdtemp(name.data());
        TestPopups::Shown.clear();
        AcceptTerms();
    }
    ~ServicesTest() override {
        World.reset();
        std::filesystem::remove_all(_folder);
    }

    static Ostrels::Online::DevServerOptions ServerOptions() {
        Ostrels::Online::DevServerOptions options;
        options.Content = CONTENT_DIR;
        return options;
    }

    /// For the modules of the test's own.
    virtual void RegisterMore() {}

    void AcceptTerms() { World->Preferences.SetInt("TermsAccepted", 1); }
    /// Puts a layer over the served configuration.
    void Configure(const std::string& name, const std::string& layer) {
        Server.Store().Run("INSERT OR REPLACE INTO layers VALUES (?, ?)", {name, layer});
    }

    void Start() {
        using namespace Ostrels;
        Engine::InstallUserInterface(*World);
        RegisterFrameworkConfigurations(World->Classes());
        RegisterFrameworkComponents(*World);
        World->Assets().AddFolder(CONTENT_DIR);
        const std::string url = R"({"class": "RemoteConfigSettings", "Url": ")" + Server.Url() + R"(/config"})";
        Engine::TryWriteFile(_folder / "configurations/RemoteConfigSettings.json", url);
        Engine::TryWriteFile(_folder / "configurations/MyIpSettings.json", R"({"class": "MyIpSettings"})");
        Engine::TryWriteFile(_folder / "templates/BootScene.json", R"({"name": "Boot"})");
        World->Assets().AddFolder(_folder);
        ReflectionHelpers::Clear();
        RegisterFrameworkClasses();
        ReflectionHelpers::Register<TestPopups, App::IAppController>();
        ReflectionHelpers::Register<TestTexts, ILocalizeSource>();
        RegisterMore();
        Core::StaticInitialize(*World);
    }

    /// Runs frames until it is so. Game time passes faster than real time, so that nobody waits for pauses.
    template <class Condition>
    bool RunUntil(Condition&& condition) {
        return WaitUntil(condition, [this] {
            World->RunFrame(0.02f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        });
    }

    LogRecorder Log;
    Ostrels::Online::DevServer Server;
    std::unique_ptr<Engine::World> World = std::make_unique<Engine::World>();

private:
    std::filesystem::path _folder;
};
