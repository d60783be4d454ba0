#include "ScriptApi/Graphics/Camera.h"

namespace UlmarEngine {
namespace {
Native<Ray(const Camera*, const Vector3&)> screenPointToRay{"UlmarEngine.Camera::INTERNAL_CALL_ScreenPointToRay"};
} // namespace

void Camera::Describe(Description<Camera>& type) { type.Class<Behaviour>("UlmarEngine.Camera"); }
Ray Camera::ScreenPointToRay(const Vector3& position) const { return screenPointToRay(this, position); }

} // namespace UlmarEngine
