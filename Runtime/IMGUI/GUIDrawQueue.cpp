#include "Runtime/IMGUI/GUIDrawQueue.h"
#include "Runtime/Camera/GUI/DrawGUITexture.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/GfxDevice/WaitingDraws.h"
#include "Runtime/IMGUI/GUIState.h"
#include <algorithm>
#include <cassert>
#include <utility>

static constexpr size_t kMostVertices = 0x10000; // limit of 16-bit indices
static constexpr size_t kItemsPerGroup = 16;

bool GUIDrawQueue::Box::Overlaps(const Box& other) const {
    return !(right < other.left || other.right < left || bottom < other.top || other.bottom < top);
}

void GUIDrawQueue::Box::Add(const Box& other) {
    *this = {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
             std::max(bottom, other.bottom)};
}

GUIDrawQueue::Box GUIDrawQueue::GetBoxAround(std::span<const ColoredVertex> vertices, Vector2f offset) {
    float left = INFINITY, top = INFINITY, right = -INFINITY, bottom = -INFINITY;
    for (const ColoredVertex& vertex : vertices) {
        left = std::min(left, vertex.position.x);
        top = std::min(top, vertex.position.y);
        right = std::max(right, vertex.position.x);
        bottom = std::max(bottom, vertex.position.y);
    }
    return {left + offset.x, top + offset.y, right + offset.x, bottom + offset.y};
}

void GUIDrawQueue::Layer::AddBox(const Box& box) {
    if (boxes.size() % kItemsPerGroup == 0)
        groupBoxes.push_back(box);
    else
        groupBoxes.back().Add(box);
    boxes.push_back(box);
}

bool GUIDrawQueue::Layer::Overlaps(const Box& box) const {
    for (size_t group = 0; group < groupBoxes.size(); ++group) {
        if (!groupBoxes[group].Overlaps(box)) continue;
        const size_t first = group * kItemsPerGroup, count = std::min(boxes.size() - first, kItemsPerGroup);
        for (const Box& each : std::span(boxes).subspan(first, count))
            if (each.Overlaps(box)) return true;
    }
    return false;
}

GUIDrawQueue::Layer& GUIDrawQueue::FindLayer(const Material& material, const Texture& texture, const Box& box) {
    for (size_t i = m_LayerCount; i-- > 0;) {
        if (m_Layers[i].material == &material && m_Layers[i].texture == &texture) return m_Layers[i];
        if (m_Layers[i].Overlaps(box)) break;
    }
    if (m_LayerCount == kMostLayers) Draw();
    return m_Layers[m_LayerCount++];
}

GUIDrawQueue::Layer& GUIDrawQueue::AddVertices(Material& material, Texture& texture, Vector2f offset,
                                               std::span<const ColoredVertex> vertices) {
    assert(IsMainThread());
    const Box box = GetBoxAround(vertices, offset);
    if (m_ItemCount == kMostItems) Draw();
    Layer* layer = &FindLayer(material, texture, box);
    if (layer->vertices.size() + vertices.size() > kMostVertices) {
        Draw();
        layer = &m_Layers[m_LayerCount++];
    }
    layer->material = &material;
    layer->texture = &texture;
    layer->AddBox(box);
    for (const auto& [position, color, uv] : vertices)
        layer->vertices.push_back({position + Vector3f{offset.x, offset.y, 0}, color, uv});
    if (m_ItemCount++ == 0) SetWaitingDraws([] { GetGUIState().draws.Draw(); });
    return *layer;
}

void GUIDrawQueue::Draw() {
    SetWaitingDraws(nullptr);
    m_ItemCount = 0;
    for (Layer& layer : std::span(m_Layers, std::exchange(m_LayerCount, 0))) {
        if (!layer.indices.empty()) DrawGUITriangles(layer.vertices, layer.indices, *layer.texture, *layer.material);
        layer.vertices.clear();
        layer.indices.clear();
        layer.boxes.clear();
        layer.groupBoxes.clear();
    }
}
