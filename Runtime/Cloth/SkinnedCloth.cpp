#include "Runtime/Cloth/SkinnedCloth.h"
#include "Platform/Physics/Usable.h"
#include "Runtime/Cloth/SkinnedClothScenes.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics/KitConversion.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/Transfer.h"

namespace Ulmar {

static constexpr float kFadeSeconds = 0.1f; // time in which a new cloth gets its full freedom
static constexpr float kMinScale = 1e-3f;   // a character who shrinks below it has vanished
static constexpr float kDensity = 1;        // of no consequence, since skinned cloth pushes no bodies

static Vector3f& VectorAt(void* buffer, size_t stride, size_t vertex) {
    return *reinterpret_cast<Vector3f*>(static_cast<uint8_t*>(buffer) + vertex * stride);
}

template <class Kind> void SkinnedCloth::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_WorldVelocityScale, "m_WorldVelocityScale");
    transfer.Transfer(m_WorldAccelerationScale, "m_WorldAccelerationScale");
    transfer.Transfer(m_Coefficients, "m_Coefficients", kHiddenField);
}
IMPLEMENT_TRANSFER(SkinnedCloth)

// ---- Life

void SkinnedCloth::ResetToDefaults() {
    Super::ResetToDefaults();
    m_WorldVelocityScale = kDefaultWorldVelocityScale;
    m_WorldAccelerationScale = 1;
}

void SkinnedCloth::AwakeAfterLoad(AwakeMode mode) {
    // The kit would refuse the whole acceleration, wind included, and report that in every frame.
    if (!PhysicsKit::IsUsable(m_WorldVelocityScale) || !PhysicsKit::IsUsable(m_WorldAccelerationScale)) {
        ReportErrorAbout(GetInstanceID(),
                         "A skinned cloth's world velocity or acceleration scale is out of range: both are set to 0.");
        m_WorldVelocityScale = m_WorldAccelerationScale = 0;
    }
    Super::AwakeAfterLoad(mode);
}

SkinnedMeshRenderer* SkinnedCloth::FindRenderer() const {
    return GetGameObject() ? GetGameObject()->FindComponent<SkinnedMeshRenderer>() : nullptr;
}

void SkinnedCloth::Create() {
    Cleanup();
    const SkinnedMeshRenderer* renderer = FindRenderer();
    m_Mesh = renderer ? renderer->GetMesh() : nullptr;
    if (!GetPhysicsSDK() || !SetupMeshData(false, true, 1)) return;
    SkinnedClothScene& scene = ChooseSkinnedClothScene();
    if (!CreateKitCloth(*scene.kitScene, kDensity)) return;
    m_Scene = &scene;
    scene.cloths.push_back(this);
    ApplyCoefficients();
    if (IsEnabled()) LinkRenderer();
}

void SkinnedCloth::Cleanup() {
    if (m_Scene) std::erase(std::exchange(m_Scene, nullptr)->cloths, this);
    Super::Cleanup();
    UnlinkRenderer();
}

PhysicsKit::ClothSettings SkinnedCloth::GetKitSettings() const {
    PhysicsKit::ClothSettings settings = Super::GetKitSettings();
    settings.collides = false;
    return settings;
}

void SkinnedCloth::JoinManager() {
    Super::JoinManager();
    m_FadeScale = 0;
    if (!m_Cloth) return;
    ApplyCoefficients();
    LinkRenderer();
}

void SkinnedCloth::LeaveManager() {
    Super::LeaveManager();
    UnlinkRenderer();
}

void SkinnedCloth::LinkRenderer() {
    SkinnedMeshRenderer* renderer = FindRenderer();
    if (!renderer) return;
    renderer->SetCloth(this);
    m_ResetParticles = true;
    const Transform& root = renderer->GetActualRootBone();
    m_NormalSign = IsMirrored(&root) ? -1 : 1;
    m_InverseRootRotation = Conjugate(root.GetRotation());
    m_LastRootPosition = root.GetPosition();
    m_LastHeadwind = {};
}

void SkinnedCloth::UnlinkRenderer() {
    m_Skinned = {};
    SkinnedMeshRenderer* renderer = FindRenderer();
    if (renderer && renderer->GetCloth() == this) renderer->SetCloth(nullptr);
}

// ---- A frame, in its order

void SkinnedCloth::LateUpdate() {
    if (!DoesSkinnedClothMove()) return;
    const SkinnedMeshRenderer* renderer = FindRenderer();
    if (m_Cloth && renderer) {
        if (HasLeapt(renderer->GetActualRootBone())) {
            m_FadeScale = 0;
            LinkRenderer();
        }
        FollowRootMotion(renderer->GetActualRootBone());
    }
    if (m_FadeScale == 1) return;
    m_FadeScale = std::min(m_FadeScale + GetTimeManager().GetDeltaTime() / kFadeSeconds, 1.0f);
    ApplyCoefficients();
}

