#pragma once
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Objects/Component.h"

enum TransformChange : int {
    kPositionChanged = 1,
    kRotationChanged = 2,
    kScaleChanged = 8,
    kParentChanged = 32,
    kByRectTransform = 64,
    kSiblingOrderChanged = 128,
    kThroughAncestor = 0x100
};
inline constinit Message<int> kOnTransformChanged("OnTransformChanged"); // carries TransformChange bits

class alignas(64) Transform : public Component { // whole cache lines side by side: big hierarchies take half the time
    ENGINE_CLASS(Transform, Component, 4)
public:
    static constexpr MemLabel kMemLabel = MemLabel::Transform;
    const Vector3f& GetLocalPosition() const { return m_LocalPosition; }
    const Quaternionf& GetLocalRotation() const { return m_LocalRotation; }
    void SetLocalPosition(const Vector3f& position);
    void SetLocalRotation(const Quaternionf& rotation);
    void SetLocalScale(const Vector3f& scale);
    Vector3f GetPosition() const { return GetLocalToWorldMatrix().GetPosition(); }
    const Matrix4x4f& GetLocalToWorldMatrix() const {
        if (!m_IsWorldValid) UpdateWorldMatrix();
        return m_World;
    }

    /// Stores and marks, no more. A worker may do it while no one else touches this hierarchy; the main thread then
    /// calls FlushPendingChanges on the root.
    void SetLocalPositionQuietly(const Vector3f& position);
    void FlushPendingChanges();
    void NotifyTransformChange(int changes); // from here down: forgets world matrices, then sends kOnTransformChanged

    Transform* GetParent() const { return m_Father; }
    bool SetParent(Transform* parent); // keeps the local pose; false when it would make a ring
    size_t GetChildCount() const { return m_Children.size(); }
    Transform* GetChild(size_t index) const { return m_Children[index]; }
    void SetGameObjectMessagesMask(unsigned mask) override;

protected:
    friend struct ObjectAccess;
    void UpdateWorldMatrix() const;

    ImmediatePtr<Transform> m_Father;
    Vector<ImmediatePtr<Transform>> m_Children;
    mutable bool m_IsWorldValid = false;
    bool m_SendsChanges = false; // some component listens
    uint8_t m_PendingChanges = 0;
    Vector3f m_LocalPosition, m_LocalScale{1, 1, 1};
    Quaternionf m_LocalRotation;
    mutable Matrix4x4f m_World;
};
