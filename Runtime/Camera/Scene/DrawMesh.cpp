#include "Runtime/Camera/Scene/DrawMesh.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Meshes/Mesh.h"

void DrawMeshSubsetWithBuffer(VBO& buffer, const Mesh& mesh, const VertexChannelBindings& channels, int subMeshIndex) {
    if (const SubMesh* part = mesh.GetSubMeshClamped(subMeshIndex))
        buffer.DrawVBO(channels, part->firstByte, part->indexCount, part->topology, part->firstVertex,
                       part->vertexCount);
}

void DrawMeshSubset(const VertexChannelBindings& channels, Mesh& mesh, int subMeshIndex) {
    if (VBO* buffer = mesh.PrepareVertexBuffer(channels.GetSourceMask()))
        DrawMeshSubsetWithBuffer(*buffer, mesh, channels, subMeshIndex);
}

void DrawMeshWithMatrix(const VertexChannelBindings& channels, Mesh& mesh, const Matrix4x4f& matrix, int subMeshIndex,
                        int transformType) {
    GfxDevice& device = GetGfxDevice();
    const Matrix4x4f view = device.GetViewMatrix(), world = device.GetWorldMatrix();
    if (const Camera* camera = GetRenderManager().GetCurrentCamera())
        device.SetViewMatrix(camera->GetWorldToCameraMatrix());
    device.SetWorldMatrixAndType(matrix, transformType);
    if (subMeshIndex == kAllSubMeshes)
        for (int i = 0; i < mesh.GetSubMeshCount(); ++i) DrawMeshSubset(channels, mesh, i);
    else
        DrawMeshSubset(channels, mesh, subMeshIndex);
    device.SetViewMatrix(view);
    device.SetWorldMatrix(world);
}

void DrawMeshWithUniformScale(const VertexChannelBindings& channels, Mesh& mesh, const Matrix4x4f& matrix,
                              int subMeshIndex) {
    DrawMeshWithMatrix(channels, mesh, matrix, subMeshIndex, kUniformScaleTransform);
}

void DrawMeshAt(const VertexChannelBindings& channels, Mesh& mesh, const Vector3f& position,
                const Quaternionf& rotation, int subMeshIndex) {
    Matrix4x4f matrix;
    matrix.SetTR(position, rotation);
    DrawMeshWithMatrix(channels, mesh, matrix, subMeshIndex, kNoScaleTransform);
}
