#include "ScriptApi/Physics/Rigidbody2D.h"

namespace UlmarEngine {
namespace {
Native<void(Rigidbody2D*, bool)> setRigidbody2DIsKinematic{"UlmarEngine.Rigidbody2D::set_isKinematic"};
} // namespace

void Rigidbody2D::Describe(Description<Rigidbody2D>& type) {
    type.Class<Component>("UlmarEngine.Rigidbody2D");
    type.Property("isKinematic", nullptr, &Rigidbody2D::SetIsKinematic);
}
void Rigidbody2D::SetIsKinematic(bool isKinematic) { setRigidbody2DIsKinematic(this, isKinematic); }

} // namespace UlmarEngine
