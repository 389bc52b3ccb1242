/*
 * Turns a camera's placement and lens into matrices and converts points between the world and the
 * pixels of a target. WorldToScreen and ScreenRay both build on Projection, so they match when
 * given the same target size.
 */
#include "engine/drawing/Camera.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

namespace Engine {

void Camera::LookAt(glm::vec3 from, glm::vec3 target, glm::vec3 up) {
    // lookAt gives world to camera, and Place is the reverse. The two points must differ, and up
    // must not run along the line between them.
    Place = glm::inverse(glm::lookAt(from, target, up));
}

float Camera::DistanceTo(glm::vec3 world) const {
    return glm::dot(Forward(), world - Position());
}

glm::mat4 Camera::Projection(glm::vec2 targetSize) const {
    const float width = targetSize.x * Viewport.Width, height = targetSize.y * Viewport.Height;
    const float aspect = width > 0 && height > 0 ? width / height : 1;
    const float half = OrthographicHeight / 2;
    // With LeastAspect 1.6 and an aspect of 0.8 this is 2: the vertical slope doubles, which keeps
    // the width in view.
    const float widening = std::max(LeastAspect / aspect, 1.0f);
    const float slope = std::tan(glm::radians(FieldOfView) / 2) * widening;
    glm::mat4 lens = IsOrthographic ? glm::ortho(-half * aspect, half * aspect, -half, half, Near, Far)
                                    : glm::perspective(2 * std::atan(slope), aspect, Near, Far);
    // At widening 2 the former lower edge would come to -0.5; the shift by 0.5 brings it back to
    // -1.
    if (!IsOrthographic) lens[2][1] = 1 - 1 / widening;  // the lower edge stays where it is
    return lens * glm::inverse(Place);
}

glm::vec3 Camera::WorldToScreen(glm::vec3 world, glm::vec2 targetSize) const {
    const glm::vec4 clip = Projection(targetSize) * glm::vec4(world, 1);
    // Behind a perspective camera w is negative and the position comes out mirrored, so z must be
    // looked at first.
    const glm::vec2 middle = glm::vec2(clip) / (clip.w == 0 ? 1e-6f : clip.w) * 0.5f + 0.5f;
    return {(Viewport.Min() + middle * Viewport.Size()) * targetSize, DistanceTo(world)};
}

Camera::Ray Camera::ScreenRay(glm::vec2 pixel, glm::vec2 targetSize) const {
    const glm::vec2 middle = (pixel / targetSize - Viewport.Min()) / Viewport.Size() * 2.f - 1.f;
    const glm::mat4 back = glm::inverse(Projection(targetSize));
    const auto at = [&](float depth) {
        const glm::vec4 point = back * glm::vec4(middle, depth, 1);
        return glm::vec3(point) / point.w;
    };
    const glm::vec3 near = at(-1);
    return {near, glm::normalize(at(1) - near)};
}

glm::mat4 ScreenProjection(glm::vec2 size) {
    // Deep enough for elements that turn about their upright axis.
    return glm::ortho(0.f, size.x, 0.f, size.y, -100000.f, 100000.f);
}

}  // namespace Engine
