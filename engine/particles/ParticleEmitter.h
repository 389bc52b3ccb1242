#pragma once
#include "engine/stage/WorldRenderer.h"
#include "engine/world/Curve.h"

namespace Engine {

enum class EmitterShape { Point, Circle, Disc, Sphere, Box, Line };
constexpr std::pair<const char*, EmitterShape> EmitterShapeNames[] = {
    {"Point", EmitterShape::Point},   {"Circle", EmitterShape::Circle}, {"Disc", EmitterShape::Disc},
    {"Sphere", EmitterShape::Sphere}, {"Box", EmitterShape::Box},       {"Line", EmitterShape::Line}};
constexpr auto& NamesOf(EmitterShape) {
    return EmitterShapeNames;
}

enum class EmitterStopAction { None, Disable, Destroy };
constexpr std::pair<const char*, EmitterStopAction> EmitterStopActionNames[] = {
    {"None", EmitterStopAction::None},
    {"Disable", EmitterStopAction::Disable},
    {"Destroy", EmitterStopAction::Destroy}};
constexpr auto& NamesOf(EmitterStopAction) {
    return EmitterStopActionNames;
}

/// Sends out many small sprites. Ranges are [least, most], drawn anew for each particle.
class ParticleEmitter final : public WorldRenderer {
    ENGINE_CLASS(ParticleEmitter, WorldRenderer) {
        FIELD(_sprites);
        FIELD(_blend);
        FIELD(_playOnStart);
        FIELD(_loop);
        FIELD(_duration);
        FIELD(_delay);
        FIELD(_warmUp);
        FIELD(_rate);
        FIELD(_burst);
        FIELD(_burstInterval);
        FIELD(_most);
        FIELD(_lifetime);
        FIELD(_shape);
        FIELD(_shapeSize);
        FIELD(_direction);
        FIELD(_spread);
        FIELD(_speed);
        FIELD(_outwards);
        FIELD(_gravity);
        FIELD(_drag);
        FIELD(_turbulence);
        FIELD(_velocityX);
        FIELD(_orbitalX);
        FIELD(_orbitalZ);
        FIELD(_size);
        FIELD(_sizeOverLife);
        FIELD(_stretch);
        FIELD(_rotation);
        FIELD(_spin);
        FIELD(_colors);
        FIELD(_startColors);
        FIELD(_fadeIn);
        FIELD(_fadeOut);
        FIELD(_inWorld);
        FIELD(_seed);
        FIELD(_stopAction);
    }

public:
    enum class StopMode { Clear, LetFinish };

    void OnCreate() override;
    void OnStart() override;
    void OnUpdate(float deltaTime) override;

    /// Starts or goes on, together with the emitters below it.
    void Play();
    /// This one alone; Clear removes what it has sent out.
    void Stop(StopMode mode);
    /// Freezes it, with the emitters below it, until the next Play.
    void Pause();
    bool IsPlaying() const { return _state == State::Playing; }
    /// Still emits or has particles, it or one below it.
    bool IsAlive() const;

    /// Seconds since it began to play.
    float Time() const { return _time; }
    void SetTime(float seconds) { _time = seconds; }
    /// Begins anew and runs this long at once; then it stands still.
    void Simulate(float seconds);

    /// What happens once it has stopped emitting and every particle is gone, also those of the emitters below it.
    EmitterStopAction StopAction() const { return _stopAction; }
    void SetStopAction(EmitterStopAction action) { _stopAction = action; }

    /// Each particle takes one of them.
    void SetSprites(std::vector<SpriteRef> sprites) { _sprites = std::move(sprites); }
    bool EmissionEnabled = true;
    /// Whether it is drawn.
    bool IsVisible = true;
    /// World units a second along its x axis, on top of all other movement.
    void SetVelocityOverLifetimeX(float speed) { _velocityX = speed; }
    /// Turns a second about its x axis, radians.
    void SetOrbitalVelocityX(float speed) { _orbitalX = speed; }

    size_t Count() const { return _particles.size(); }
    Bounds GetBounds() const override;
    void Draw(DrawList& list, const Camera& view) override;
    std::string Summary() const override { return std::to_string(_particles.size()) + " particles"; }

private:
    enum class State { Stopped, Playing, Paused };
    struct Particle {
        glm::vec3 Position, Velocity;
        float Age, Life, Size, Rotation, Spin, Noise;
        Color Tint;
        uint16_t Sprite;
    };
    float Random();
    float Random(glm::vec2 range) { return range.x + (range.y - range.x) * Random(); }
    template <class Call>
    void ForFamily(Call&& call);
    void Begin();
    void Emit(int count);
    void Advance(float seconds);
    void Move(float seconds);
    void EndIfDone();

    std::vector<SpriteRef> _sprites;
    BlendMode _blend = BlendMode::Normal;
    bool _playOnStart = true;
    bool _loop = true;
    float _duration = 1;  // seconds of emission; loops start anew after it
    float _delay = 0;
    float _warmUp = 0;         // seconds that have gone by already when it starts
    float _rate = 10;          // a second
    int _burst = 0;            // all at once when it begins
    float _burstInterval = 0;  // and again after this many seconds
    int _most = 1000;
    glm::vec2 _lifetime{1, 1};
    EmitterShape _shape = EmitterShape::Point;
    glm::vec3 _shapeSize{1};        // radius in x, or half of the box
    glm::vec3 _direction{0, 1, 0};  // in its own space
    float _spread = 0;              // degrees off the direction
    glm::vec2 _speed{1, 1};         // world units a second
    glm::vec2 _outwards{0, 0};      // speed away from the middle
    glm::vec3 _gravity{0};          // in the world
    float _drag = 0;                // share of the speed lost in a second
    float _turbulence = 0;          // how hard it is pushed about
    float _velocityX = 0, _orbitalX = 0, _orbitalZ = 0;
    glm::vec2 _size{1, 1};                  // world units
    Curve _sizeOverLife;                    // factor; none keeps the size
    float _stretch = 0;                     // seconds of its flight that it is drawn out along
    glm::vec2 _rotation{0, 0};              // degrees
    glm::vec2 _spin{0, 0};                  // degrees a second
    std::vector<Color> _colors;             // evenly over its life
    std::vector<Color> _startColors;        // one of these tints each
    float _fadeIn = 0.1f, _fadeOut = 0.3f;  // shares of its life
    bool _inWorld = true;                   // particles stay behind when the emitter moves
    int _seed = 0;                          // 0: another one each time
    EmitterStopAction _stopAction = EmitterStopAction::None;

    std::vector<Particle> _particles;
    State _state = State::Stopped;
    bool _isEmitting = false;
    bool _awaitsEnd = false;  // for the stop action
    float _time = 0, _owed = 0, _nextBurst = 0;
    uint32_t _random = 1;
    std::shared_ptr<Material> _blending;  // for particles without a material of their own
};

}  // namespace Engine
