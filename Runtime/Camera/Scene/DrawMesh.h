#pragma once
#include "Runtime/Math/Matrix4x4.h"

class Mesh;
class VBO;
class VertexChannelBindings;

// One sub-mesh, drawn with the pass that is set up. An index that the mesh lacks means its last sub-mesh.

void DrawMeshSubsetWithBuffer(VBO& buffer, const Mesh& mesh, const VertexChannelBindings& channels, int subMeshIndex);
void DrawMeshSubset(const VertexChannelBindings& channels, Mesh& mesh, int subMeshIndex);

// These place the mesh in the current camera's view, and leave the device's matrices as they were.
constexpr int kAllSubMeshes = -1;
void DrawMeshWithMatrix(const VertexChannelBindings& channels, Mesh& mesh, const Matrix4x4f& matrix, int subMeshIndex,
                        int transformType);
void DrawMeshWithUniformScale(const VertexChannelBindings& channels, Mesh& mesh, const Matrix4x4f& matrix,
                              int subMeshIndex);
void DrawMeshAt(const VertexChannelBindings& channels, Mesh& mesh, const Vector3f& position,
                const Quaternionf& rotation, int subMeshIndex);
