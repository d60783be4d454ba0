#pragma once
#include "Samples/Workshop/Materials.h"
#include "ScriptApi/Graphics/Mesh.h"

/// A flat-shaded mesh that is put together from coloured pieces. Its colours go into a palette texture, so that the
/// whole takes one draw call:
///     Shape hut;
///     hut.AddBox(Rgb(0xF2E6CE), {0, 0, 0}, {3, 2, 4});
///     hut.AddGable(Rgb(0xB5523B), {0, 2, 0}, {3, 1.5f, 4});
///     hut.ShowAt(Place(scene, "Hut"));
/// A piece stands on its `foot`, the middle of its underside.
class Shape {
public:
    using Outline = std::vector<Vector3>; // convex, and clockwise as seen from outside or from above

    static Outline Circle(const Vector3& center, float radius, int corners);
    static Outline Rectangle(const Vector3& center, float width, float depth);

    void AddFace(const Color& color, const Outline& corners);
    void AddSheet(const Color& color, const Outline& corners);                    // seen from both sides
    void AddLoft(const Color& color, const Outline& lower, const Outline& upper); // the solid between the two
    void AddBox(const Color& color, const Vector3& foot, const Vector3& size);
    void AddGable(const Color& color, const Vector3& foot, const Vector3& size); // the ridge runs along z
    void AddCone(const Color& color, const Vector3& foot, float radius, float topRadius, float height, int sides = 12);
    void AddMound(const Color& color, const Vector3& foot, const Vector3& size); // rugged: a rock or a hill

    /// Returns the renderer. The palette becomes the material's main texture.
    PackedObject ShowAt(const Ref<Transform>& place, const Ref<Material>& material = MakePaint(Color::white())) const;
    Ref<Mesh> MakeMesh(const Ref<Material>& material) const; // the mesh alone, for another kind of renderer

private:
    Vector2 FindInPalette(const Color& color);

    std::vector<Color> m_Palette;
    Array<Vector3> m_Vertices;
    Array<Vector2> m_TexCoords;
    Array<int32_t> m_Triangles;
};

/// A hash of two numbers, from 0 to 1: looks random, but is the same in every run.
float Scatter(int a, int b);
