#include "Runtime/Particles/Rendering/ParticleSystemRenderer.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/Geometry/DynamicVBO.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Math/Geometry/Bounds.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Particles/ParticleSystem.h"
#include "Runtime/Particles/Rendering/BillboardBuilder.h"
#include "Runtime/Particles/Rendering/DrawnParticles.h"
#include "Runtime/Particles/Rendering/MeshParticles.h"
#include "Runtime/Transfer/Transfer.h"

ParticleSystemRenderer::ParticleSystemRenderer() : Renderer(kRendererParticleSystem) {
    SetVisible(false); // until it has a system to draw
}

template <class Kind> void ParticleSystemRenderer::Transfer(Kind& transfer) {
    static constexpr const char* kMeshNames[] = {"m_Mesh", "m_Mesh1", "m_Mesh2", "m_Mesh3"};
    Super::Transfer(transfer);
    transfer.Transfer(m_Settings.renderMode, "m_RenderMode");
    transfer.Transfer(m_Settings.maxParticleSize, "m_MaxParticleSize");
    transfer.Transfer(m_Settings.cameraVelocityScale, "m_CameraVelocityScale");
    transfer.Transfer(m_Settings.velocityScale, "m_VelocityScale");
    transfer.Transfer(m_Settings.lengthScale, "m_LengthScale");
    transfer.Transfer(m_Settings.sortingFudge, "m_SortingFudge");
    transfer.Transfer(m_Settings.normalDirection, "m_NormalDirection");
    transfer.Transfer(m_Settings.sortMode, "m_SortMode");
    for (int i = 0; i < kMaxMeshes; ++i) transfer.Transfer(m_Meshes[i], kMeshNames[i]);
}
IMPLEMENT_TRANSFER(ParticleSystemRenderer)

void ParticleSystemRenderer::ResetToDefaults() {
    Super::ResetToDefaults();
    m_Settings = {};
    std::ranges::fill(m_Meshes, PPtr<Mesh>());
    m_LocalBounds = {};
}

void ParticleSystemRenderer::CheckConsistency() {
    Super::CheckConsistency();
    m_Settings.maxParticleSize = ClampOrLowest(m_Settings.maxParticleSize, 0);
    m_Settings.normalDirection = ClampOrLowest(m_Settings.normalDirection, 0, 1);
    if (std::isnan(m_Settings.sortingFudge)) m_Settings.sortingFudge = 0; // NaN would break the render loops' order
}

void ParticleSystemRenderer::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    for (int i = 0; i < kMaxMeshes; ++i) m_CachedMeshes[i].Bind(m_Meshes[i], *this);
}

void ParticleSystemRenderer::ReleaseMainThreadResources() {
    for (ParticleMesh& cached : m_CachedMeshes) cached.Forget();
    Super::ReleaseMainThreadResources();
}

void ParticleSystemRenderer::OnDidModifyMesh() {
    for (ParticleMesh& cached : m_CachedMeshes) cached.Rebuild();
}

void ParticleSystemRenderer::OnDidModifyMeshDelete(Mesh* mesh) {
    for (ParticleMesh& cached : m_CachedMeshes)
        if (cached.GetMesh() == mesh) cached.Forget();
}

// ---- In the scene

ParticleSystem* ParticleSystemRenderer::FindSystem() const {
    return GetGameObject() && !IsDestroyed() ? GetGameObject()->FindComponent<ParticleSystem>() : nullptr;
}

float ParticleSystemRenderer::GetMeshReach() const {
    float reach = 0;
    for (const ParticleMesh& cached : m_CachedMeshes)
        reach = std::max(reach, Magnitude(Max(cached.bounds.GetMax(), -cached.bounds.GetMin())));
    return reach;
}

void ParticleSystemRenderer::SetLocalBounds(const AABB& bounds) {
    m_LocalBounds = bounds;
    boundsDirty = true;
    SetPendingSceneUpdate(true);
}

void ParticleSystemRenderer::UpdateRenderer() {
    if (FindSystem() && !IsRenderingAllowed()) SetVisible(true);
    Super::UpdateRenderer();
}

void ParticleSystemRenderer::UpdateTransformInfo() {
    worldMatrix = GetGameObject()->GetTransform()->GetWorldRotationTranslationMatrix();
    inverseScale = 1;
    transformType = kNoScaleTransform;
    localAABB = m_LocalBounds;
    worldAABB = TransformAABB(localAABB, worldMatrix);
}

void ParticleSystemRenderer::RendererBecameVisible() {
    Super::RendererBecameVisible();
    if (ParticleSystem* system = FindSystem()) system->RendererBecameVisible();
}

void ParticleSystemRenderer::RendererBecameInvisible() {
    Super::RendererBecameInvisible();
    if (ParticleSystem* system = FindSystem()) system->RendererBecameInvisible();
}

// ---- Drawing

static std::optional<BillboardView> GetCurrentView() {
    const Camera* camera = GetRenderManager().GetCurrentCamera();
    if (!camera) return {};
    BillboardView view = {GetGfxDevice().GetViewMatrix(), camera->GetVelocity()};
    if (camera->IsOrthographic())
        view.width = camera->CalculateNearPlaneWorldSpaceLength();
    else
        view.widthPerDepth = -camera->CalculateNearPlaneWorldSpaceLength() / camera->GetNear();
    return view;
}

