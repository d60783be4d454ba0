#pragma once
#include "Runtime/Camera/Scene/SceneNode.h"
#include "Runtime/Core/Memory.h"

class IntermediateRenderer;

/// The renderers without game objects that one camera, or every camera, draws once. The list owns them.
class IntermediateRenderers {
public:
    IntermediateRenderers() = default;
    IntermediateRenderers(const IntermediateRenderers&) = delete;
    ~IntermediateRenderers() { Clear(); }

    void Add(IntermediateRenderer* renderer, int layer);
    void Clear(size_t fromIndex = 0); // deletes the renderers from that index on
    size_t GetCount() const { return m_Nodes.size(); }
    SceneNodeList GetNodeList() const { return {m_Nodes, m_Bounds}; } // valid until the next Add

private:
    Vector<SceneNode, MemLabel::DynamicArray> m_Nodes;
    Vector<AABB, MemLabel::DynamicArray> m_Bounds;
};
