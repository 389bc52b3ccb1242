/*
 * Runs a particle system on the CPU and draws its particles as sprites that face the camera. Begin
 * resets the clock and the random numbers; from then on OnUpdate calls Advance, which moves the
 * living particles and then lets Emit add new ones. Playing and emitting are kept apart: _state
 * says whether time runs, _isEmitting whether particles are still born, so the last ones can fly
 * on after emission has ended. Positions and velocities are in world space or in the emitter's
 * own, as _inWorld says, and Emit, Move, GetBounds and Draw must agree on that.
 */
#include "engine/particles/ParticleEmitter.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/trigonometric.hpp>

namespace Engine {

static constexpr float FullTurn = 6.2831853f;

/// The emitter and all active ones below it.
template <class Call>
void ParticleEmitter::ForFamily(Call&& call) {
    for (ParticleEmitter* emitter : Owner().GetAllInChildren<ParticleEmitter>()) call(*emitter);
}

// A xorshift generator: zero would stay zero for good, which is why Begin sets the lowest bit. The
// upper 24 bits fit a float exactly, so the result reaches from 0 to just below 1.
float ParticleEmitter::Random() {
    _random ^= _random << 13;
    _random ^= _random >> 17;
    _random ^= _random << 5;
    return static_cast<float>(_random >> 8) / static_cast<float>(1 << 24);
}

// With normal blending _blending stays null, and Draw then passes on a null Shading.
void ParticleEmitter::OnCreate() {
    if (_blend == BlendMode::Normal) return;
    _blending = std::make_shared<Material>();
    _blending->Blend = _blend;
}

// An emitter that was told to play before its start is left as it is, or it would begin a second
// time.
void ParticleEmitter::OnStart() {
    if (_playOnStart && _state == State::Stopped) Begin();
}

// --- Playing

void ParticleEmitter::Begin() {
    // Shared by all emitters, so that those without a seed each get different numbers.
    static uint32_t next = 0;
    _random = (_seed != 0 ? static_cast<uint32_t>(_seed) : ++next) * 2654435761u | 1;
    _state = State::Playing;
    _isEmitting = _awaitsEnd = true;
    // A negative time is the delay still to wait. The warm-up uses it up as well: with a delay of
    // 1 and a warm-up of 3, about 2 seconds of emission have gone by at the start.
    _time = -_delay;
    _owed = _nextBurst = 0;
    constexpr float step = 1.0f / 30;
    for (float left = _warmUp; left > 0; left -= step) Advance(step);
}

void ParticleEmitter::Play() {
    // One that is already emitting is left alone. One that only lets its last particles finish
    // begins anew, and those particles stay.
    ForFamily([](ParticleEmitter& emitter) {
        if (emitter._state == State::Paused) {
            emitter._state = State::Playing;
        } else if (emitter._state == State::Stopped || !emitter._isEmitting) {
            emitter.Begin();
        }
    });
}

void ParticleEmitter::Stop(StopMode mode) {
    _isEmitting = false;
    // A paused emitter has to run again, or its particles would never age and the end would never
    // come.
    if (_state == State::Paused) _state = State::Playing;
    if (mode == StopMode::Clear) _particles.clear();
    // Also one that never played comes to its end.
    _awaitsEnd = true;
}

void ParticleEmitter::Pause() {
    ForFamily([](ParticleEmitter& emitter) {
        if (emitter._state == State::Playing) emitter._state = State::Paused;
    });
}

void ParticleEmitter::Simulate(float seconds) {
    _particles.clear();
    Begin();
    constexpr float step = 1.0f / 60;
    // The last step is cut short, so the time adds up to the seconds asked for: 0.04 runs as two
    // steps of 1/60 and one of about 0.007.
    for (float left = seconds; left > 0; left -= step) Advance(std::min(step, left));
    _state = State::Paused;
}

bool ParticleEmitter::IsAlive() const {
    const auto family = Owner().GetAllInChildren<ParticleEmitter>();
    return std::ranges::any_of(family, [](const ParticleEmitter* emitter) {
        return !emitter->_particles.empty() || (emitter->_isEmitting && emitter->_state != State::Stopped);
    });
}

void ParticleEmitter::OnUpdate(float deltaTime) {
    if (_state == State::Playing) Advance(deltaTime);
    if (_awaitsEnd && !_isEmitting && _particles.empty()) EndIfDone();
}

// Asked again each frame until the emitters below are done, too. Clearing _awaitsEnd first lets
// the stop action happen once for each Begin or Stop.
void ParticleEmitter::EndIfDone() {
    if (IsAlive()) return;
    _awaitsEnd = false;
    _state = State::Stopped;
    if (_stopAction == EmitterStopAction::Destroy) Owner().Destroy();
    if (_stopAction == EmitterStopAction::Disable) Owner().SetActive(false);
}

// --- Particles

void ParticleEmitter::Advance(float seconds) {
    // Moving comes before emitting, so new particles are not aged by the step in which they are
    // born.
    Move(seconds);
    const float before = _time;
    _time += seconds;
    if (!_isEmitting || _time < 0) return;
    if (EmissionEnabled) {
        // Only time after the delay counts: a step of 0.03 that begins at -0.01 earns 0.02 seconds
        // of particles. The fraction is carried over: 2.5 owed sends 2 now and keeps 0.5.
        _owed += _rate * std::min(seconds, _time);
        int count = static_cast<int>(_owed);
        _owed -= static_cast<float>(count);
        if (_burst > 0 && (before < 0 || _time >= _nextBurst)) {
            count += _burst;
            // Counted from when the burst was due, not from now, so uneven frames don't shift the
            // rhythm. The huge value means no further burst in this pass.
            _nextBurst = _burstInterval > 0 ? std::max(_nextBurst, 0.0f) + _burstInterval : 1e30f;
        }
        Emit(count);
    }
    if (_time < _duration) return;
    if (_loop) {
        // A loop without an interval sends its burst once in each pass.
        _time = std::fmod(_time, std::max(_duration, 0.01f));
        // Moves the due time onto the clock of the new pass: with a duration of 1 and an interval
        // of 0.4, a burst due at 1.2 comes at 0.2.
        _nextBurst = _burstInterval > 0 ? _nextBurst - _duration : 0;
    } else {
        _isEmitting = false;
    }
}

void ParticleEmitter::Emit(int count) {
    // Without sprites nothing may be born: pick needs at least one, and Draw looks one up for each
    // particle.
    if (count <= 0 || _sprites.empty()) return;
    const glm::mat4& place = Owner().LocalToWorld();
    const float scale = std::abs(Owner().LossyScale().x);
    // The 0 as fourth component leaves out the emitter's position, so directions are turned and
    // scaled but not shifted.
    const auto turned = [&](glm::vec3 direction) {
        return _inWorld ? glm::vec3(place * glm::vec4(direction, 0)) : direction;
    };
    const glm::vec3 ahead = glm::length(_direction) > 0 ? glm::normalize(_direction) : glm::vec3(0, 1, 0);
    // Any axis not parallel to the direction will do; near z the x axis takes over, since the
    // cross product would shrink to nothing there.
    const glm::vec3 side =
        glm::normalize(glm::cross(ahead, std::abs(ahead.z) < 0.9f ? glm::vec3(0, 0, 1) : glm::vec3(1, 0, 0)));
    const glm::vec3 up = glm::cross(side, ahead);
    // What exceeds the limit is dropped, not sent later, because Advance has already taken it off
    // _owed.
    for (int i = 0; i < count && static_cast<int>(_particles.size()) < _most; ++i) {
        glm::vec3 offset(0);
        const float angle = Random() * FullTurn;
        switch (_shape) {
            case EmitterShape::Point:
                break;
            case EmitterShape::Circle:
                offset = glm::vec3(std::cos(angle), std::sin(angle), 0) * _shapeSize.x;
                break;
            case EmitterShape::Disc:
                // The root spreads them evenly over the area: a quarter of them land within half
                // the radius, which is a quarter of the disc.
                offset = glm::vec3(std::cos(angle), std::sin(angle), 0) * _shapeSize.x * std::sqrt(Random());
                break;
            case EmitterShape::Sphere: {
                const float height = Random() * 2 - 1, ring = std::sqrt(1 - height * height);
                // An even height gives an even spread over the sphere's surface, and the cube root
                // does the same for its depth: one in eight lies within half the radius.
                offset = glm::vec3(std::cos(angle) * ring, height, std::sin(angle) * ring) * _shapeSize.x *
                         std::cbrt(Random());
                break;
            }
            case EmitterShape::Box:
                offset = glm::vec3(Random() * 2 - 1, Random() * 2 - 1, Random() * 2 - 1) * _shapeSize;
                break;
            case EmitterShape::Line:
                offset.x = (Random() * 2 - 1) * _shapeSize.x;
                break;
        }
        // The root keeps the particles from crowding around the middle of the cone: with a spread
        // of 30, a draw of 0.25 leans by 15 degrees.
        const float lean = glm::radians(_spread) * std::sqrt(Random()), around = Random() * FullTurn;
        glm::vec3 velocity =
            (ahead * std::cos(lean) + (side * std::cos(around) + up * std::sin(around)) * std::sin(lean)) *
            Random(_speed);
        // In the very middle there is no way outwards, and normalizing a zero offset would give
        // NaN.
        if (glm::dot(offset, offset) > 1e-8f) velocity += glm::normalize(offset) * Random(_outwards);

        Particle particle;
        particle.Position = _inWorld ? glm::vec3(place * glm::vec4(offset, 1)) : offset;
        particle.Velocity = turned(velocity);
        particle.Age = 0;
        // Never zero, because Draw divides by it.
        particle.Life = std::max(Random(_lifetime), 0.01f);
        particle.Size = Random(_size) * scale;
        particle.Rotation = Random(_rotation);
        particle.Spin = Random(_spin);
        particle.Noise = Random() * 100;
        const auto pick = [this](size_t from) {
            // Rounding can lift the product up to the count itself, hence the upper limit. The
            // count must not be 0, or the subtraction would wrap around.
            return std::min(static_cast<size_t>(Random() * static_cast<float>(from)), from - 1);
        };
        particle.Tint = _startColors.empty() ? Color() : _startColors[pick(_startColors.size())];
        particle.Sprite = static_cast<uint16_t>(pick(_sprites.size()));
        _particles.push_back(particle);
    }
}

void ParticleEmitter::Move(float seconds) {
    if (_particles.empty()) return;
    const glm::mat4& place = Owner().LocalToWorld();
    const glm::vec3 middle = _inWorld ? glm::vec3(place[3]) : glm::vec3(0);
    const glm::vec3 axisX = _inWorld ? glm::vec3(place[0]) : glm::vec3(1, 0, 0);
    const glm::vec3 axisZ = _inWorld ? glm::vec3(place[2]) : glm::vec3(0, 0, 1);
    const glm::vec3 along = axisX * _velocityX;
    // Gives the turn for this step, or none when the axis has no length and can't be normalized.
    const auto turn = [&](glm::vec3 axis, float speed) {
        return speed == 0 || glm::dot(axis, axis) == 0 ? glm::quat(1, 0, 0, 0)
                                                       : glm::angleAxis(speed * seconds, glm::normalize(axis));
    };
    const bool isOrbiting = _orbitalX != 0 || _orbitalZ != 0;
    const glm::quat orbit = turn(axisX, _orbitalX) * turn(axisZ, _orbitalZ);
    // The exponential makes the slowing independent of the frame rate: two half steps keep as much
    // as one whole. With a drag of 1, about 37 percent of the speed is left after a second.
    const float kept = std::exp(-_drag * seconds);
    // Survivors are packed to the front in their old order; the write position never overtakes the
    // one being read.
    size_t left = 0;
    for (Particle& particle : _particles) {
        particle.Age += seconds;
        if (particle.Age >= particle.Life) continue;
        particle.Velocity = (particle.Velocity + _gravity * seconds) * kept;
        if (_turbulence > 0) {
            const float phase = particle.Noise + particle.Age * 2.3f;
            particle.Velocity += glm::vec3(std::sin(phase * 1.7f), std::sin(phase + 2), std::sin(phase * 1.3f + 4)) *
                                 (_turbulence * seconds);
        }
        // The push along x changes the position only, so drag doesn't wear it down.
        particle.Position += (particle.Velocity + along) * seconds;
        if (isOrbiting) particle.Position = middle + orbit * (particle.Position - middle);
        particle.Rotation += particle.Spin * seconds;
        _particles[left++] = particle;
    }
    _particles.resize(left);
}

// --- Drawing

Bounds ParticleEmitter::GetBounds() const {
    // Starts as a point at the emitter, so the bounds are valid without particles, too.
    Bounds bounds{Owner().Position(), Owner().Position()};
    for (const Particle& particle : _particles) {
        const glm::vec3 at =
            _inWorld ? particle.Position : glm::vec3(Owner().LocalToWorld() * glm::vec4(particle.Position, 1));
        bounds.Min = glm::min(bounds.Min, at - particle.Size / 2);
        bounds.Max = glm::max(bounds.Max, at + particle.Size / 2);
    }
    return bounds;
}

void ParticleEmitter::Draw(DrawList& list, const Camera& view) {
    if (!IsVisible || _particles.empty()) return;
    Paint paint = OwnPaint();
    if (!paint.Shading) paint.Shading = _blending.get();
    const Color tint = paint.Tint;
    const glm::mat4& place = Owner().LocalToWorld();
    const glm::vec3 right(view.Place[0]), up(view.Place[1]);
    for (const Particle& particle : _particles) {
        const float life = particle.Age / particle.Life;
        Color color = tint * particle.Tint;
        if (!_colors.empty()) {
            // With three colors, a life of 0.75 gives 1.5: halfway between the second and the
            // third. With a single color both indices are 0.
            const float at = life * static_cast<float>(_colors.size() - 1);
            const size_t from = static_cast<size_t>(at), to = std::min(from + 1, _colors.size() - 1);
            color = color * Color::Mix(_colors[from], _colors[to], at - static_cast<float>(from));
        }
        // A share of 0 turns the fade off and is never divided by, since life is neither below 0
        // nor above 1.
        if (life < _fadeIn) color.A *= life / _fadeIn;
        if (1 - life < _fadeOut) color.A *= (1 - life) / _fadeOut;
        const float size = particle.Size * (_sizeOverLife.Points.empty() ? 1 : _sizeOverLife.At(life));
        if (size <= 0 || color.A <= 0) continue;

        const float angle = glm::radians(particle.Rotation), c = std::cos(angle) * size, s = std::sin(angle) * size;
        Placement placement;
        placement.Origin = _inWorld ? particle.Position : glm::vec3(place * glm::vec4(particle.Position, 1));
        placement.Right = right * c + up * s;
        placement.Up = up * c - right * s;
        if (_stretch > 0) {
            glm::vec3 flight = particle.Velocity + glm::vec3(place[0]) * _velocityX;
            if (!_inWorld) flight = glm::vec3(place * glm::vec4(flight, 0));
            const glm::vec2 seen(glm::dot(flight, right), glm::dot(flight, up));
            const float speed = glm::length(seen);
            // One that flies almost straight at the camera has no direction on the screen and
            // keeps its own rotation.
            if (speed > 1e-3f) {
                const glm::vec2 ahead = seen / speed;
                // At size 1, speed 4 and a stretch of 0.5 the sprite becomes 3 units long; its
                // width stays.
                placement.Up = (right * ahead.x + up * ahead.y) * (size + speed * _stretch);
                placement.Right = (right * ahead.y - up * ahead.x) * size;
            }
        }
        const Sprite& sprite = *_sprites[particle.Sprite];
        // The height is 1 before scaling, so size means height: a sprite of 64 by 32 becomes 2
        // wide, centered on the particle.
        const float width = sprite.Size.x / sprite.Size.y;
        paint.Tint = color;
        list.Image(placement, {-width / 2, -0.5f, width, 1}, sprite, paint);
    }
}

}  // namespace Engine
