#pragma once
#include "ScriptApi/Math/Matrix4x4.h"
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine {

enum class Space { World, Self };

/// Where a game object is, and below which other. Every game object has one.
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
    Vector3 lossyScale() const; ///< in the world, as far as one vector can say
    Vector3 forward() const { return rotation() * Vector3{0, 0, 1}; }
    Matrix4x4 worldToLocalMatrix() const;
    Matrix4x4 localToWorldMatrix() const;
    bool hasChanged() const; ///< since a script last cleared it
    void SetHasChanged(bool changed);

    Ref<Transform> parent() const;                   ///< null at the root
    void AssignParent(const Ref<Transform>& parent); ///< as SetParent; warns a RectTransform to use that one
    /// Refused without a word for a parent below this one. Null makes it a root.
    void SetParent(const Ref<Transform>& parent) { SetParent(parent, true); }
    void SetParent(const Ref<Transform>& parent, bool worldPositionStays);
    int32_t childCount() const;
    Ref<Transform> GetChild(int32_t index) const;
    void SetAsFirstSibling();

    void Rotate(const Vector3& axis, float degrees, Space relativeTo = Space::Self);
    Vector3 TransformDirection(const Vector3& direction) const; ///< from here to the world
    Vector3 InverseTransformDirection(const Vector3& direction) const;
    Vector3 TransformPoint(const Vector3& position) const;
    Vector3 TransformPoint(float x, float y, float z) const { return TransformPoint({x, y, z}); }
    Vector3 InverseTransformPoint(const Vector3& position) const;

    /// For a range-based for over the children. What changes meanwhile shows.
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
