#pragma once
#include "ScriptApi/Math/Matrix4x4.h"
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine {

/// Whether an axis is one of the world, or turns with the transform.
enum class Space { World, Self };

/// Position, rotation and scale of a game object, and its place in the hierarchy. Every game object has one.
class Transform : public Component {
public:
    static void Describe(Description<Transform>& type);

    Vector3 position() const;
    void SetPosition(const Vector3& position);
    Vector3 localPosition() const;
    void SetLocalPosition(const Vector3& position);
    Quaternion rotation() const;
    void SetRotation(const Quaternion& rotation);
    Quaternion localRotation() const;
    void SetLocalRotation(const Quaternion& rotation);
    Vector3 eulerAngles() const { return rotation().eulerAngles(); } ///< in degrees
    void SetEulerAngles(const Vector3& degrees) { SetRotation(Quaternion::Euler(degrees)); }
    Vector3 localScale() const;
    void SetLocalScale(const Vector3& scale);
    Vector3 lossyScale() const; ///< world scale, which is approximate below rotated and unevenly scaled parents
    Vector3 forward() const { return rotation() * Vector3{0, 0, 1}; }
    Matrix4x4 worldToLocalMatrix() const;
    Matrix4x4 localToWorldMatrix() const;
    bool hasChanged() const; ///< true if it has changed since a script last cleared the flag
    void SetHasChanged(bool changed);

    Ref<Transform> parent() const;                   ///< null at the root
    void AssignParent(const Ref<Transform>& parent); ///< like SetParent, but logs a warning for a RectTransform
    /// Null makes this transform a root. One of its own descendants is silently refused.
    void SetParent(const Ref<Transform>& parent) { SetParent(parent, true); }
    void SetParent(const Ref<Transform>& parent, bool worldPositionStays);
    int32_t childCount() const;
    Ref<Transform> GetChild(int32_t index) const;
    void SetAsFirstSibling();

    void Rotate(const Vector3& axis, float degrees, Space relativeTo = Space::Self);
    Vector3 TransformDirection(const Vector3& direction) const; ///< from local to world space
    Vector3 InverseTransformDirection(const Vector3& direction) const;
    Vector3 TransformPoint(const Vector3& position) const;
    Vector3 TransformPoint(float x, float y, float z) const { return TransformPoint({x, y, z}); }
    Vector3 InverseTransformPoint(const Vector3& position) const;

    /// Supports range-based for over the children. Changes during the loop take effect in it.
    class Enumerator {
    public:
        explicit Enumerator(const Transform* transform) : outer(transform) {}
        bool MoveNext() { return ++currentIndex < outer->childCount(); }
        Ref<Transform> Current() const { return outer->GetChild(currentIndex); }
        void Reset() { currentIndex = -1; }

        Ref<Transform> operator*() const { return Current(); }
        Enumerator& operator++() { return MoveNext(), *this; }
        bool operator!=(std::nullptr_t) const { return currentIndex < outer->childCount(); }

    private:
        const Transform* outer;
        int32_t currentIndex = -1;
    };
    Enumerator GetEnumerator() const { return Enumerator(this); }
    Enumerator begin() const { return ++GetEnumerator(); }
    std::nullptr_t end() const { return nullptr; }
};

} // namespace UlmarEngine
