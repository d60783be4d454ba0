#pragma once
#include "Runtime/Camera/Effects/ColoredVertex.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Geometry/Rect.h"
#include <span>

class Material;
class Texture;

/// Batches the triangles of many controls into few draw calls. It keeps layers of one material and texture each. A new
/// item joins the topmost layer of its material and texture, unless it overlaps something in a layer above that.
///
/// The queue is drawn before other code gets the graphics device, so it needs no copies of matrices, clips and
/// textures. Main thread only.
class GUIDrawQueue {
public:
    /// Copies the vertices, moved by the offset. Indices start at 0 for the first of them.
    template <class IndexLists> void Add(Material& material, Texture& texture, Vector2f offset,
                                         std::span<const ColoredVertex> vertices, const IndexLists& indexLists) {
        Layer& layer = AddVertices(material, texture, offset, vertices);
        const size_t firstVertex = layer.vertices.size() - vertices.size();
        for (const auto& indices : indexLists)
            for (const uint16_t index : indices) layer.indices.push_back(uint16_t(firstVertex + index));
    }
    void Draw();

private:
    struct Box {
        float left, top, right, bottom;
        bool Overlaps(const Box& other) const; // touching counts as overlapping
        void Add(const Box& other);
    };
    static Box GetBoxAround(std::span<const ColoredVertex> vertices, Vector2f offset);
    struct Layer {
        Material* material;
        Texture* texture;
        Vector<ColoredVertex, MemLabel::DynamicGeometry> vertices;
        Vector<uint16_t, MemLabel::DynamicGeometry> indices;
        /// Bounding boxes of single items, and of groups of neighbouring ones.
        Vector<Box, MemLabel::DynamicGeometry> boxes, groupBoxes;

        void AddBox(const Box& box);
        bool Overlaps(const Box& box) const;
    };
    Layer& AddVertices(Material& material, Texture& texture, Vector2f offset, std::span<const ColoredVertex> vertices);
    Layer& FindLayer(const Material& material, const Texture& texture, const Box& box);

    static constexpr size_t kMostLayers = 16, kMostItems = 1024; // larger queues cost more than they save
    Layer m_Layers[kMostLayers];                                 // bottom layer first; reused with their memory
    size_t m_LayerCount = 0, m_ItemCount = 0;
};
