#include "Runtime/Camera/Scene/MeshIntermediateRenderer.h"
#include "Runtime/Camera/Scene/DrawMesh.h"
#include "Runtime/Core/Containers/MemoryPool.h"
#include "Runtime/Meshes/Mesh.h"

using OrderedRenderer = MeshIntermediateRendererWithDistanceSortingOrder;

static MemoryPool *s_Pool, *s_OrderedPool;

void CreateMeshIntermediateRendererPools() {
    constexpr int kBubbleSize = 65536;
    s_Pool = new MemoryPool(true, "MeshIntermediateRenderer", sizeof(MeshIntermediateRenderer), kBubbleSize);
    s_OrderedPool =
        new MemoryPool(true, "MeshIntermediateRendererWithDistanceSortingOrder", sizeof(OrderedRenderer), kBubbleSize);
}

void DestroyMeshIntermediateRendererPools() {
    delete std::exchange(s_Pool, nullptr);
    delete std::exchange(s_OrderedPool, nullptr);
}

static void* TakeBlock(MemoryPool& pool, size_t size) {
    if (void* block = pool.Allocate(int(size))) return block;
    throw std::bad_alloc();
}

void* MeshIntermediateRenderer::operator new(size_t size) { return TakeBlock(*s_Pool, size); }
void MeshIntermediateRenderer::operator delete(void* block) { s_Pool->Deallocate(block); }
void* OrderedRenderer::operator new(size_t size) { return TakeBlock(*s_OrderedPool, size); }
void OrderedRenderer::operator delete(void* block) { s_OrderedPool->Deallocate(block); }

void MeshIntermediateRenderer::Initialize(const Settings& settings, Mesh* mesh, int subMeshIndex) {
    m_Mesh = mesh;
    m_SubMeshIndex = subMeshIndex;
    if (mesh) {
        mesh->AddIntermediateUser(m_AssetListNode);
        if (subMeshIndex < 0 || subMeshIndex >= mesh->GetSubMeshCount()) m_SubMeshIndex = 0;
    }
    IntermediateRenderer::Initialize(settings);
}

void MeshIntermediateRenderer::Render(int, const VertexChannelBindings& channels) {
    if (!m_Mesh) return;
    SendCustomPropertiesToDevice();
    DrawMeshSubset(channels, *m_Mesh, m_SubMeshIndex);
}

static MeshIntermediateRenderer& InitializeAndSubmit(MeshIntermediateRenderer* renderer,
                                                     const IntermediateRenderer::Settings& settings, Mesh* mesh,
                                                     int subMeshIndex, Camera* camera) {
    renderer->Initialize(settings, mesh, subMeshIndex);
    renderer->Submit(camera, settings.layer);
    return *renderer;
}

MeshIntermediateRenderer& CreateMeshIntermediateRenderer(const IntermediateRenderer::Settings& settings, Mesh* mesh,
                                                         int subMeshIndex, Camera* camera) {
    return InitializeAndSubmit(new MeshIntermediateRenderer, settings, mesh, subMeshIndex, camera);
}

MeshIntermediateRenderer& CreateMeshIntermediateRendererFromMesh(IntermediateRenderer::Settings settings, Mesh* mesh,
                                                                 int subMeshIndex, Camera* camera) {
    settings.localBounds = mesh ? mesh->GetBounds() : AABB::zero;
    return CreateMeshIntermediateRenderer(settings, mesh, subMeshIndex, camera);
}

MeshIntermediateRenderer&
CreateMeshIntermediateRendererWithDistanceSortingOrder(const IntermediateRenderer::Settings& settings, Mesh* mesh,
                                                       int subMeshIndex, uint16_t order, Camera* camera) {
    return InitializeAndSubmit(new OrderedRenderer(order), settings, mesh, subMeshIndex, camera);
}
