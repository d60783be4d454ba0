#include "Runtime/Meshes/Polygons/Polygon2D.h"
#include "Runtime/Sprites/Sprite.h"

void Polygon2D::GenerateFromSprite(const Sprite& sprite, Vector2f offset, uint32_t alphaTolerance, uint32_t holeFlags,
                                   float detail) {
    m_Paths.clear();
    sprite.GenerateOutline(alphaTolerance, holeFlags, m_Paths, 0, detail);
    for (Path& path : m_Paths)
        for (Vector2f& point : path) point += offset;
}
