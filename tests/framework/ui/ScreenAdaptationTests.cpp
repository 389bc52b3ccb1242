#include "engine/ui/Slider.h"
#include "framework/core/objects/MonoObjects.h"
#include "framework/ui/audio/AudioController.h"
#include "framework/ui/widgets/ScreenAdaptation.h"
#include "tests/framework/ui/WidgetFixture.h"

namespace Ostrels {
namespace {

class ScreenAdaptationTests : public WidgetFixture {
protected:
    void SetScreen(glm::ivec2 size, const Engine::Rect& safeArea) {
        world.Screen.Resize(size);
        world.Screen.SafeArea = safeArea;
        world.RunFrames(2);
    }
};

TEST_F(ScreenAdaptationTests, TheSafeAreaOfAPhone) {
    SetScreen({2400, 1080}, {80, 0, 2240, 1080});
    Open(
        R"({"name": "wide", "Canvas": {}, "CanvasScaler": {}, "kids": [{"name": "safe", "rect": "stretch", "SafeArea": {}}]})");
    Open(
        R"({"name": "menu", "Canvas": {}, "UICanvasScaler": {}, "kids": [{"name": "inner", "Canvas": {}, "UICanvasScaler": {}}]})");
    EXPECT_NEAR(Named("safe").AnchorMin().x, 0.03333, 1e-4);
    EXPECT_NEAR(Named("safe").AnchorMax().x, 0.96667, 1e-4);
    EXPECT_EQ(Get<Engine::Canvas>("menu").ScaleFactor(), 1);
    EXPECT_EQ(Named("menu").Size(), glm::vec2(2240, 1080));
    EXPECT_EQ(Named("inner").Size(), glm::vec2(2240, 1080)) << "a canvas in a canvas fills it";
    EXPECT_EQ(Named("inner").LocalScale(), glm::vec3(1));

    SetScreen({1080, 1920}, {0, 0, 1080, 1920});
    EXPECT_EQ(Get<Engine::Canvas>("menu").ScaleFactor(), 0.5625f);
    EXPECT_EQ(Named("safe").AnchorMin(), glm::vec2(0));

    Named("inner").SetParent(nullptr);
    world.RunFrames(2);
    EXPECT_EQ(Get<Engine::Canvas>("inner").ScaleFactor(), 0.5625f) << "on its own it has a scale of its own";
}

TEST_F(ScreenAdaptationTests, ScrollBarsAndAreas) {
    Open(R"({"Canvas": {}, "kids": [
        {"name": "bar", "size": [100, 10], "CustomScrollBar": {"_handle": "#handle", "_direction": "LeftToRight", "_size": 0.05},
         "kids": [{"id": "handle", "rect": "stretch"}]},
        {"name": "area", "size": [100, 100], "AutoScrollRect": {"_content": "#content", "_horizontal": true}, "kids": [
            {"id": "content", "anchor": "top-left", "size": [100, 300]}]}]})");
    EXPECT_NEAR(Named("handle").AnchorMin().x, -0.05, 1e-5);
    EXPECT_NEAR(Named("handle").AnchorMax().x, 0.05, 1e-5);
    auto& area = Get<AutoScrollRect>("area");
    EXPECT_TRUE(area.IsVertical());
    EXPECT_FALSE(area.IsHorizontal());
    Named("content").SetSize({300, 50});
    world.RunFrame();
    EXPECT_FALSE(area.IsVertical());
    EXPECT_TRUE(area.IsHorizontal());
}

class Shake : public CameraManager::CameraObject::IShakeHandler {
public:
    Shake(uint16_t weight, float amplitude) : _weight(weight), _amplitude(amplitude) {}
    uint16_t Weight() const override { return _weight; }
    void ShakeCamera(float& amplitude, float& frequency) override {
        amplitude = _amplitude;
        frequency = 1;
    }

private:
    uint16_t _weight;
    float _amplitude;
};

TEST_F(ScreenAdaptationTests, CamerasByName) {
    Open(
        R"({"name": "main", "SceneCamera": {}, "CameraBrain": {}, "CameraSubscriber": {"_cameraName": "main", "_camera": "#"}, "kids": []})");
    Open(R"({"name": "view", "VirtualCamera": {}, "CameraNoise": {}})");
    Open(R"({"name": "second", "SceneCamera": {}, "CameraSubscriber": {"_cameraName": "main", "_camera": "#"}})");
    Open(R"({"name": "sign", "pos": [0, 0, 60], "ConstantScreenSizeUI": {"_cameraName": "main"}})");
    CameraManager& cameras = *Core::CameraManager();
    CameraManager::CameraObject* camera;
    EXPECT_FALSE(cameras.TryGetCameraObject("", camera));
    EXPECT_TRUE(cameras.TryGetCameraObject("nobody", camera, true));
    Named("second").Destroy();
    world.RunFrame();
    ASSERT_TRUE(cameras.TryGetCameraObject("main", camera)) << "the name belongs to the first";
    EXPECT_EQ(&camera->Camera()->Owner(), &Named("main"));
    EXPECT_NEAR(Named("sign").LocalScale().x, 2, 1e-4);

    const auto& noise = Get<Engine::CameraNoise>("view");
    Shake weak(1, 2), strong(3, 6), idle(0, 9);
    camera->AddShakeHandler(&idle);
    world.RunFrame();
    EXPECT_EQ(noise.AmplitudeGain, 0) << "nobody with a weight asks";
    camera->AddShakeHandler(&weak);
    camera->AddShakeHandler(&strong);
    world.RunFrame();
    EXPECT_EQ(noise.AmplitudeGain, 5);
    for (Shake* shake : {&weak, &strong, &idle}) camera->RemoveShakeHandler(shake);
    world.RunFrame();
    EXPECT_EQ(noise.AmplitudeGain, 0);

    Named("main").Destroy();
    world.RunFrame();
    EXPECT_FALSE(cameras.TryGetAnyCamera(camera));
}

TEST_F(ScreenAdaptationTests, TheVolumesThatThePlayerChose) {
    class Player : public IAudioManager {
    public:
        std::string Told;
        bool IsReady() override { return true; }
        void Unload() override { Told += "unloaded"; }
        void PlayOneShot(const std::any&) override {}
        void PlayEvent(const std::any&) override {}
        void StopEvent(const std::any&) override {}
        void SetVolume(AudioChannel channel, float volume) override {
            Told += std::to_string(static_cast<int>(channel)) + "=" + std::to_string(volume).substr(0, 3) + " ";
        }
    } player;
    AudioController controller;
    controller.SetAudioManager(&player);
    EXPECT_EQ(std::exchange(player.Told, {}), "3=1.0 2=1.0 5=1.0 ");
    world.Preferences.SetFloat("UserVolume", 0.3f);
    world.Preferences.SetFloat("UserVolumeVfx", 0.5f);
    world.Preferences.SetFloat("UserVolumeMusic", 0.5f);
    world.Preferences.SetInt("MuteMusic", 1);
    controller.SetAudioManager(&player);
    EXPECT_EQ(std::exchange(player.Told, {}), "1=1.0 3=0.5 2=0.0 5=1.0 ");
    controller.Dispose();
    EXPECT_EQ(player.Told, "unloaded");
    EXPECT_FALSE(controller.AudioManager());
}

}  // namespace
}  // namespace Ostrels
