#include "Runtime/Camera/Scene/IntermediateRenderers.h"
#include "Runtime/Camera/Scene/IntermediateRenderer.h"

void IntermediateRenderers::Add(IntermediateRenderer* renderer, int layer) {
    m_Nodes.push_back({.renderer = renderer, .layer = layer});
    m_Bounds.push_back(renderer->GetWorldAABB());
}

void IntermediateRenderers::Clear(size_t fromIndex) {
    if (fromIndex >= m_Nodes.size()) return;
    for (const SceneNode& node : std::span(m_Nodes).subspan(fromIndex))
        delete static_cast<IntermediateRenderer*>(node.renderer);
    m_Nodes.resize(fromIndex);
    m_Bounds.resize(fromIndex);
}
