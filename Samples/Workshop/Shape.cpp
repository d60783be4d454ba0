/*
 * Collects coloured polygons as triangles and turns them into a mesh with a palette texture of one
 * row. The solids are built by AddLoft, which joins two outlines through AddFace. Only AddFace
 * extends the vertices, texture coordinates and triangles, which keeps them in step. Colours get
 * their place in the palette at once, but its pixels are written in MakeMesh.
 */
#include "Samples/Workshop/Shape.h"
#include "Samples/Workshop/Props.h"
#include <algorithm>
#include <cassert>

constexpr int kPaletteSize = 64;

// Unsigned numbers wrap round on overflow, so negative and large inputs are fine. The low 16 bits
// are divided by their maximum, so both 0 and 1 can occur.
float Scatter(int a, int b) {
    uint32_t bits = uint32_t(a) * 374761393u + uint32_t(b) * 668265263u;
    bits = (bits ^ bits >> 13) * 1274126177u;
    return float((bits ^ bits >> 16) & 0xFFFF) / 0xFFFF;
}

// Starts at +z and turns towards +x, which is clockwise from above. A radius of 0 gives coinciding
// corners, with which a loft ends in a point.
Shape::Outline Shape::Circle(const Vector3& center, float radius, int corners) {
    Outline circle;
    for (int i = 0; i < corners; ++i)
        circle.push_back(center + Quaternion::Euler(0, 360 * float(i) / float(corners), 0) * Vector3(0, 0, radius));
    return circle;
}

Shape::Outline Shape::Rectangle(const Vector3& center, float width, float depth) {
    const Vector3 right(width / 2, 0, 0), ahead(0, 0, depth / 2);
    return {center - right + ahead, center + right + ahead, center + right - ahead, center - right - ahead};
}

Vector2 Shape::FindInPalette(const Color& color) {
    // A colour that isn't found yields the palette's size, which is the index it gets when
    // appended. Half a texel is added to hit the texel's middle: index 3 gives 3.5 / 64.
    const auto index = std::ranges::find(m_Palette, color) - m_Palette.begin();
    if (index == kPaletteSize) throw ArgumentException("The shape has too many colours. Make two shapes of it.");
    if (index == std::ssize(m_Palette)) m_Palette.push_back(color);
    return {(float(index) + 0.5f) / kPaletteSize, 0.5f};
}

void Shape::AddFace(const Color& color, const Outline& corners) {
    assert(corners.size() >= 3);
    const int32_t first = m_Vertices.Count();
    // A fan around the first corner: five corners give 0 1 2, 0 2 3 and 0 3 4. Faces share no
    // vertices, so that each keeps its own normal and colour.
    for (int32_t i = 2; i < std::ssize(corners); ++i) m_Triangles.AddRange({first, first + i - 1, first + i});
    m_Vertices.AddRange(corners);
    m_TexCoords.resize(m_Vertices.size(), FindInPalette(color));
}

void Shape::AddSheet(const Color& color, const Outline& corners) {
    AddFace(color, corners);
    AddFace(color, {corners.rbegin(), corners.rend()});
}

// Corners are paired by index. Each side is split into two triangles, as its four corners needn't
// lie in one plane. The lower outline is reversed to face down.
void Shape::AddLoft(const Color& color, const Outline& lower, const Outline& upper) {
    assert(lower.size() == upper.size());
    for (size_t i = 0; i < lower.size(); ++i) {
        const size_t next = (i + 1) % lower.size();
        AddFace(color, {lower[i], lower[next], upper[next]});
        AddFace(color, {lower[i], upper[next], upper[i]});
    }
    AddFace(color, {lower.rbegin(), lower.rend()});
    AddFace(color, upper);
}

void Shape::AddBox(const Color& color, const Vector3& foot, const Vector3& size) {
    AddLoft(color, Rectangle(foot, size.x, size.z), Rectangle(foot + Vector3(0, size.y, 0), size.x, size.z));
}

void Shape::AddGable(const Color& color, const Vector3& foot, const Vector3& size) {
    // The upper rectangle has no width, so its corners meet in pairs and form the ridge.
    AddLoft(color, Rectangle(foot, size.x, size.z), Rectangle(foot + Vector3(0, size.y, 0), 0, size.z));
}

void Shape::AddCone(const Color& color, const Vector3& foot, float radius, float topRadius, float height, int sides) {
    AddLoft(color, Circle(foot, radius, sides), Circle(foot + Vector3(0, height, 0), topRadius, sides));
}

void Shape::AddMound(const Color& color, const Vector3& foot, const Vector3& size) {
    constexpr int kCorners = 9;
    // Starting at the vertex count makes mounds in one shape differ, yet come out the same in
    // every run.
    int roll = m_Vertices.Count();
    const auto contour = [&](float radius, float height) {
        Outline outline = Circle({0, height, 0}, radius, kCorners);
        for (Vector3& corner : outline) {
            const float outward = Mathf::Lerp(0.8f, 1.2f, Scatter(++roll, 0));
            const float upward = Mathf::Lerp(0.85f, 1.15f, Scatter(roll, 1));
            corner = foot + Vector3::Scale(Vector3::Scale(corner, {outward, upward, outward}), size);
        }
        return outline;
    };
    // Kept for both lofts that meet there: a second call would roll other corners and tear a gap.
    const Outline shoulder = contour(0.36f, 0.55f), crown = contour(0.17f, 0.87f);
    AddLoft(color, contour(0.5f, 0), shoulder);
    AddLoft(color, shoulder, crown);
    AddLoft(color, crown, Circle(foot + Vector3(0, size.y, 0), 0, kCorners));
}

PackedObject Shape::ShowAt(const Ref<Transform>& place, const Ref<Material>& material) const {
    return AddMesh(place, MakeMesh(material), material);
}

// Changes the material: if two shapes share one, the later palette replaces the earlier.
Ref<Mesh> Shape::MakeMesh(const Ref<Material>& material) const {
    Ref<Texture2D> palette = New<Texture2D>(kPaletteSize, 1, TextureFormat::RGBA32, false);
    for (int i = 0; i < kPaletteSize; ++i)
        palette->SetPixel(i, 0, i < std::ssize(m_Palette) ? m_Palette[size_t(i)] : Color::black());
    // Without this, neighbouring colours would blend.
    palette->SetFilterMode(FilterMode::Point);
    palette->Apply();
    material->SetMainTexture(palette);

    Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices(m_Vertices);
    mesh->SetUv(m_TexCoords);
    mesh->SetTriangles(m_Triangles);
    mesh->RecalculateNormals();
    return mesh;
}
