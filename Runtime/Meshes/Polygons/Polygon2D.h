#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Vector2.h"

class Sprite;

/// Outlines in the plane. Each path is closed: its last point joins its first. They may overlap and lie within each
/// other.
class Polygon2D {
public:
    static constexpr const char* kTypeName = "Polygon2D";
    using Path = Vector<Vector2f, MemLabel::DynamicArray>;

    Polygon2D() { Reset(); }
    void Reset(); // leaves one square path, from (-1, -1) to (1, 1)

    std::span<const Path> GetPaths() const { return m_Paths; }
    void SetPathCount(int count); // new paths are empty
    /// Reports an index without a path. Path 0 is created if there are no paths.
    void SetPath(int index, std::span<const Vector2f> points);
    /// Replaces all paths by the outlines of the sprite's alpha, in the sprite's units. Defined in Runtime/Sprites.
    void GenerateFromSprite(const Sprite& sprite, Vector2f offset, uint32_t alphaTolerance, uint32_t holeFlags,
                            float detail);

    template <class Kind> void Transfer(Kind& transfer) { transfer.Transfer(m_Paths, "m_Paths"); }

private:
    Vector<Path> m_Paths;
};
