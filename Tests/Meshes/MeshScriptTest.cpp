#include "Runtime/Bindings/Meshes/BindMeshes.h"
#include "Runtime/Meshes/RegisterMeshes.h"
#include "ScriptApi/Graphics/Mesh.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;
using testing::ElementsAre;
using testing::HasSubstr;

TEST(MeshScript, ArraysCrossTheSeamAndRefusalsKeepTheSubMeshes) {
    ScriptWorld world({RegisterMeshes, BindMeshes});
    Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices({{0, 0, 0}, {0, 1, 0}, {1, 0, 0}});
    mesh->SetUv2({{1, 2}, {3, 4}, {5, 6}});
    mesh->SetSubMeshCount(2);
    mesh->SetTriangles({0, 1, 2}, 1);
    mesh->RecalculateNormals();
    EXPECT_EQ(mesh->normals()[2], Vector3(0, 0, -1));
    EXPECT_EQ(mesh->uv2()[1], Vector2(3, 4));
    EXPECT_TRUE(mesh->uv().empty());

    BoneWeight weight;
    weight.weight1 = 0.5f;
    weight.boneIndex2 = 7;
    mesh->SetBoneWeights({{}, weight, {}});
    EXPECT_TRUE(mesh->boneWeights()[1] == weight);

    mesh->SetTriangles({0, 1, -1});
    mesh->SetSubMeshCount(-1);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("out of bounds vertices"), HasSubstr("negative value")));
    EXPECT_THAT(mesh->GetTriangles(1), ElementsAre(0, 1, 2));
    mesh->SetTriangles({2, 1, 0});
    EXPECT_EQ(mesh->subMeshCount(), 1);
    EXPECT_THAT(mesh->triangles(), ElementsAre(2, 1, 0));
}
