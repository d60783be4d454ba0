#include "Runtime/Objects/Transform.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Transfer/Transfer.h"
#include <numbers>

template <class Kind> void Transform::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_LocalRotation, "m_LocalRotation");
    transfer.Transfer(m_LocalPosition, "m_LocalPosition");
    transfer.Transfer(m_LocalScale, "m_LocalScale");
    transfer.Transfer(m_Children, "m_Children", kStrongReference);
    transfer.Transfer(m_Father, "m_Father");
    if (transfer.IsReading()) UpdateScaleKind();
}
IMPLEMENT_TRANSFER(Transform)

static constexpr float kEpsilon = 1e-5f;

static Quaternionf NormalizeOrIdentity(const Quaternionf& q) {
    const float length = Magnitude(q);
    return length < kEpsilon ? Quaternionf() : q / length;
}

static Vector3f InverseScale(const Vector3f& scale) {
    return Vector3f::Build([&](auto axis) { return std::abs(scale.*axis) < kEpsilon ? 0 : 1 / (scale.*axis); });
}

void Transform::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    UpdateScaleKind();                         // a curve may have written the scale in place
    if (m_IsWorldValid) ForgetWorldMatrices(); // the local pose was read again
}

void Transform::ResetToDefaults() {
    Super::ResetToDefaults();
    m_LocalPosition = {}, m_LocalRotation = {}, m_LocalScale = {1, 1, 1};
    UpdateScaleKind();
}

void Transform::SetGameObjectMessagesMask(unsigned mask) { m_SendsChanges = mask & kWantsOnTransformChanged; }

void Transform::UpdateScaleKind() {
    const Vector3f& s = m_LocalScale;
    auto alike = [](float a, float b) { return std::abs(a - b) < kEpsilon; };
    m_ScaleKind = !alike(s.x, s.y) || !alike(s.y, s.z) ? kNonUniformScale : alike(s.x, 1) ? kNoScale : kUniformScale;
    if ((s.x < 0) ^ (s.y < 0) ^ (s.z < 0)) m_ScaleKind |= kMirrored;
}

// ---- the local pose

void Transform::SetLocalPosition(const Vector3f& position) {
    m_LocalPosition = position;
    NotifyTransformChange(kPositionChanged);
}

void Transform::SetLocalRotation(const Quaternionf& rotation) {
    m_LocalRotation = NormalizeOrIdentity(rotation);
    NotifyTransformChange(kRotationChanged);
}

void Transform::SetLocalEulerAngles(const Vector3f& degrees) {
    SetLocalRotation(EulerToQuaternion(degrees * (std::numbers::pi_v<float> / 180)));
}

void Transform::SetLocalScale(const Vector3f& scale) {
    m_LocalScale = scale;
    UpdateScaleKind();
    NotifyTransformChange(kScaleChanged);
}

void Transform::SetLocalPoseAndScale(const Vector3f& position, const Quaternionf& rotation, const Vector3f& scale) {
    m_LocalPosition = position;
    m_LocalRotation = NormalizeOrIdentity(rotation);
    m_LocalScale = scale;
    UpdateScaleKind();
    NotifyTransformChange(kPositionChanged | kRotationChanged | kScaleChanged);
}

/// Returns false for a difference that is too small to see, and keeps the old value.
template <class V> static bool Store(V& field, const V& value) {
    if (SqrMagnitude(value - field) < 1e-10f) return false;
    field = value;
    return true;
}
void Transform::SetLocalPositionIfChanged(const Vector3f& position) {
    if (Store(m_LocalPosition, position)) m_PendingChanges |= kPositionChanged;
}
void Transform::SetLocalRotationIfChanged(const Quaternionf& rotation) {
    if (Store(m_LocalRotation, rotation)) m_PendingChanges |= kRotationChanged;
}
void Transform::SetLocalScaleIfChanged(const Vector3f& scale) {
    if (!Store(m_LocalScale, scale)) return;
    UpdateScaleKind();
    m_PendingChanges |= kScaleChanged;
}

// ---- the pose in the world

static uint8_t CombineScaleKinds(int above, int own) {
    const int either = above | own;
    return uint8_t((either & kNonUniformScale ? kNonUniformScale : either & kUniformScale) |
                   ((above ^ own) & kMirrored));
}

void Transform::UpdateWorldMatrix() const {
    const Transform* father = m_Father;
    if (father && !father->m_IsWorldValid) { // without recursion: hierarchies may be deep
        TempVector<const Transform*> path;
        for (; father && !father->m_IsWorldValid; father = father->m_Father) path.push_back(father);
        for (; !path.empty(); path.pop_back()) path.back()->UpdateWorldMatrix();
        father = m_Father;
    }
    m_World.SetTRS(m_LocalPosition, m_LocalRotation, m_LocalScale);
    m_WorldScaleKind = m_ScaleKind;
    if (father) {
        MultiplyMatrices4x4(father->m_World, m_World, m_World);
        m_WorldScaleKind = CombineScaleKinds(father->m_WorldScaleKind, m_ScaleKind);
    }
    m_IsWorldValid = true;
}

Quaternionf Transform::GetRotation() const {
    Quaternionf rotation = m_LocalRotation;
    for (const Transform* t = m_Father; t; t = t->m_Father) rotation = t->m_LocalRotation * rotation;
    return rotation;
}

void Transform::GetWorldPositionAndRotation(Vector3f& position, Quaternionf& rotation) const {
    position = GetPosition();
    rotation = GetRotation();
}

