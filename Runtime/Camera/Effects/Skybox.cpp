#include "Runtime/Camera/Effects/Skybox.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/GfxDevice/Geometry/DynamicVBO.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void Skybox::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_CustomSkybox, "m_CustomSkybox");
}
IMPLEMENT_TRANSFER(Skybox)

Material* Skybox::GetMaterial() const { return m_CustomSkybox; }
void Skybox::SetMaterial(Material* material) { m_CustomSkybox = material; }

namespace {
constexpr int kFaceCount = 6, kCornerCount = 4;
constexpr Vector3f kFaceCorners[kFaceCount][kCornerCount] = {
    {{-1, 1, 1}, {1, 1, 1}, {1, -1, 1}, {-1, -1, 1}},     // +z
    {{1, 1, -1}, {-1, 1, -1}, {-1, -1, -1}, {1, -1, -1}}, // -z
    {{1, 1, 1}, {1, 1, -1}, {1, -1, -1}, {1, -1, 1}},     // +x
    {{-1, 1, -1}, {-1, 1, 1}, {-1, -1, 1}, {-1, -1, -1}}, // -x
    {{-1, 1, -1}, {1, 1, -1}, {1, 1, 1}, {-1, 1, 1}},     // +y
    {{-1, -1, 1}, {1, -1, 1}, {1, -1, -1}, {-1, -1, -1}}, // -y
};
constexpr Vector2f kCornerUVs[kCornerCount] = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};

Matrix4x4f GetProjectionToInfinity(const Camera& camera) {
    constexpr float kNearScale = 0.01f;
    constexpr float kFarthestDepth = 0.999999f; // just inside the clip volume
    const float near = camera.GetNear() * kNearScale;
    Matrix4x4f projection = camera.IsOrthographic() ? Matrix4x4f() : camera.GetProjectionMatrixForNear(near);
    projection.Get(2, 2) = -kFarthestDepth;
    projection.Get(2, 3) = -(1 + kFarthestDepth) * near;
    projection.Get(3, 2) = -1;
    return projection;
}

void DrawFace(GfxDevice& device, Material& material, int face) {
    struct Vertex {
        Vector3f position;
        Vector2f uv;
    };
    constexpr uint32_t kChannels = 1 << kShaderChannelVertex | 1 << kShaderChannelTexCoord0;
    DynamicVBO& buffer = device.GetDynamicVBO();
    void* memory;
    uint16_t* noIndices;
    if (!buffer.GetChunk(kChannels, kCornerCount, 0, DynamicVBO::kChunkQuads, memory, noIndices)) return;
    for (int i = 0; i < kCornerCount; ++i) static_cast<Vertex*>(memory)[i] = {kFaceCorners[face][i], kCornerUVs[i]};
    buffer.ReleaseChunk(kCornerCount, 0);
    if (const VertexChannelBindings* channels = material.SetPass(face)) buffer.DrawChunk(*channels);
}

void DrawCube(GfxDevice& device) {
    device.ImmediateBegin(kPrimitiveQuads);
    for (const auto& face : kFaceCorners)
        for (const Vector3f& corner : face) {
            device.ImmediateTexCoordAll(corner.x, corner.y, corner.z);
            device.ImmediateVertex(corner.x, corner.y, corner.z);
        }
    device.ImmediateEnd();
}
} // namespace

void DrawSkybox(Material* material, const Camera& camera) {
    if (!material) return;
    constexpr float kSizeOverFar = 10;
    GfxDevice& device = GetGfxDevice();
    const DeviceMVPMatricesState matrices;
    const float size = camera.GetFar() * kSizeOverFar;
    Matrix4x4f world;
    world.SetTRS(camera.GetPosition(), {}, {size, size, size});
    device.SetWorldMatrixAndType(world, kNoScaleTransform); // the last object may have left its faces mirrored
    device.SetProjectionMatrix(GetProjectionToInfinity(camera));

    const int passCount = material->GetPassCount();
    for (int pass = 0; pass < passCount; ++pass) {
        if (passCount == kFaceCount)
            DrawFace(device, *material, pass);
        else if (material->SetPass(pass))
            DrawCube(device);
    }
}