/// Draws `count` quads with one draw call. `write` fills in their vertices, in camera space. Returns false if the
/// device has no memory for them.
template <class Write> static bool DrawBillboards(const Renderer& renderer, size_t count, const BillboardView& view,
                                                  const VertexChannelBindings& channels, Write write) {
    constexpr uint32_t kChannels = kPositionChannel | kNormalChannel | kColorChannel | kUv0Channel | kTangentChannel;
    static_assert(GetDefaultVertexSize(kChannels) == sizeof(ParticleVertex));
    GfxDevice& device = GetGfxDevice();
    DynamicVBO& buffer = device.GetDynamicVBO();
    void* vertices;
    uint16_t* noIndices;
    if (!buffer.GetChunk(kChannels, uint32_t(4 * count), 0, DynamicVBO::kChunkQuads, vertices, noIndices)) return false;
    write(static_cast<ParticleVertex*>(vertices));
    buffer.ReleaseChunk(uint32_t(4 * count), 0);

    Matrix4x4f cameraToWorld;
    Matrix4x4f::InvertAffine(view.worldToCamera, cameraToWorld);
    device.SetWorldMatrixAndType(cameraToWorld, kNoScaleTransform);
    renderer.SendCustomPropertiesToDevice();
    buffer.DrawChunk(channels);
    return true;
}

BillboardBuilder ParticleSystemRenderer::MakeBuilder(const DrawnParticles& drawn, const BillboardView& view) const {
    const UVModule::Tiles tiles = FindSystem()->GetTextureSheetTiles();
    return {m_Settings, view, drawn.GetParticleToWorld(), tiles.x, tiles.y};
}

void ParticleSystemRenderer::Render(int, const VertexChannelBindings& channels) {
    ParticleSystem::SyncJobs();
    ParticleSystem* system = FindSystem();
    const std::optional<BillboardView> view = GetCurrentView();
    if (system && view) DrawAlone(*system, *view, channels);
}

void ParticleSystemRenderer::DrawAlone(ParticleSystem& system, const BillboardView& view,
                                       const VertexChannelBindings& channels) const {
    const DrawnParticles drawn(system, m_Settings, view.worldToCamera);
    const size_t count = drawn.GetParticles().GetCount();
    if (count == 0) return;

    if (m_Settings.renderMode == ParticleSystemRenderMode::Mesh) {
        TempVector<const ParticleMesh*> usable;
        for (const ParticleMesh& cached : m_CachedMeshes)
            if (!cached.vertices.empty() && cached.GetMesh()->GetSubMeshCount() == 1) usable.push_back(&cached);
        return DrawMeshParticles(drawn, usable, channels, *this);
    }
    const BillboardBuilder builder = MakeBuilder(drawn, view);
    for (size_t first = 0; first < count; first += kMaxBillboardsPerDraw) {
        const size_t end = std::min(first + kMaxBillboardsPerDraw, count);
        const auto write = [&](ParticleVertex* vertices) {
            builder.Write(drawn.GetParticles(), drawn.GetValues(), first, end, vertices);
        };
        if (!DrawBillboards(*this, end - first, view, channels, write)) return;
    }
}

/// One renderer's part of a shared draw call.
struct ParticleSystemRenderer::Share {
    const ParticleSystemRenderer* renderer;
    ParticleSystem* system;
    size_t count;
};

void ParticleSystemRenderer::RenderBatch(std::span<const BatchInstance> instances,
                                         const VertexChannelBindings& channels) {
    ParticleSystem::SyncJobs();
    const std::optional<BillboardView> view = GetCurrentView();
    if (!view) return;

    TempVector<Share> group;
    group.reserve(instances.size());
    size_t total = 0;
    for (const BatchInstance& instance : instances) {
        const auto* renderer = static_cast<const ParticleSystemRenderer*>(instance.renderer);
        ParticleSystem* system = renderer->FindSystem();
        const size_t count = system ? DrawnParticles::Count(*system) : 0;
        if (count == 0) continue;
        if (total + count > kMaxBillboardsPerDraw) {
            DrawGroup(group, *view, channels);
            group.clear();
            total = 0;
        }
        group.push_back({renderer, system, count});
        total += count;
    }
    DrawGroup(group, *view, channels);
}

void ParticleSystemRenderer::DrawGroup(std::span<const Share> group, const BillboardView& view,
                                       const VertexChannelBindings& channels) {
    if (group.empty()) return;
    // A single system may need several draw calls.
    if (group.size() == 1) return group[0].renderer->DrawAlone(*group[0].system, view, channels);

    size_t total = 0;
    for (const Share& share : group) total += share.count;
    const auto write = [&](ParticleVertex* vertices) {
        for (const auto& [renderer, system, count] : group) {
            const DrawnParticles drawn(*system, renderer->m_Settings, view.worldToCamera);
            renderer->MakeBuilder(drawn, view).Write(drawn.GetParticles(), drawn.GetValues(), 0, count, vertices);
            vertices += 4 * count;
        }
    };
    if (DrawBillboards(*group[0].renderer, total, view, channels, write))
        GetGfxDevice().AddBatchingStats(int(2 * total), int(4 * total), int(group.size()));
}
