/*
 * Shows a creature's element as a sprite loaded in the background, and its fainting as a fade to
 * grey with extra images on top. Each element badge owns one asset handle, given back before the
 * next load and on destruction. The faint display keeps its current state, so callers may repeat
 * it on every update and only a real change starts a new sequence.
 */
#include "client/battle/ui/MonsterBadges.h"

#include <utility>

#include "client/widgets/Fades.h"
#include "engine/world/World.h"
#include "framework/ui/loaders/AssetBundleUtils.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void MonsterElementUI::Initialize(const std::string& element) {
    // The exchange empties the member before the old handle is disposed of, so it can't be
    // released twice. It comes before the early return so that "default" gives up the previous
    // sprite too.
    AssetBundleUtils::Dispose(std::exchange(_handle, {}));
    if (element.empty() || element == "default") return _elementSprite->SetEnabled(false);
    // _address leaves its bracket open and it is closed here: with the default address, "fire"
    // gives "TopBarAtlas[battle_hud_portrait_fire]".
    _handle = GetWorld().Assets().Load(_address + element + "]", typeid(Engine::Sprite));
    // The load may finish after this badge is destroyed, so the callback holds a Ref that it can
    // test instead of a bare this.
    const Engine::Ref<MonsterElementUI> self = this;
    _handle.OnComplete([self](const Engine::AssetHandle& done) {
        if (!self || !self->_elementSprite || !done.IsValid()) return;
        const Engine::SpriteRef sprite = done.Result<Engine::Sprite>();
        self->_elementSprite->SetEnabled(sprite != nullptr);
        if (sprite) self->_elementSprite->SetSprite(sprite);
    });
}

void MonsterElementUI::MonoDestroy() {
    AssetBundleUtils::Dispose(std::exchange(_handle, {}));
}

void MonsterPortraitFaintUI::Initialize() {
    // Only the first call resets the look. Panels call this whenever they change creature, and
    // later calls leave the fade and the state to Set.
    if (std::exchange(_initialized, true)) return;
    for (const auto& image : _onImages)
        if (image) image->SetAlpha(0);
    _active = false;
    _grayScaleEffect->SetIntensity(0);
}

void MonsterPortraitFaintUI::Set(bool active, float duration) {
    if (_active == active) return;
    _active = active;
    KillTween(_sequence);
    const auto sequence = Engine::Sequence::Make();
    // Joined steps run side by side, so the grey and the images finish together after the same
    // duration.
    sequence->Join(_grayScaleEffect->DoSetIntensity(active ? 1 : 0, duration));
    for (const auto& image : _onImages) {
        if (image) sequence->Join(FadeTo(image.Get(), active ? 1 : 0, duration));
    }
    _sequence = TweenExt::Run(sequence, this, UpdateMode::Any);
}

void MonsterPortraitFaintUI::MonoDestroy() {
    KillTween(_sequence);
}

}  // namespace Ostrels
