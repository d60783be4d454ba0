#pragma once
#include "Runtime/Camera/Effects/ColoredVertex.h"
#include "Runtime/Core/Memory.h"
#include <array>

/// What TextLayout writes, in pixels with y downwards from the top of the first line. Every code unit has one character
/// and four vertices, whether it is visible or not, and one more character stands for the end of the text. Laying out
/// another text reuses the memory.
struct LaidOutText {
    static constexpr int kMaxMaterials = 8;
    struct Character {
        Vector2f cursorPos; // of a cursor before this character, at the top of the line
        float width = 0;
        float lineHeight = 0;
    };
    struct Line {
        int32_t startIndex;
        float height;
    };

    Vector<ColoredVertex, MemLabel::Font> vertices;
    Vector<Character, MemLabel::Font> characters;
    Vector<Line, MemLabel::Font> lines;
    std::array<Vector<uint16_t, MemLabel::Font>, kMaxMaterials> indices; // triangles of the visible quads, by material

    void Clear() {
        vertices.clear();
        characters.clear();
        lines.clear();
        for (auto& ofMaterial : indices) ofMaterial.clear();
    }
};
