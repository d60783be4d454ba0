/*
 * Builds a flag of cloth that bends along a chain of five bones. The mesh holds both sides,
 * weights that tie its vertices to the bones, and a blend shape that makes it droop. The renderer
 * gets the bones in the order of the bind poses, and the Flag script gets the renderer. Bone count
 * and length must stay the same for weights, poses and chain.
 */
#include "Samples/Scripts/Harbour/Flag.h"
#include "Samples/Levels/Harbour/Pieces.h"
#include "Samples/Workshop/EngineSide/BlendShape.h"
#include "Samples/Workshop/Materials.h"
#include "ScriptApi/Graphics/Mesh.h"

constexpr int kBoneCount = 5, kColumns = 16;
constexpr float kLength = 2.1f, kHeight = 1.3f, kBoneLength = kLength / kBoneCount;

/// A vertex follows the bone that it lies on and, toward that bone's end, the next.
static BoneWeight Weigh(float x) {
    // At x = 0.63 the quotient is 1.5, so bones 1 and 2 share the vertex equally. At the far end,
    // 2.1, the bone is held at 4 and toNext becomes 1; both indices are then 4, and the weights
    // still add up to 1.
    const int bone = Mathf::Min(Mathf::FloorToInt(x / kBoneLength), kBoneCount - 1);
    const float toNext = x / kBoneLength - float(bone);
    return {.weight0 = 1 - toNext,
            .weight1 = toNext,
            .boneIndex0 = bone,
            .boneIndex1 = Mathf::Min(bone + 1, kBoneCount - 1)};
}

static Ref<Mesh> MakeCloth() {
    Array<Vector3> vertices, droop;
    Array<Vector2> texCoords;
    Array<BoneWeight> weights;
    Array<int32_t> triangles;
    for (const float side : {-1.f, 1.f}) // the back is the front upside down
        for (int column = 0; column <= kColumns; ++column) {
            const int32_t i = vertices.Count();
            // A column adds two vertices, so i + 2 and i + 3 belong to the next one. The last
            // column has no next, and skipping it also keeps the front from being joined to the
            // back.
            if (column < kColumns) triangles.AddRange({i, i + 1, i + 2, i + 2, i + 1, i + 3});
            const float along = float(column) / kColumns;
            for (const float edge : {-side / 2, side / 2}) {
                vertices.Add({along * kLength, edge * kHeight, 0});
                texCoords.Add({along, edge + 0.5f});
                weights.Add(Weigh(along * kLength));
                // The square keeps the cloth still at the pole and lets the free end sink by the
                // full 0.5.
                droop.Add(Vector3(-0.2f, -0.5f, 0) * (along * along));
            }
        }
    // A bind pose undoes its bone's resting place: bone 2 rests at x = 0.84, so its pose moves by
    // -0.84.
    Array<Matrix4x4> bindPoses;
    for (int bone = 0; bone < kBoneCount; ++bone)
        bindPoses.Add(Matrix4x4::TRS({-kBoneLength * float(bone), 0, 0}, Quaternion::identity(), Vector3::one()));

    Ref<Mesh> cloth = New<Mesh>();
    cloth->SetVertices(vertices);
    cloth->SetUv(texCoords);
    cloth->SetTriangles(triangles);
    // Needs vertices and triangles first. The sides have vertices of their own, so their opposite
    // normals do not cancel out.
    cloth->RecalculateNormals();
    cloth->SetBoneWeights(weights);
    cloth->SetBindposes(bindPoses);
    AddBlendShape(cloth, "Droop", droop);
    return cloth;
}

static Color PaintFlag(float x, float y) {
    // Measured in the cloth's units rather than the texture's, so the disc is round on a flag of
    // 2.1 by 1.3.
    const float fromMiddle = Vector2((x - 0.45f) * kLength, (y - 0.5f) * kHeight).magnitude();
    if (fromMiddle < 0.3f) return Palette::kOchre;
    return Mathf::Abs(y - 0.5f) < 0.36f ? Palette::kBlue : Palette::kChalk;
}

void MakeFlag(const Ref<Transform>& place) {
    // Each bone is the child of the one before, so turning one carries along the rest of the
    // cloth.
    std::vector<Ref<Transform>> bones = {Place(place, "Bone")};
    while (bones.size() < kBoneCount) bones.push_back(Place(bones.back(), "Bone", {kBoneLength, 0, 0}));

    const Ref<Material> bunting = MakePaint(Color::white(), PaintTexture(64, PaintFlag));
    AddScript<Flag>(place)->cloth = As<SkinnedMeshRenderer>(AddComponent(
        place, "SkinnedMeshRenderer", {{"m_Mesh", MakeCloth()}, {"m_Bones", bones}, {"m_Materials", {bunting}}}));
}
