#pragma once
#include "engine/drawing/Camera.h"
#include "engine/world/SceneObject.h"

namespace Engine {

/// Looks at the world from its object, along the object's forward axis.
class SceneCamera final : public Component {
    ENGINE_CLASS(SceneCamera, Component) {
        FIELD(_fieldOfView);
        FIELD(_leastAspect);
        FIELD(_near);
        FIELD(_far);
        FIELD(_depth);
        FIELD(_orthographic);
        FIELD(_orthographicHeight);
        FIELD(_viewport);
    }

public:
    /// As drawing wants it.
    Camera View() const {
        Camera view;
        view.Place = Owner().LocalToWorld();
        view.Place[2] = -view.Place[2];  // the world's z leads away from the viewer
        view.IsOrthographic = _orthographic;
        view.FieldOfView = _fieldOfView;
        view.LeastAspect = _leastAspect;
        view.OrthographicHeight = _orthographicHeight;
        view.Near = _near;
        view.Far = _far;
        view.Viewport = {_viewport.x, _viewport.y, _viewport.z, _viewport.w};
        return view;
    }
    float FieldOfView() const { return _fieldOfView; }
    void SetFieldOfView(float degrees) { _fieldOfView = degrees; }
    /// Cameras of a lower depth draw first.
    float Depth() const { return _depth; }

private:
    float _fieldOfView = 60;  // vertical, degrees
    float _leastAspect = 0;   // of the screen; on narrower ones everything becomes smaller instead of being cut
    float _near = 0.3f;
    float _far = 1000;
    float _depth = 0;
    bool _orthographic = false;
    float _orthographicHeight = 10;
    glm::vec4 _viewport{0, 0, 1, 1};  // part of the screen: x, y, width, height
};

}  // namespace Engine