/// Whether the root has been mirrored, or moved or turned farther than any motion takes it in a frame. The cloth would
/// be flung about and come to rest in a tangle, so it starts anew.
bool SkinnedCloth::HasLeapt(const Transform& root) const {
    constexpr float kLargestTurn = 0.7f; // in radians
    constexpr float kFarthestWay = 2;    // in metres
    return IsMirrored(&root) != (m_NormalSign < 0) ||
           Magnitude(root.GetPosition() - m_LastRootPosition) > kFarthestWay ||
           AngularDistance(root.GetRotation(), Conjugate(m_InverseRootRotation)) > kLargestTurn;
}

void SkinnedCloth::FollowRootMotion(const Transform& root) {
    const float perSecond = GetTimeManager().GetInverseDeltaTime();
    const Vector3f position = root.GetPosition();
    const Vector3f headwind = (std::exchange(m_LastRootPosition, position) - position) * perSecond;
    const Vector3f rootAcceleration = (std::exchange(m_LastHeadwind, headwind) - headwind) * perSecond;
    const Vector3f drag = headwind * Magnitude(headwind);
    m_Acceleration = DrawAcceleration() + drag * m_WorldVelocityScale - rootAcceleration * m_WorldAccelerationScale;
}

void SkinnedCloth::ApplyCoefficients() {
    if (!m_Cloth) return;
    m_Coefficients.resize(m_Buffers.particleCount);
    TempVector<PhysicsKit::ClothConstraint> faded;
    faded.reserve(m_Coefficients.size());
    for (const ClothConstrainCoefficients& stored : m_Coefficients)
        faded.push_back({stored.maxDistance * m_FadeScale, stored.maxDistanceBias, stored.collisionSphereRadius,
                         stored.collisionSphereDistance});
    m_Cloth->SetConstrainCoefficients(faded);
}

/// Returns the size of the skinned vertices relative to the mesh's, which follows from the character's scale.
static float GetSkinScale(const SkinnedMeshRenderer& renderer, const Mesh& mesh) {
    if (mesh.GetBindposes().empty()) return 1;
    const Transform* firstBone = renderer.GetBones().empty() ? nullptr : renderer.GetBones()[0];
    const Transform& bone = firstBone ? *firstBone : renderer.GetActualRootBone();
    const Matrix4x4f skinMatrix = bone.GetLocalToWorldMatrix() * mesh.GetBindposes()[0];
    return float(std::cbrt(std::abs(skinMatrix.GetDeterminant())));
}

void SkinnedCloth::SetSkinnedBuffers(void* positions, void* normals, void* tangents, size_t stride) {
    const SkinnedMeshRenderer* renderer = FindRenderer();
    const Mesh* mesh = renderer ? renderer->GetMesh() : nullptr;
    if (!mesh) return;
    if (mesh->GetInstanceID() != m_Mesh.GetInstanceID() || mesh->GetVertexCount() != m_Buffers.remap.size()) Create();
    if (!m_Cloth) return;
    m_InverseRootRotation = Conjugate(renderer->GetActualRootBone().GetRotation());
    m_Skinned = {positions, normals, tangents, stride};
    const float scale = GetSkinScale(*renderer, *mesh);
    const bool isHidden = !(scale >= kMinScale);
    m_Cloth->SetScale(isHidden ? kMinScale : scale);
    if (!DoesSkinnedClothMove() && !m_ResetParticles) return; // m_Buffers has the last pose

    for (size_t vertex = 0; vertex < m_Buffers.remap.size(); ++vertex) {
        const uint16_t particle = m_Buffers.remap[vertex];
        m_Buffers.positions[particle] = ToKit(VectorAt(positions, stride, vertex));
        if (normals) m_Buffers.normals[particle] = ToKit(VectorAt(normals, stride, vertex));
    }
    if (std::exchange(m_ResetParticles, isHidden)) m_Cloth->SetPositions(m_Buffers.positions);
    m_Cloth->SetConstrainPositions(m_Buffers.positions);
    if (!normals) return;
    m_Cloth->SetConstrainNormals(m_Buffers.normals);
    for (PhysicsKit::Vec3& normal : m_Buffers.normals) // without a step, they are drawn
        normal = ToKit(FromKit(normal) * m_NormalSign);
}

void SkinnedCloth::ApplyAcceleration(float scale) {
    if (!IsPaused()) m_Cloth->SetExternalAcceleration(ToKit(m_Acceleration * scale));
}

void SkinnedCloth::WriteSimulatedVertices() {
    const auto [positions, normals, tangents, stride] = std::exchange(m_Skinned, {});
    if (!positions) return;
    auto toRoot = [&](const Vector3f& v) { return RotateVector(m_InverseRootRotation, v); };
    for (size_t vertex = 0; vertex < m_Buffers.remap.size(); ++vertex) {
        const uint16_t particle = m_Buffers.remap[vertex];
        VectorAt(positions, stride, vertex) = toRoot(FromKit(m_Buffers.positions[particle]));
        if (normals) VectorAt(normals, stride, vertex) = toRoot(FromKit(m_Buffers.normals[particle]) * m_NormalSign);
        if (tangents) VectorAt(tangents, stride, vertex) = toRoot(VectorAt(tangents, stride, vertex));
    }
}

} // namespace Ulmar
