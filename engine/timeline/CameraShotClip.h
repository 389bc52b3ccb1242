#pragma once
#include "engine/timeline/ClipBehaviour.h"

namespace Engine {

class CameraBrain;

/// Shows one virtual camera, whatever the priorities say. The track is bound to the CameraBrain.
class CameraShotClip final : public ClipBehaviour {
    ENGINE_CLASS(CameraShotClip, ClipBehaviour) { FIELD(_camera, Required); }

public:
    void OnProcess(const ClipFrame& frame, Object* bound) override;
    void OnPause(const ClipFrame& frame) override;

private:
    std::string _camera;  // the path of its object
    Ref<CameraBrain> _brain;
};

}  // namespace Engine
