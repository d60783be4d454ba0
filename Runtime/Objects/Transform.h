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
    kThroughAncestor = 0x100, // descendants get it together with kPositionChanged
    kAlsoByItself = 0x200     // with kThroughAncestor, if an animation has moved it in its parent's space as well
};

/// One of the first three values, and the bit kMirrored if an odd number of axes is negative. Describes a transform
/// alone or together with all its ancestors.
enum ScaleKind : uint8_t { kNoScale = 0, kUniformScale = 1, kNonUniformScale = 2, kMirrored = 4 };

enum class SetParentMode { KeepWorldPose = 1, KeepLocalPose = 2 };

/// Where a game object is: position, rotation and scale relative to its parent's, and its place among the parent's
/// children. World matrices are kept until something above changes.
///
/// A worker thread may read world matrices that the main thread has brought up to date, and write with the ...IfChanged
/// setters while no one else touches that hierarchy; the main thread then calls FlushPendingChanges on its root.
class alignas(64) Transform : public Component { // on cache lines of its own: big hierarchies take half the time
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
    Vector3f GetLossyScale() const; // approximate if an ancestor skews it
    void SetPosition(const Vector3f& position);
    void SetRotation(const Quaternionf& rotation);
    void SetRotationUnnormalized(const Quaternionf& rotation); // stores it without normalising
    void SetWorldPositionAndRotation(const Vector3f& position, const Quaternionf& rotation);
    void MovePivotToWorldPoint(const Vector3f& worldPoint,
                               const Vector3f& localPoint);               // moves localPoint to worldPoint
    void RotateAroundLocalAxis(const Vector3f& worldAxis, float radians); // the axis goes through its position

    // These set the pose without sending messages: the caller does that with NotifyTransformChange.
    void SetPositionQuietly(const Vector3f& position);
    void SetRotationQuietly(const Quaternionf& rotation);
    void SetWorldPositionAndRotationQuietly(const Vector3f& position, const Quaternionf& rotation);

    // These only store the value and mark the change. FlushPendingChanges updates matrices and sends messages.
    void SetLocalPositionIfChanged(const Vector3f& position);
    void SetLocalRotationIfChanged(const Quaternionf& rotation);
    void SetLocalScaleIfChanged(const Vector3f& scale);
    void FlushPendingChanges(); // also of all descendants, with one message each

    const Matrix4x4f& GetLocalToWorldMatrix() const {
        if (!m_IsWorldValid) UpdateWorldMatrix();
        return m_World;
    }
    Matrix4x4f GetWorldToLocalMatrix() const; // a scale of 0 has the inverse 0
    Matrix4x4f GetWorldRotationTranslationMatrix() const;
    Matrix4x4f GetInverseWorldRotationTranslationMatrix() const;
    /// These four return the ScaleKind of the transform together with all its ancestors.
    int GetLocalToWorldMatrixCached(Matrix4x4f& matrix) const;
    int GetWorldScaleOnlyMatrix(Matrix3x3f& scale) const; // the matrix without rotation and translation
    int GetWorldPoseAndScaleKind(Vector3f& position, Quaternionf& rotation) const;
    /// Splits off a non-uniform scale, for renderers that can't draw one: scaleOnly is that scale, or the identity if
    /// there is none, and matrix holds the rest.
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
    /// Null makes it a root. Returns false and changes nothing if it would become its own ancestor, if a game object
    /// involved is being destroyed, and (with a report) for prefabs or while the old or the new parent is being
    /// activated or deactivated.
    bool SetParent(Transform* parent, SetParentMode mode);
    void SetAsFirstSibling();
    void SendMessageToHierarchy(const MessageCall& call); // to its game object and all descendants

    /// Invalidates the world matrices of the transform and its descendants, then sends them kOnTransformChanged with
    /// these TransformChange bits.
    void NotifyTransformChange(int changes);
    bool HasChanged() const { return m_HasChanged; } // since a script last called SetHasChanged(false)
    void SetHasChanged(bool changed) { m_HasChanged = changed; }

    void AwakeAfterLoad(AwakeMode mode) override;
    void ResetToDefaults() override;
    void SetGameObjectMessagesMask(unsigned mask) override;

protected:
    friend struct ObjectAccess;
    /// Saved before a change of parent that keeps the world pose, and restored afterwards: for a transform whose place
    /// depends on more than position, rotation and scale.
    struct RectAndWorldPosition {
        Rectf rect;
        Vector3f position;
    };
    virtual RectAndWorldPosition GetRectAndWorldPosition() { return {}; }
    virtual void RestoreAfterReparent(const RectAndWorldPosition&) {}
    /// Takes over pose, parent and children of the plain Transform that this one replaces.
    virtual void TakePlaceOf(Transform& old);

    void UpdateScaleKind();
    void SetSendsChanges(bool sends) { m_SendsChanges = sends; } // whether kOnTransformChanged is delivered at all

private:
    template <class F> void ForEachBelow(int answer, F visit);
    void UpdateWorldMatrix() const;
    void ForgetWorldMatrices(); // also of all descendants
    void SetWorldAxesQuietly(const Matrix3x3f& axes, const Transform* oldParent);

protected:
    // One cache line holds all that a change of an ancestor touches and that the world matrix is computed from; the
    // next one is that matrix.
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
