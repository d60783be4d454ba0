/*
 * Sends the centre and size of a 2D box to the engine through functions that are bound by name,
 * and registers both as properties.
 */
#include "ScriptApi/Physics/BoxCollider2D.h"

namespace UlmarEngine {
namespace {
Native<void(BoxCollider2D*, const Vector2&)> setBoxCollider2DCenter{"UlmarEngine.BoxCollider2D::INTERNAL_set_center"};
Native<void(BoxCollider2D*, const Vector2&)> setBoxCollider2DSize{"UlmarEngine.BoxCollider2D::INTERNAL_set_size"};
} // namespace

void BoxCollider2D::Describe(Description<BoxCollider2D>& type) {
    type.Class<Collider2D>("UlmarEngine.BoxCollider2D");
    // The getter is null because the class has none: both properties can only be set.
    type.Property("center", nullptr, &BoxCollider2D::SetCenter);
    type.Property("size", nullptr, &BoxCollider2D::SetSize);
}

void BoxCollider2D::SetCenter(const Vector2& center) { setBoxCollider2DCenter(this, center); }
void BoxCollider2D::SetSize(const Vector2& size) { setBoxCollider2DSize(this, size); }

} // namespace UlmarEngine
