/*
 * Measures the built-in primitive meshes from their geometry: size, volume, winding and tangent
 * directions. `ForEachFace` hands a visitor the three indices of a triangle and its face vector,
 * from which `GetVolume` and the test derive the rest.
 */
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Tests/Support/PackedGame.h"
#include <gtest/gtest.h>

namespace {
const Mesh& GetDefaultMesh(const char* name) { return *GetBuiltinResourceTable().GetResource<Mesh>(name); }

template <class Visit> void ForEachFace(const Mesh& mesh, Visit visit) {
    const auto indices = mesh.GetIndexBuffer();
    const auto p = mesh.GetPositions();
    for (size_t i = 0; i < indices.size(); i += 3) {
        const uint16_t* v = &indices[i];
        // The cross product is twice the triangle's area long and points along the normal given by
        // its winding.
        visit(v, Cross(p[v[1]] - p[v[0]], p[v[2]] - p[v[0]]));
    }
}

float GetVolume(const Mesh& mesh) { // negative when it is inside out
    float volume = 0;
    // Adds the signed volumes of the tetrahedra between the faces and the origin. For the unit
    // cube a side gives 2 * 0.5 / 6, and six sides make 1.
    ForEachFace(mesh, [&](const uint16_t* v, Vector3f face) { volume += Dot(face, mesh.GetPositions()[v[0]]) / 6; });
    return volume;
}
} // namespace

TEST(DefaultMeshes, HaveTheirSizesAndFaceOutwards) {
    PackedGame game({{"Empty", [](auto&) {}}});
    const struct {
        const char* name;
        Vector3f extent;
        float volume;
    } primitives[] = {{"Cube.fbx", {0.5f, 0.5f, 0.5f}, 1},
                      {"Quad.fbx", {0.5f, 0.5f, 0}, 0},
                      {"New-Plane.fbx", {5, 0, 5}, 0},
                      {"New-Sphere.fbx", {0.5f, 0.5f, 0.5f}, 0.5236f},
                      {"Cylinder.fbx", {0.5f, 1, 0.5f}, 1.5708f},
                      {"Capsule.fbx", {0.5f, 1, 0.5f}, 1.309f}};
    for (const auto& [name, extent, volume] : primitives) {
        SCOPED_TRACE(name);
        const Mesh& mesh = GetDefaultMesh(name);
        EXPECT_LT(Magnitude(mesh.GetBounds().extent - extent) + Magnitude(mesh.GetBounds().center), 1e-5f);
        // Flat facets only approximate the curves, hence 3 percent; the flat meshes get no
        // tolerance at all.
        EXPECT_NEAR(GetVolume(mesh), volume, volume * 0.03f);

        const auto positions = mesh.GetPositions();
        const auto normals = mesh.GetVertexData().GetChannelIterator<Vector3f>(kShaderChannelNormal);
        const auto tangents = mesh.GetVertexData().GetChannelIterator<Vector4f>(kShaderChannelTangent);
        const auto uv = mesh.GetVertexData().GetChannelIterator<Vector2f>(kShaderChannelTexCoord0);
        ForEachFace(mesh, [&](const uint16_t* v, Vector3f face) {
            ASSERT_GT(Dot(Normalize(face), normals[v[0]]), 0.95f);
            const Vector4f& t = tangents[v[0]];
            const Vector3f tangent = {t.x, t.y, t.z}, bitangent = Cross(normals[v[0]], tangent) * t.w;
            const Vector2f step = uv[v[1]] - uv[v[0]];
            // The step in uv, carried through tangent and bitangent, must lead the way the edge
            // goes. `t.w` holds the handedness.
            ASSERT_GT(Dot(tangent * step.x + bitangent * step.y, positions[v[1]] - positions[v[0]]), 0);
        });
    }

    EXPECT_FLOAT_EQ(GetVolume(GetDefaultMesh("pyramid.fbx")), 4 / 3.f);
    for (const char* name : {"icosahedron.fbx", "icosphere.fbx"}) {
        const Mesh& mesh = GetDefaultMesh(name);
        EXPECT_LT(GetVolume(mesh), 5.1f); // the unit sphere has 4.19
        ForEachFace(mesh, [&](const uint16_t* v, Vector3f face) {
            // The dot product is the distance of the face's plane from the origin, so no face cuts
            // noticeably into the unit sphere.
            EXPECT_GT(Dot(Normalize(face), mesh.GetPositions()[v[0]]), 0.99999f) << name;
        });
    }
}
