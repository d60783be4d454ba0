#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Objects/CompactVector.h"
#include "Runtime/Objects/Component.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"

enum TransformChange : int {
    kPositionChanged = 1,
    kRotationChanged = 2,
    kScaleChanged = 8,
    kChangedByPhysicsAnimation = 16,
    kParentChanged = 32,
    kByRectTransform = 64,
    kSiblingOrderChanged = 128,
    kThroughAncestor = 0x100 // added with kPositionChanged for everything below what changed
};

/// One of the first three, of a transform or of a whole chain of them; and the bit kMirrored when an odd number of axes
/// is negative.
enum ScaleKind : uint8_t { kNoScale = 0, kUniformScale = 1, kNonUniformScale = 2, kMirrored = 4 };

enum class SetParentMode { KeepWorldPose = 1, KeepLocalPose = 2 };

/// Where a game object is: position, rotation and scale relative to its parent's, and its place among the parent's
/// children. World matrices are kept until something above changes.
///
/// A worker thread may read world matrices that the main thread has brought up to date, and write with the ...IfChanged
/// setters while no one else touches that hierarchy; the main thread then calls FlushPendingChanges on its root.
class alignas(64) Transform : public Component { // whole cache lines side by side: big hierarchies take half the time
    ENGINE_CLASS(Transform, Component, 4)
public:
    static constexpr MemLabel kMemLabel = MemLabel::Transform;

    // Relative to the parent. A rotation is normalised; one without a length becomes the identity.
    const Vector3f& GetLocalPosition() const { return m_LocalPosition; }
    const Quaternionf& GetLocalRotation() const { return m_LocalRotation; }
    const Vector3f& GetLocalScale() const { return m_LocalScale; }
    void SetLocalPosition(const Vector3f& position);
    void SetLocalRotation(const Quaternionf& rotation);
    void SetLocalEulerAngles(const Vector3f& degrees);
    void SetLocalScale(const Vector3f& scale);
    void SetLocalPoseAndScale(const Vector3f& position, const Quaternionf& rotation, const Vector3f& scale);

    // In the world
    Vector3f GetPosition() const { return GetLocalToWorldMatrix().GetPosition(); }
    Quaternionf GetRotation() const;
    void GetWorldPositionAndRotation(Vector3f& position, Quaternionf& rotation) const;
    Vector3f GetLossyScale() const; // all that can be said in three numbers when something above is skewed
    void SetPosition(const Vector3f& position);
    void SetRotation(const Quaternionf& rotation);
    void SetRotationUnnormalized(const Quaternionf& rotation); // as it is
    void SetWorldPositionAndRotation(const Vector3f& position, const Quaternionf& rotation);
    void MovePivotToWorldPoint(const Vector3f& worldPoint,
                               const Vector3f& localPoint);               // so that one lands on the other
    void RotateAroundLocalAxis(const Vector3f& worldAxis, float radians); // through its own position

    // Everyone who asks sees the new pose, but no message tells of it. The caller does, with NotifyTransformChange.
    void SetPositionQuietly(const Vector3f& position);
    void SetRotationQuietly(const Quaternionf& rotation);
    void SetWorldPositionAndRotationQuietly(const Vector3f& position, const Quaternionf& rotation);

    // Stores and marks, no more: FlushPendingChanges does the rest.
    void SetLocalPositionIfChanged(const Vector3f& position);
    void SetLocalRotationIfChanged(const Quaternionf& rotation);
    void SetLocalScaleIfChanged(const Vector3f& scale);
    void FlushPendingChanges(); // here and below, each changed part once

