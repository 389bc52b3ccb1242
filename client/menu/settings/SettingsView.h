#pragma once
#include <string>
#include <vector>

#include "engine/ui/Dropdown.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "framework/ui/audio/AudioController.h"
#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {

/// Sound, language, screen and account. Opens with and without a player; everything takes effect at once.
class SettingsView : public UIContent, public IUpdate {
    ENGINE_CLASS(SettingsView, UIContent) {
        FIELD(_muteVfxButton, Engine::Required);
        FIELD(_muteMusicButton, Engine::Required);
        FIELD(_volumeSliderVfx, Engine::Required);
        FIELD(_volumeSliderMusic, Engine::Required);
        FIELD(_volumeSliderSystem, Engine::Required);
        FIELD(_languageDropdown, Engine::Required);
        FIELD(_resolutionDropdown, Engine::Required);
        FIELD(_windowedToggle, Engine::Required);
        FIELD(_logoutButton, Engine::Required);
        FIELD(_restartButton, Engine::Required);
        FIELD(_quitButton, Engine::Required);
        FIELD(_battle, Engine::Required);
        FIELD(_copyDeviceId, Engine::Required);
        FIELD(_copyUserId, Engine::Required);
        FIELD(_showInfoButton, Engine::Required);
        FIELD(_buildInfo, Engine::Required);
        FIELD(_buildInfoContainer, Engine::Required);
    }

public:
    /// Everything that helps to find a fault, as text.
    static std::string Info();

    void MonoAwake() override;
    /// The desktop changes the window, too, and may refuse what was chosen.
    void MonoUpdate(float) override { ShowDisplay(); }

private:
    void InitializeDisplay();
    void ShowDisplay();
    void InitializeSoundSystem();
    void InitializeLanguage();
    void InitializeButtons();
    void ConnectVolume(Engine::Slider& slider, Engine::Toggle* mute, AudioChannel channel, const char* volumeKey,
                       const char* muteKey);

    Engine::Ref<Engine::Toggle> _muteVfxButton, _muteMusicButton;
    Engine::Ref<Engine::Slider> _volumeSliderVfx, _volumeSliderMusic, _volumeSliderSystem;
    Engine::Ref<Engine::Dropdown> _languageDropdown, _resolutionDropdown;
    Engine::Ref<Engine::Toggle> _windowedToggle;
    Engine::Ref<Engine::Button> _logoutButton, _restartButton, _quitButton, _battle;
    Engine::Ref<Engine::Button> _copyDeviceId, _copyUserId, _showInfoButton;
    Engine::Ref<Engine::Text> _buildInfo;
    Engine::Ref<Engine::SceneObject> _buildInfoContainer;
    std::vector<std::string> _languages;  // as the list has them
};

}  // namespace Ostrels
