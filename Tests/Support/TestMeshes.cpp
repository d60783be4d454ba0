/*
 * Builds a flat grid mesh and adds further channels to a mesh that already has its vertices.
 * MakeGridMesh comes first: the other functions read the vertex count or positions, or name
 * vertices 0 and 1. Colours, uv1 and skin follow from a vertex's index or x, so a test can work
 * out the expected values by hand.
 */
#include "Tests/Support/TestMeshes.h"
#include "Runtime/Meshes/Mesh.h"

Mesh& MakeGridMesh(int columns, int rows) {
    std::vector<Vector3f> positions;
    std::vector<Vector2f> uv;
    std::vector<uint32_t> triangles;
    for (int y = 0; y < rows; ++y)
        for (int x = 0; x < columns; ++x) {
            // The vertex at high is appended one row later. In a 2 x 2 grid, vertex 0 gives the
            // triangles 0 2 3 and 0 3 1.
            const uint32_t low = uint32_t(positions.size()), high = low + uint32_t(columns);
            positions.push_back({float(x), float(y), 0});
            // Needs at least two columns and two rows, or this divides by zero.
            uv.push_back({float(x) / float(columns - 1), float(y) / float(rows - 1)});
            if (x + 1 < columns && y + 1 < rows)
                triangles.insert(triangles.end(), {low, high, high + 1, low, high + 1, low + 1});
        }
    Mesh& mesh = *CreateObject<Mesh>();
    mesh.SetName("Grid");
    mesh.SetVertices(positions);
    mesh.SetUv(0, uv);
    mesh.SetTriangles(triangles);
    mesh.RecalculateNormals();
    return mesh;
}

void AddTangentsColorsAndUv1(Mesh& mesh) {
    std::vector<ColorRGBA32> colors;
    std::vector<Vector2f> uv;
    for (uint32_t i = 0; i < mesh.GetVertexCount(); ++i) {
        colors.push_back({uint8_t(i), 20, 30, 255});
        uv.push_back({float(i % 4), 0.5f});
    }
    mesh.SetTangents(std::vector(mesh.GetVertexCount(), Vector4f{0.6f, 0, 0.8f, -1}));
    mesh.SetColors32(colors);
    mesh.SetUv(1, uv);
}

void AddSkin(Mesh& mesh, int boneCount) {
    auto bindPoses = std::vector<Matrix4x4f>(size_t(boneCount));
    // Undoes the bone's place at x = i: for bone 2, a vertex at x = 2 lands at 0.
    for (int i = 0; i < boneCount; ++i) bindPoses[size_t(i)].SetTranslate({float(-i), 0, 0});
    std::vector<BoneInfluence> skin;
    for (uint32_t i = 0; i < mesh.GetVertexCount(); ++i) {
        // With 3 bones, x = 2 gives bones 2 and 0.
        const int bone = int(mesh.GetPositions()[i].x) % boneCount;
        skin.push_back({{0.75f, 0.25f}, {bone, (bone + 1) % boneCount}});
    }
    mesh.SetBindposes(bindPoses);
    mesh.SetBoneWeights(skin);
}

void AddBlendShapes(Mesh& mesh) {
    BlendShapeData shapes;
    auto add = [&](const char* name, float weight, uint32_t vertex, const Vector3f& offset) {
        const BlendShapeVertex delta = {offset, {}, {}, vertex};
        shapes.AddFrame(name, weight, {&delta, 1});
    };
    add("Lift", 50, 0, {0, 1, 0});
    // Four times the offset at twice the weight, so "Lift" at 50 differs from half of the full
    // shape: 1, not 2.
    add("Lift", 100, 0, {0, 4, 0});
    add("Push", 100, 1, {0, 0, 2});
    mesh.SetBlendShapeData(std::move(shapes));
}