    const Matrix4x4f& GetLocalToWorldMatrix() const {
        if (!m_IsWorldValid) UpdateWorldMatrix();
        return m_World;
    }
    Matrix4x4f GetWorldToLocalMatrix() const; // where a scale is 0, so is its inverse
    Matrix4x4f GetWorldRotationTranslationMatrix() const;
    Matrix4x4f GetInverseWorldRotationTranslationMatrix() const;
    /// These four answer with the ScaleKind of the whole chain.
    int GetLocalToWorldMatrixCached(Matrix4x4f& matrix) const;
    int GetWorldScaleOnlyMatrix(Matrix3x3f& scale) const; // the matrix without rotation and translation
    int GetWorldPoseAndScaleKind(Vector3f& position, Quaternionf& rotation) const;
    /// For those who can't draw non-uniform scales: matrix holds everything else, scaleOnly just that scale, or the
    /// identity when there is none.
    int GetMatrixAndScale(Matrix4x4f& matrix, Matrix4x4f& scaleOnly, float& uniformScale) const;

    Vector3f TransformPoint(const Vector3f& point) const { return GetLocalToWorldMatrix().TransformPoint(point); }
    Vector3f InverseTransformPoint(const Vector3f& point) const;
    Vector3f TransformDirection(const Vector3f& direction) const { return RotateVector(GetRotation(), direction); }
    Vector3f InverseTransformDirection(const Vector3f& direction) const {
        return RotateVector(Conjugate(GetRotation()), direction);
    }

    // Parent and children
    Transform* GetParent() const { return m_Father; }
    size_t GetChildCount() const { return m_Children.size(); }
    Transform* GetChild(size_t index) const { return m_Children[index]; }
    int GetDepth() const; // 0 for a root
    bool IsSelfOrDescendantOf(const Transform& ancestor) const;
    Transform* FindDescendantByPath(std::string_view path) const; // names, separated by "/"
    /// Null makes it a root. False, and nothing changed, when it would hang below itself, when a game object involved
    /// is being destroyed, or (with a report) while the components of the old or the new parent are being switched.
    bool SetParent(Transform* parent, SetParentMode mode);
    void SetAsFirstSibling();
    void SendMessageToHierarchy(const MessageCall& call); // to its game object and all below

    /// From here down: world matrices are forgotten, then everyone concerned hears of it. Takes TransformChange bits.
    void NotifyTransformChange(int changes);
    bool HasChanged() const { return m_HasChanged; } // since a script last cleared it
    void SetHasChanged(bool changed) { m_HasChanged = changed; }

    void AwakeAfterLoad(AwakeMode mode) override;
    void ResetToDefaults() override;
    void SetGameObjectMessagesMask(unsigned mask) override;

protected:
    friend struct ObjectAccess;
    /// Before it is moved to another parent with its world pose kept, and after: for a transform whose place follows
    /// from more than these three values.
    struct RectAndWorldPosition {
        Rectf rect;
        Vector3f position;
    };
    virtual RectAndWorldPosition GetRectAndWorldPosition() { return {}; }
    virtual void RestoreAfterReparent(const RectAndWorldPosition&) {}
    /// It was added to a game object that had a plain Transform: takes over its pose, parent and children.
    virtual void TakePlaceOf(Transform& old);

    void UpdateScaleKind();
    void SetSendsChanges(bool sends) { m_SendsChanges = sends; } // whether kOnTransformChanged is delivered at all

private:
    template <class F> void ForEachBelow(int answer, F visit);
    void UpdateWorldMatrix() const;
    void ForgetWorldMatrices(); // here and below
    void SetWorldScaleQuietly(const Matrix3x3f& worldScale, const Transform* oldParent);

protected:
    // One cache line holds all that a change of something above touches and a world matrix is made from; the next one
    // is that matrix.
    alignas(64) mutable bool m_IsWorldValid = false;
    bool m_HasChanged = true;
    bool m_SendsChanges = false;
    uint8_t m_PendingChanges = 0;
    uint8_t m_ScaleKind = kNoScale;
    mutable uint8_t m_WorldScaleKind = kNoScale;
    CompactVector<ImmediatePtr<Transform>, MemLabel::Transform> m_Children;
    ImmediatePtr<Transform> m_Father;
    Vector3f m_LocalPosition, m_LocalScale{1, 1, 1};
    Quaternionf m_LocalRotation;
    mutable Matrix4x4f m_World;
};
static_assert(sizeof(Transform) == 192, "three cache lines: the benchmarks show what a fourth costs");
