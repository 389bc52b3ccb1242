#include "client/menu/settings/SettingsView.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/match/session/LocalBattleController.h"
#include "client/state/session/OnlineSession.h"
#include "client/state/session/RunInfo.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"
#include "engine/drawing/Window.h"
#include "engine/world/World.h"
#include "framework/services/App.h"
#include "framework/ui/Localization.h"

namespace Ostrels {
namespace {

struct Resolution {
    const char* DisplayName;
    int Width, Height;  // pixels
};
constexpr Resolution Resolutions[] = {
    {"3840x2160", 3840, 2160}, {"1920x1080", 1920, 1080}, {"1280x720", 1280, 720}, {"1366x768", 1366, 768}};

/// Their system decides about the screen.
bool IsPhone() {
    const std::string& platform = Core::App()->SessionInfo().Platform;
    return platform == "Android" || platform == "iOS";
}

}  // namespace

void SettingsView::MonoAwake() {
    UIContent::MonoAwake();
    InitializeDisplay();
    InitializeSoundSystem();
    InitializeLanguage();
    InitializeButtons();
    _buildInfo->SetRichText(false);
    _buildInfo->SetText(Info());
}

void SettingsView::InitializeDisplay() {
    if (IsPhone()) {
        _resolutionDropdown->Owner().SetActive(false);
        _windowedToggle->Owner().SetActive(false);
        return;
    }
    std::vector<std::string> names;
    for (const Resolution& resolution : Resolutions) names.emplace_back(resolution.DisplayName);
    _resolutionDropdown->SetOptions(std::move(names));
    _resolutionDropdown->OnValueChanged.Add([](int index) {
        const Resolution& chosen = Resolutions[index];
        if (auto* const window = Engine::Window::Current()) window->SetResolution({chosen.Width, chosen.Height});
    });
    _windowedToggle->OnValueChanged.Add([](bool isWindowed) {
        if (auto* const window = Engine::Window::Current()) window->SetFullScreen(!isWindowed);
    });
    ShowDisplay();
}

void SettingsView::ShowDisplay() {
    const glm::ivec2 size = GetWorld().Screen.Size;
    const auto* const current = std::ranges::find_if(
        Resolutions, [&](const Resolution& other) { return other.Width == size.x && other.Height == size.y; });
    const int index =
        current == std::end(Resolutions) ? Engine::Dropdown::None : static_cast<int>(current - Resolutions);
    _resolutionDropdown->SetPlaceholder(std::to_string(size.x) + "x" + std::to_string(size.y));
    if (index != _resolutionDropdown->Value()) _resolutionDropdown->SetWithoutNotify(index);
    const Engine::Window* const window = Engine::Window::Current();
    _windowedToggle->SetWithoutNotify(!window || !window->IsFullScreen());
}

void SettingsView::InitializeSoundSystem() {
    ConnectVolume(*_volumeSliderVfx, _muteVfxButton.Get(), AudioChannel::SFX, "UserVolumeVfx", "MuteVfx");
    ConnectVolume(*_volumeSliderMusic, _muteMusicButton.Get(), AudioChannel::Music, "UserVolumeMusic", "MuteMusic");
    ConnectVolume(*_volumeSliderSystem, nullptr, AudioChannel::System, "UserVolumeSystem", "");
}

void SettingsView::ConnectVolume(Engine::Slider& slider, Engine::Toggle* mute, AudioChannel channel,
                                 const char* volumeKey, const char* muteKey) {
    Engine::Preferences& chosen = GetWorld().Preferences;
    const auto apply = [&chosen, channel, volumeKey, muteKey] {
        IAudioManager* const sounds = Core::AudioController()->AudioManager();
        if (sounds) sounds->SetVolume(channel, chosen.GetInt(muteKey) == 1 ? 0 : chosen.GetFloat(volumeKey, 1));
        chosen.Save();
    };
    slider.SetWithoutNotify(chosen.GetFloat(volumeKey, 1));
    slider.OnValueChanged.Add([&chosen, volumeKey, apply](float volume) {
        chosen.SetFloat(volumeKey, volume);
        apply();
    });
    if (!mute) return;
    mute->SetWithoutNotify(chosen.GetInt(muteKey) == 1);
    mute->OnValueChanged.Add([&chosen, muteKey, apply](bool isMuted) {
        chosen.SetInt(muteKey, isMuted ? 1 : 0);
        apply();
    });
}

void SettingsView::InitializeLanguage() {
    _languages = Core::Localization()->GetSupportedLanguages(false);
    std::vector<std::string> names;
    std::ranges::transform(_languages, std::back_inserter(names), &LocalizationKeys::GetLanguageName);
    _languageDropdown->SetOptions(std::move(names));
    const auto current = std::ranges::find(_languages, Core::Localization()->GetCurrentLanguage());
    _languageDropdown->SetWithoutNotify(current == _languages.end() ? Engine::Dropdown::None
                                                                    : static_cast<int>(current - _languages.begin()));
    _languageDropdown->OnValueChanged.Add(
        [this](int index) { Core::Localization()->ChangeLanguage(_languages[static_cast<size_t>(index)]); });
}

void SettingsView::InitializeButtons() {
    Engine::Application& application = GetWorld().Application;
    _copyDeviceId->OnClick().Add([&application] { application.Copy(Core::App()->SessionInfo().DeviceId); });
    _copyUserId->OnClick().Add([&application] { application.Copy(Info()); });
    _restartButton->OnClick().Add(&Core::Reset);
    _quitButton->OnClick().Add([&application] { application.Quit(); });
    _logoutButton->Owner().SetActive(GameCore::OnlineSession()->IsUserLogged());
    _logoutButton->OnClick().Add([] { GameCore::OnlineSession()->Logout(); });
    _battle->OnClick().Add([] { Core::GetModule<LocalBattleController>()->StartRandomBattle(true); });
    _showInfoButton->OnClick().Add([this] { _buildInfoContainer->SetActive(!_buildInfoContainer->IsActiveSelf()); });
}

std::string SettingsView::Info() {
    const User* const user = GameCore::User();
    std::string text = "User Info\nUser Id: " + (user ? user->Info().Id() : "") +
                       "\nUser Name: " + (user ? user->Info().Name() : "") + "\n";
    std::string category;
    for (const RunInfo& info : RunInfo::Read()) {
        if (info.Category != category) text += "\n" + info.Category + "\n";
        category = info.Category;
        text += info.Title + ": " + info.Value + "\n";
    }
    return text + "\n";
}

}  // namespace Ostrels
