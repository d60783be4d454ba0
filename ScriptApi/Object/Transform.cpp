/*
 * Passes reads and writes of position, rotation, scale and hierarchy to engine functions that are
 * bound by name; the class holds no fields of its own. Most methods are a single call with this
 * transform as the first argument. Two do more: AssignParent first warns if the object is a
 * RectTransform, and Rotate converts its axis and angle to what the engine function takes.
 * Describe registers part of the interface under names, as properties and methods.
 */
#include "ScriptApi/Math/Degrees.h"
#include "ScriptApi/Object/RectTransform.h"
#include "ScriptApi/Services/Debug.h"

namespace UlmarEngine {
namespace {
template <class T> using TransformGetter = Native<T(const Transform*)>;
// The value goes by reference for every T, so the setter for bool is bound with const bool& and
// not with a plain bool.
template <class T> using TransformSetter = Native<void(Transform*, const T&)>;
using Converter = Native<Vector3(const Transform*, const Vector3&)>;

TransformGetter<Vector3> getPosition{"UlmarEngine.Transform::INTERNAL_get_position"};
TransformSetter<Vector3> setPosition{"UlmarEngine.Transform::INTERNAL_set_position"};
TransformGetter<Vector3> getLocalPosition{"UlmarEngine.Transform::INTERNAL_get_localPosition"};
TransformSetter<Vector3> setLocalPosition{"UlmarEngine.Transform::INTERNAL_set_localPosition"};
TransformGetter<Quaternion> getRotation{"UlmarEngine.Transform::INTERNAL_get_rotation"};
TransformSetter<Quaternion> setRotation{"UlmarEngine.Transform::INTERNAL_set_rotation"};
TransformGetter<Quaternion> getLocalRotation{"UlmarEngine.Transform::INTERNAL_get_localRotation"};
TransformSetter<Quaternion> setLocalRotation{"UlmarEngine.Transform::INTERNAL_set_localRotation"};
TransformGetter<Vector3> getLocalScale{"UlmarEngine.Transform::INTERNAL_get_localScale"};
TransformSetter<Vector3> setLocalScale{"UlmarEngine.Transform::INTERNAL_set_localScale"};
TransformGetter<Vector3> getLossyScale{"UlmarEngine.Transform::INTERNAL_get_lossyScale"};
TransformGetter<Matrix4x4> getWorldToLocalMatrix{"UlmarEngine.Transform::INTERNAL_get_worldToLocalMatrix"};
TransformGetter<Matrix4x4> getLocalToWorldMatrix{"UlmarEngine.Transform::INTERNAL_get_localToWorldMatrix"};
TransformGetter<bool> getHasChanged{"UlmarEngine.Transform::get_hasChanged"};
TransformSetter<bool> setHasChanged{"UlmarEngine.Transform::set_hasChanged"};
TransformGetter<Ref<Transform>> getParent{"UlmarEngine.Transform::get_parentInternal"};
TransformSetter<Ref<Transform>> assignParent{"UlmarEngine.Transform::set_parentInternal"};
// Unlike assignParent, this one carries the flag that says whether the place in the world is kept.
Native<void(Transform*, const Ref<Transform>&, bool)> setParent{"UlmarEngine.Transform::SetParent"};
TransformGetter<int32_t> getChildCount{"UlmarEngine.Transform::get_childCount"};
Native<Ref<Transform>(const Transform*, int32_t)> getChild{"UlmarEngine.Transform::GetChild"};
Native<void(Transform*)> setAsFirstSibling{"UlmarEngine.Transform::SetAsFirstSibling"};
// Expects a world axis and an angle in radians, while Rotate takes degrees.
Native<void(Transform*, const Vector3&, float)> rotateAround{
    "UlmarEngine.Transform::INTERNAL_CALL_RotateAroundInternal"};
Converter transformDirection{"UlmarEngine.Transform::INTERNAL_CALL_TransformDirection"};
Converter inverseTransformDirection{"UlmarEngine.Transform::INTERNAL_CALL_InverseTransformDirection"};
Converter transformPoint{"UlmarEngine.Transform::INTERNAL_CALL_TransformPoint"};
Converter inverseTransformPoint{"UlmarEngine.Transform::INTERNAL_CALL_InverseTransformPoint"};
} // namespace

void Transform::Describe(Description<Transform>& type) {
    type.Class<Component>("UlmarEngine.Transform");
    type.Property("position", &Transform::position, &Transform::SetPosition);
    type.Property("localPosition", &Transform::localPosition, &Transform::SetLocalPosition);
    type.Property("rotation", &Transform::rotation, &Transform::SetRotation);
    type.Property("localRotation", &Transform::localRotation, &Transform::SetLocalRotation);
    // Angles are converted from and to the rotation and not stored, so a value that was set, such
    // as 370 degrees, need not read back as the same number.
    type.Property("eulerAngles", &Transform::eulerAngles, &Transform::SetEulerAngles);
    type.Property("localScale", &Transform::localScale, &Transform::SetLocalScale);
    type.Property("parent", &Transform::parent, &Transform::AssignParent);
    type.Property("hasChanged", &Transform::hasChanged, &Transform::SetHasChanged);
    // SetParent is overloaded, so the signature has to be spelled out to pick one. This is the
    // short form, which passes true for worldPositionStays.
    type.Method<void(const Ref<Transform>&)>("SetParent", &Transform::SetParent);
    type.Method<void(const Ref<Transform>&, bool)>("SetParent", &Transform::SetParent);
    type.Method("SetAsFirstSibling", &Transform::SetAsFirstSibling);
    // A default argument is not part of a method's type, so Rotate is described with all three
    // parameters, relativeTo included.
    type.Method("Rotate", &Transform::Rotate);
}

Vector3 Transform::position() const { return getPosition(this); }
void Transform::SetPosition(const Vector3& position) { setPosition(this, position); }
// Local values are relative to the parent, so the same numbers mean another place in the world
// under another parent.
Vector3 Transform::localPosition() const { return getLocalPosition(this); }
void Transform::SetLocalPosition(const Vector3& position) { setLocalPosition(this, position); }
Quaternion Transform::rotation() const { return getRotation(this); }
void Transform::SetRotation(const Quaternion& rotation) { setRotation(this, rotation); }
Quaternion Transform::localRotation() const { return getLocalRotation(this); }
void Transform::SetLocalRotation(const Quaternion& rotation) { setLocalRotation(this, rotation); }
Vector3 Transform::localScale() const { return getLocalScale(this); }
void Transform::SetLocalScale(const Vector3& scale) { setLocalScale(this, scale); }
// There is no setter for the world scale; it changes through localScale here or on a parent.
Vector3 Transform::lossyScale() const { return getLossyScale(this); }
Matrix4x4 Transform::worldToLocalMatrix() const { return getWorldToLocalMatrix(this); }
Matrix4x4 Transform::localToWorldMatrix() const { return getLocalToWorldMatrix(this); }
bool Transform::hasChanged() const { return getHasChanged(this); }
// Code that polls hasChanged passes false here after handling a change, or it can't tell the next
// change from the last.
void Transform::SetHasChanged(bool changed) { setHasChanged(this, changed); }

Ref<Transform> Transform::parent() const { return getParent(this); }
void Transform::AssignParent(const Ref<Transform>& parent) {
    // The check is made at run time, as the caller may hold only a Transform. It just warns: the
    // assignment below goes ahead either way.
    if (dynamic_cast<RectTransform*>(this))
        Debug::LogWarning("The parent of a RectTransform is being assigned, which keeps its place in the world. Use "
                          "SetParent with worldPositionStays false to keep its place in the layout.",
                          this);
    assignParent(this, parent);
}
// With true, a child at world x 12 that moves under an unrotated, unscaled parent at x 10 gets
// local x 2. With false, a local x of 12 is kept, and the child ends up at world x 22.
void Transform::SetParent(const Ref<Transform>& parent, bool worldPositionStays) {
    setParent(this, parent, worldPositionStays);
}
int32_t Transform::childCount() const { return getChildCount(this); }
// Indices run from 0 to childCount() - 1, the range that Enumerator walks.
Ref<Transform> Transform::GetChild(int32_t index) const { return getChild(this, index); }
// This renumbers the siblings, which matters in a loop over them. If the loop is at A of A, B, C
// and C is moved to the front, index 1 is A again, and C is never reached.
void Transform::SetAsFirstSibling() { setAsFirstSibling(this); }

void Transform::Rotate(const Vector3& axis, float degrees, Space relativeTo) {
    // The engine function wants a world axis, so a local one is turned first. For a transform that
    // is rotated 90 degrees about y, the local axis (1, 0, 0) becomes (0, 0, -1).
    Vector3 worldAxis = relativeTo == Space::Self ? transform()->TransformDirection(axis) : axis;
    rotateAround(this, worldAxis, degrees * kRadiansPerDegree);
}
Vector3 Transform::TransformDirection(const Vector3& direction) const { return transformDirection(this, direction); }
Vector3 Transform::InverseTransformDirection(const Vector3& direction) const {
    return inverseTransformDirection(this, direction);
}
// A point depends on where the transform stands, so positions go through this and not through
// TransformDirection.
Vector3 Transform::TransformPoint(const Vector3& position) const { return transformPoint(this, position); }
Vector3 Transform::InverseTransformPoint(const Vector3& position) const {
    return inverseTransformPoint(this, position);
}

} // namespace UlmarEngine
