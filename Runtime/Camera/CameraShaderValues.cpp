#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/ActiveColorSpace.h"
#include "Runtime/Settings/TimeManager.h"
#include <numbers>

// The built-in shader values that describe the camera and the time.

static constinit StaticPropertyName s_Reflection("_Reflection");

static void SetTimeValues(BuiltinShaderParamValues& values) {
    constexpr float kMinDeltaTime = 0.005f, kMaxDeltaTime = 0.2f; // seconds
    const TimeManager& time = GetTimeManager();
    const float t = float(time.GetTime());
    const float delta = std::clamp(time.GetDeltaTime(), kMinDeltaTime, kMaxDeltaTime);
    const float smoothDelta = std::clamp(time.GetSmoothDeltaTime(), kMinDeltaTime, kMaxDeltaTime);
    auto wrap = [](float angle) { return std::fmod(angle, std::numbers::pi_v<float>); };

    values.vectors[BuiltinVector("_Time")] = {t / 20, t, 2 * t, 3 * t};
    values.vectors[BuiltinVector("_SinTime")] = {std::sin(t / 8), std::sin(t / 4), std::sin(t / 2), std::sin(t)};
    values.vectors[BuiltinVector("_CosTime")] = {std::cos(t / 8), std::cos(t / 4), std::cos(t / 2), std::cos(t)};
    values.vectors[BuiltinVector("_PiTime")] = {wrap(t), wrap(2 * t), wrap(3 * t), wrap(4 * t)};
    values.vectors[BuiltinVector("ulmar_DeltaTime")] = {delta, 1 / delta, smoothDelta, 1 / smoothDelta};
}

void Camera::SetCameraShaderProps() {
    GfxDevice& device = GetGfxDevice();
    BuiltinShaderParamValues& values = device.GetBuiltinParamValues();

    const Transform& transform = *GetGameObject()->GetTransform();
    const Vector3f position = transform.GetPosition();
    const Matrix4x4f cameraToWorld = transform.GetWorldRotationTranslationMatrix();
    values.vectors[BuiltinVector("_WorldSpaceCameraPos")] = {position.x, position.y, position.z, 0};
    values.matrices[BuiltinMatrix("_WorldToCamera")] = transform.GetInverseWorldRotationTranslationMatrix();
    values.matrices[BuiltinMatrix("_CameraToWorld")] = cameraToWorld;
    Matrix4x4f reflection = cameraToWorld;
    reflection.Scale({1, -1, 1});
    ShadeWork::GetGlobalPropertySheet().SetMatrix(s_Reflection, reflection);
    SetClippingPlaneShaderProps(device);
    SetTimeValues(values);

    const float near = GetProjectionNear(), far = GetProjectionFar(), ratio = far / near;
    const float flip = device.GetInvertProjectionMatrix() ? -1 : 1;
    const Rectf rect = GetPixelRect();
    values.vectors[BuiltinVector("_ProjectionParams")] = {flip, near, far, 1 / far};
    values.vectors[BuiltinVector("_ZBufferParams")] = {1 - ratio, ratio, (1 - ratio) / far, ratio / far};
    values.vectors[BuiltinVector("_ScreenParams")] = {rect.width, rect.height, 1 + 1 / rect.width, 1 + 1 / rect.height};
    values.vectors[BuiltinVector("ulmar_ColorSpaceGrey")] = ToVector(GammaToActiveColorSpace({0.5f, 0.5f, 0.5f, 0.5f}));
}
