/*
 * Plays shots in turn: a list stops the current sequence, steps to the next one, flips it by
 * chance and executes it until its time is up. A shot is either a camera moved along a path by a
 * tween or several cameras in place of the main one. Stopping goes through CameraSequence::Stop,
 * which also takes the mirroring back.
 */
#include "client/battle/cameras/CameraSequences.h"

#include <random>

#include "framework/core/modules/Core.h"
#include "framework/services/Logger.h"
#include "framework/ui/camera/CameraManager.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void CameraSequence::SetInverseLocalScale() {
    const glm::vec3 scale = Owner().LocalScale();
    // Sets x to -1 rather than negating it, so a second call does not undo the first.
    Owner().SetLocalScale({-1, scale.y, scale.z});
}

void CameraSequence::RandomFlip() {
    static std::minstd_rand random(std::random_device{}());
    if (_allowFlip && std::uniform_int_distribution(0, 1)(random) == 1) SetInverseLocalScale();
}

// --- One after the other ---

void CameraSequencesList::PlayNext() {
    // Comes before the flip below, because stopping resets the scale; in a list of one sequence it
    // is the same object that is flipped again.
    StopCurrent();
    if (_sequences.empty()) return Logger::LogError("There is no camera sequence to play", this);
    // The index starts at -1, so the first shot is 0; with three sequences, 2 is followed by 0.
    _sequenceIndex = (_sequenceIndex + 1) % static_cast<int32_t>(_sequences.size());
    _currentSequence = _sequences[static_cast<size_t>(_sequenceIndex)];
    _timer = _sequenceDuration;
    if (!_currentSequence) return;
    _currentSequence->RandomFlip();
    _currentSequence->Execute();
}

void CameraSequencesList::StopCurrent() {
    if (_currentSequence) _currentSequence->Stop();
    _currentSequence = nullptr;
}

void CameraSequencesList::OnStop() {
    StopCurrent();
    // The next Execute begins with the first sequence again.
    _sequenceIndex = -1;
}

void CameraSequencesList::MonoUpdate(float deltaTime) {
    if (!_currentSequence) return;
    if (_timer > 0) {
        _timer -= deltaTime;
    } else {
        PlayNext();
    }
}

// --- Shots ---

void DollyTrackCameraSequence::Execute() {
    if (!_vcam) return;
    _vcam->Owner().SetActive(true);
    if (!_trackedDolly) _trackedDolly = _vcam->Get<Engine::DollyBody>();
    if (!_trackedDolly) return;
    _trackedDolly->PathPosition = 0;
    // An earlier run must end first, or two tweens would write the same path position.
    if (_tweener) _tweener->Kill();
    // The start is fixed at 0, so the move runs from 0 to 1 wherever the dolly stood before.
    _tweener = Engine::Tween::Of<float>([] { return 0.0f; },
                                        [dolly = _trackedDolly](const float& position) {
                                            if (dolly) dolly->PathPosition = position;
                                        },
                                        1, _pathTime)
                   ->SetEase(_pathEase);
    TweenExt::Run(_tweener, this, UpdateMode::Update);
}

void DollyTrackCameraSequence::OnStop() {
    if (_tweener) _tweener->Kill();
    _tweener = nullptr;
    if (_vcam) _vcam->Owner().SetActive(false);
}

void SplitScreenCameraSequence::Show(bool isSplit) {
    CameraManager::CameraObject* camera = nullptr;
    // Looked up once and kept, so that OnStop switches on the same camera that Execute switched
    // off.
    if (!_mainCamera && Core::CameraManager() && Core::CameraManager()->TryGetCameraObject("main", camera, true))
        _mainCamera = camera->Camera();
    for (const auto& camera : _cameras)
        if (camera) camera->Owner().SetActive(isSplit);
    if (_mainCamera) _mainCamera->SetEnabled(!isSplit);
}

}  // namespace Ostrels
