/*
 * Widens a camera's vertical view on narrow screens to keep its horizontal view. Awake stores the
 * original half height once, because Update overwrites the camera's own value each frame and would
 * otherwise build on its last result.
 */
#include "Samples/Scripts/FitWidth.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Graphics/Screen.h"
#include <cmath>
#include <numbers>

using namespace UlmarEngine;

void FitWidth::Describe(Description<FitWidth>& type) {
    type.Class<ScriptBehaviour>("FitWidth");
    type.Field("narrowest", &FitWidth::narrowest);
    type.Method("Awake", &FitWidth::Awake);
    type.Method("Update", &FitWidth::Update);
}

constexpr float kRadiansPerHalfDegree = std::numbers::pi_v<float> / 360;

void FitWidth::Awake() {
    const Ref<Camera> camera = GetComponent<Camera>();
    m_HalfHeight =
        camera->orthographic() ? camera->orthographicSize() : std::tan(camera->fieldOfView() * kRadiansPerHalfDegree);
}

void FitWidth::Update() {
    const float aspect = float(Screen::width()) / float(Screen::height()); // changes when the device is turned
    // With narrowest at 1, an aspect of 0.5 doubles the half height; wider screens keep the
    // original view.
    const float halfHeight = m_HalfHeight * Mathf::Max(1, narrowest / aspect);
    const Ref<Camera> camera = GetComponent<Camera>();
    if (camera->orthographic())
        camera->SetOrthographicSize(halfHeight);
    else
        camera->SetFieldOfView(std::atan(halfHeight) / kRadiansPerHalfDegree);
}