void Transform::SetPositionQuietly(const Vector3f& position) {
    m_LocalPosition = m_Father ? m_Father->InverseTransformPoint(position) : position;
    ForgetWorldMatrices();
}

void Transform::SetRotationQuietly(const Quaternionf& rotation) {
    m_LocalRotation = NormalizeOrIdentity(m_Father ? Conjugate(m_Father->GetRotation()) * rotation : rotation);
    ForgetWorldMatrices();
}

void Transform::SetWorldPositionAndRotationQuietly(const Vector3f& position, const Quaternionf& rotation) {
    m_LocalPosition = m_Father ? m_Father->InverseTransformPoint(position) : position;
    SetRotationQuietly(rotation);
}

void Transform::SetPosition(const Vector3f& position) {
    SetLocalPosition(m_Father ? m_Father->InverseTransformPoint(position) : position);
}

void Transform::SetRotation(const Quaternionf& rotation) {
    SetLocalRotation(m_Father ? Conjugate(m_Father->GetRotation()) * rotation : rotation);
}

void Transform::SetRotationUnnormalized(const Quaternionf& rotation) {
    m_LocalRotation = m_Father ? Conjugate(m_Father->GetRotation()) * rotation : rotation;
    NotifyTransformChange(kRotationChanged);
}

void Transform::SetWorldPositionAndRotation(const Vector3f& position, const Quaternionf& rotation) {
    m_LocalPosition = m_Father ? m_Father->InverseTransformPoint(position) : position;
    m_LocalRotation = NormalizeOrIdentity(m_Father ? Conjugate(m_Father->GetRotation()) * rotation : rotation);
    NotifyTransformChange(kPositionChanged | kRotationChanged);
}

void Transform::MovePivotToWorldPoint(const Vector3f& worldPoint, const Vector3f& localPoint) {
    SetPosition(worldPoint - GetLocalToWorldMatrix().TransformVector(localPoint));
}

void Transform::RotateAroundLocalAxis(const Vector3f& worldAxis, float radians) {
    if (SqrMagnitude(worldAxis) <= kEpsilon) return;
    const Vector3f axis = Normalize(InverseTransformDirection(worldAxis)) * std::sin(radians / 2);
    SetLocalRotation(m_LocalRotation * Quaternionf{axis.x, axis.y, axis.z, std::cos(radians / 2)});
}

// ---- matrices

Vector3f Transform::InverseTransformPoint(const Vector3f& point) const {
    TempVector<const Transform*> path;
    for (const Transform* t = this; t; t = t->m_Father) path.push_back(t);
    Vector3f local = point;
    for (; !path.empty(); path.pop_back()) {
        const Transform& t = *path.back();
        local = RotateVector(Conjugate(t.m_LocalRotation), local - t.m_LocalPosition);
        local = Scale(local, InverseScale(t.m_LocalScale));
    }
    return local;
}

Matrix4x4f Transform::GetWorldToLocalMatrix() const {
    Matrix4x4f inverse, step;
    for (const Transform* t = this; t; t = t->m_Father) {
        inverse.Scale(InverseScale(t->m_LocalScale));
        step.SetTRInverse(t->m_LocalPosition, t->m_LocalRotation);
        MultiplyMatrixInPlace(inverse, step);
    }
    return inverse;
}

Matrix4x4f Transform::GetWorldRotationTranslationMatrix() const {
    Matrix4x4f matrix;
    matrix.SetTR(GetPosition(), GetRotation());
    return matrix;
}

Matrix4x4f Transform::GetInverseWorldRotationTranslationMatrix() const {
    Matrix4x4f matrix;
    matrix.SetTRInverse(GetPosition(), GetRotation());
    return matrix;
}

int Transform::GetLocalToWorldMatrixCached(Matrix4x4f& matrix) const {
    matrix = GetLocalToWorldMatrix();
    return m_WorldScaleKind;
}

int Transform::GetWorldPoseAndScaleKind(Vector3f& position, Quaternionf& rotation) const {
    GetWorldPositionAndRotation(position, rotation);
    return m_WorldScaleKind;
}

int Transform::GetWorldScaleOnlyMatrix(Matrix3x3f& scale) const {
    const Matrix4x4f& world = GetLocalToWorldMatrix();
    scale.SetIdentity();
    if (m_WorldScaleKind & (kUniformScale | kNonUniformScale)) {
        QuaternionToMatrix3x3(Conjugate(GetRotation()), scale);
        scale *= Matrix3x3f(world);
    }
    return m_WorldScaleKind;
}

Vector3f Transform::GetLossyScale() const {
    Matrix3x3f scale;
    GetWorldScaleOnlyMatrix(scale);
    return {scale.m[0], scale.m[4], scale.m[8]};
}

int Transform::GetMatrixAndScale(Matrix4x4f& matrix, Matrix4x4f& scaleOnly, float& uniformScale) const {
    matrix = GetLocalToWorldMatrix();
    scaleOnly.SetIdentity();
    uniformScale = m_WorldScaleKind & kUniformScale ? Magnitude(matrix.GetAxis(0)) : 1;
    if (m_WorldScaleKind & kNonUniformScale) {
        Matrix3x3f scale;
        GetWorldScaleOnlyMatrix(scale);
        matrix = GetWorldRotationTranslationMatrix();
        scaleOnly = Matrix4x4f(scale);
        uniformScale = 1;
    }
    return m_WorldScaleKind;
}
