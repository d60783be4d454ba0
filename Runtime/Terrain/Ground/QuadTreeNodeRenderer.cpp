#include "Runtime/Terrain/Ground/QuadTreeNodeRenderer.h"
#include "Runtime/Core/Containers/MemoryPool.h"

static MemoryPool* s_Pool;

void QuadTreeNodeRenderer::CreatePool() {
    constexpr int kBubbleSize = 65536;
    s_Pool = new MemoryPool(true, "QuadTreeNodeRenderer", sizeof(QuadTreeNodeRenderer), kBubbleSize);
}

void QuadTreeNodeRenderer::DestroyPool() { delete std::exchange(s_Pool, nullptr); }

void* QuadTreeNodeRenderer::operator new(size_t size) {
    if (void* block = s_Pool->Allocate(int(size))) return block;
    throw std::bad_alloc();
}

void QuadTreeNodeRenderer::operator delete(void* block) { s_Pool->Deallocate(block); }

QuadTreeNodeRenderer& QuadTreeNodeRenderer::Create(const Settings& settings, Camera& camera, HeightmapRenderer& ground,
                                                   HeightmapRenderer::Patch& patch) {
    auto* renderer = new QuadTreeNodeRenderer(ground, patch);
    renderer->Initialize(settings, nullptr, 0);
    renderer->Submit(&camera, settings.layer);
    return *renderer;
}

void QuadTreeNodeRenderer::Render(int, const VertexChannelBindings& channels) {
    SendCustomPropertiesToDevice();
    m_Ground.DrawPatch(m_Patch, channels);
}
