/*
 * Blends what the registered handlers ask for into one fill colour, fill amount and alpha, and
 * writes them to the creature's materials and its shadow. Late update runs Apply, which first
 * calculates the weighted mean and then sets it. A camera cut runs the same path once more with a
 * time step of 0. Whether the match shows the creature is decided last, while setting, so no
 * handler can make a hidden one appear.
 */
#include "client/battle/creatures/MonsterMaterial.h"

#include <algorithm>
#include <cmath>

#include "client/GameCore.h"
#include "client/match/session/BattleSimulation.h"
#include "framework/ui/camera/CameraManager.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

namespace {

const Engine::PropertyId& FillColor() {
    static const Engine::PropertyId id("_FillColor");
    return id;
}
const Engine::PropertyId& FillPhase() {
    static const Engine::PropertyId id("_FillPhase");
    return id;
}
const Engine::PropertyId& BaseColor() {
    static const Engine::PropertyId id("_BaseColor");
    return id;
}
const Engine::PropertyId& AlphaId() {
    static const Engine::PropertyId id("_Alpha");
    return id;
}

bool Differ(const Engine::Color& a, const Engine::Color& b) {
    const glm::vec4 difference(a.R - b.R, a.G - b.G, a.B - b.B, a.A - b.A);
    // Compares the squared length, so 1e-10 stands for a distance of 1e-5. Smaller changes are not
    // worth a write to the material.
    return glm::dot(difference, difference) >= 1e-10f;
}
bool Differ(float a, float b) {
    return std::abs(a - b) > 0.001f;
}

}  // namespace

void MonsterMaterial::InitialSetup() {
    // Colours are written into the materials, so this creature needs its own.
    _renderer->CopyMaterials();
    if (_shadowRenderer) {
        _shadowRenderer->CopyMaterials();
        // Must be read before SetColorAndFillAmount runs for the first time, because that
        // overwrites the shadow's alpha with a product of this value.
        if (const auto material = _shadowRenderer->GetMaterial())
            _shadowInitialAlpha = material->GetColor(BaseColor()).A;
    }
    for (const auto& handler : _materialControllers)
        if (handler) AddController(*handler);
    SetColorAndFillAmount({1, 1, 1, 1}, 0, 1);
}

void MonsterMaterial::MonoStart() {
    CameraManager::CameraObject* camera = nullptr;
    Engine::CameraBrain* brain = nullptr;
    // Without a main camera there is no cut to listen for, and late update still does its work.
    if (!Core::CameraManager() || !Core::CameraManager()->TryGetCameraObject("main", camera) ||
        !camera->TryGetBrain(brain))
        return;
    _cutListener = brain->OnCut.Subscribe([this](Engine::CameraBrain& cut) {
        // Otherwise the first picture after the cut would show the colours from before.
        if (cut.IsBlending() && cut.DefaultBlend.Style == Engine::BlendStyle::Cut) Apply(0);
    });
}

void MonsterMaterial::Apply(float deltaTime) {
    Engine::Color color;
    float fill = 0, alpha = 0;
    CalculateFillAndColor(deltaTime, color, fill, alpha);
    SetColorAndFillAmount(color, fill, alpha);
}

void MonsterMaterial::CalculateFillAndColor(float deltaTime, Engine::Color& color, float& fill, float& alpha) {
    // A copy of the list, so a handler may add or remove controllers while it is being asked.
    const std::vector<IMonsterMaterialHandler*> handlers = _materialHandlers.Handlers();
    color = {1, 1, 1, 1};
    fill = 0;
    alpha = 1;
    // With nobody asking, the creature looks as drawn.
    if (handlers.empty()) return;
    const auto total = static_cast<float>(_materialHandlers.GetTotalWeight());
    glm::vec3 sum{0};
    float fills = 0, alphas = 0;
    for (IMonsterMaterialHandler* handler : handlers) {
        Engine::Color asked{1, 1, 1, 1};
        float askedFill = 0, askedAlpha = 1;
        handler->GetMaterialSetup(*this, deltaTime, asked, askedFill, askedAlpha);
        const float weight = handler->Weight();
        sum += glm::vec3(asked.R, asked.G, asked.B) * weight;
        fills += askedFill * weight;
        alphas += askedAlpha * weight;
    }
    // Weights 1 and 3 give a share of 1/4. A total of 0 must not be divided by; the sums are then
    // 0 too, so alpha comes out as 0 and the creature disappears.
    const float share = total >= 1 ? 1 / total : 1;
    sum *= share;
    color = {sum.x, sum.y, sum.z, 1};
    fill = fills * share;
    alpha = alphas * share;
    // Cuts off the faint rest of a fade, so that it ends fully transparent.
    alpha = alpha < 0.01f ? 0 : std::min(alpha, 1.0f);
}

// Without a battle or frame the creature counts as visible. Once there is a frame, a creature that
// is not in it is hidden.
bool MonsterMaterial::IsVisible() const {
    const BattleSimulation* battle = GameCore::BattleSimulation();
    SimFrame* frame = nullptr;
    if (!battle || !battle->TryGetFrame(frame, false)) return true;
    const BattleMonster* monster = frame->Get<BattleMonster>(_entityRef);
    return monster && monster->Visible;
}

void MonsterMaterial::SetColorAndFillAmount(const Engine::Color& color, float fillAmount, float alpha) {
    const float shown = IsVisible() ? std::clamp(alpha, 0.0f, 1.0f) : 0;
    if (_renderer) {
        for (const auto& material : _renderer->Materials()) {
            if (!material) continue;
            // Values are compared first, so a creature at rest causes no writes although this runs
            // each frame.
            if (Differ(material->GetColor(FillColor()), color)) material->SetColor(FillColor(), color);
            if (Differ(material->GetFloat(FillPhase()), fillAmount)) material->SetFloat(FillPhase(), fillAmount);
            if (Differ(material->GetFloat(AlphaId()), shown)) material->SetFloat(AlphaId(), shown);
        }
    }
    if (const auto shadow = _shadowRenderer ? _shadowRenderer->GetMaterial() : nullptr) {
        Engine::Color shade = shadow->GetColor(BaseColor());
        // Fades in proportion to the shadow's own alpha: 0.5 shown with an initial 0.6 gives 0.3.
        // The shadow's colour stays as it was.
        const float shadeAlpha = shown * _shadowInitialAlpha;
        if (Differ(shade.A, shadeAlpha)) {
            shade.A = shadeAlpha;
            shadow->SetColor(BaseColor(), shade);
        }
    }
    _color = color;
    _fillAmount = fillAmount;
    // Keeps the alpha after the visibility test, so Alpha() reports 0 for a hidden creature.
    _alpha = shown;
}

}  // namespace Ostrels
