// Whatever the bytes are, the mesh that is read can be uploaded, walked, skinned and written again.
#include "Runtime/GfxDevice/Skinning/SkinningJobInfo.h"
#include "Runtime/MeshRenderers/DeformSkinnedMesh.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Meshes/RegisterMeshes.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/TestGfxDevice.h"
#include "Tests/Support/TestMeshes.h"

// Reads a mesh from the input, prepares it for upload, checks its triangles, recalculates its
// bounds and normals, deforms it and writes it back. The device and the model made here are
// static, and both the fuzz entry and the seed maker call this before they touch a mesh.
static void StartEngine() {
    static TestGfxDevice s_Device;
    static ObjectModel s_Model({RegisterObjects, RegisterMeshes});
    s_Device.isRecording = false;
}

// Fills a skinning job by hand, with the bind poses serving as bone matrices. The job holds bare
// pointers into the local vectors, so these must stay alive and unresized until DeformSkinnedMesh
// returns.
static void Deform(Mesh& mesh) {
    const VertexLayout& layout = mesh.GetVertexData().GetLayout();
    std::vector<Matrix4x4f> bones(mesh.GetBindposes().begin(), mesh.GetBindposes().end());
    std::vector<float> weights(size_t(mesh.GetBlendShapeCount()), 70);
    // Multiplied as size_t, so that a large stride times a large count isn't cut to a narrower
    // type.
    std::vector<uint8_t> destination(size_t(layout.streams[0].stride) * layout.vertexCount);
    SkinningJobInfo job;
    job.vertexCount = int(layout.vertexCount);
    job.sourceVertices = mesh.GetVertexData().GetData();
    job.destinationVertices = destination.data();
    job.sourceStride = job.destinationStride = layout.streams[0].stride;
    job.blendShapes = &mesh.GetBlendShapeData();
    job.blendShapeWeights = weights.data();
    job.blendShapeCount = int(weights.size());
    // The bone indices come from the input and may exceed the bind poses. With 3 bones a highest
    // index of 2 passes, while 3 leaves the skin out; a negative one turns into a huge size_t and
    // is left out too.
    if (mesh.HasSkin() && size_t(mesh.GetMaxBoneIndex()) < bones.size()) {
        job.boneCount = int(bones.size());
        job.skinMatrices = bones.data();
        job.bonesPerVertex = 2;
        job.influences = mesh.GetBoneWeights(2);
    }
    DeformSkinnedMesh(&job);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    StartEngine();
    Mesh& mesh = *CreateObjectAsleep<Mesh>();
    ReadObjectFromVector(mesh, {data, size});
    mesh.AwakeAfterLoad(kAwakeFromFile);
    mesh.PrepareVertexBuffer(kAllChannels);

    Mesh::Triangles triangles;
    mesh.GetTriangles(triangles);
    for (uint32_t index : triangles)
        if (index >= mesh.GetVertexCount()) abort();
    mesh.RecalculateBounds();
    mesh.RecalculateNormals();
    mesh.GetCachedBonesBounds();
    // Deform reads the first stream and the vertex memory, so a mesh without vertex data skips it.
    if (mesh.HasVertexData()) Deform(mesh);
    SerializedBytes bytes;
    WriteObjectToVector(mesh, bytes);

    DeleteSingleObject(&mesh);
    FreeDestroyedObjects();
    return 0;
}

// Writes one mesh at three stages of growth, each at two compression levels, which makes six
// seeds.
std::vector<FuzzSeed> MakeFuzzSeeds() {
    StartEngine();
    std::vector<FuzzSeed> seeds;
    Mesh& mesh = MakeGridMesh(3, 2);
    auto addSeeds = [&] {
        for (MeshCompression level : {MeshCompression::Off, MeshCompression::Medium}) {
            mesh.SetMeshCompression(level);
            SerializedBytes bytes;
            WriteObjectToVector(mesh, bytes);
            seeds.push_back(ToSeed(bytes));
        }
    };
    addSeeds();
    AddTangentsColorsAndUv1(mesh);
    AddSkin(mesh, 3);
    AddBlendShapes(mesh);
    mesh.SetSubMeshCount(2);
    // A strip of 5 indices holds 3 triangles: 0 3 1, then 3 1 4 with its winding turned, then 1 4
    // 2. The second submesh must exist first, hence the count set above.
    mesh.SetTriangles(std::vector<uint32_t>{0, 3, 1, 4, 2}, 1, kPrimitiveTriangleStrip);
    addSeeds();
    mesh.SetStreamCompression(StreamCompression::Byte);
    addSeeds();
    return seeds;
}
