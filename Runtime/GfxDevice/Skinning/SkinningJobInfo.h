#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Threads/JobScheduler.h"

class GPUSkinningInfo;
struct BlendShapeData;

/// The inputs of one mesh's skinning job. The skinned-mesh renderer fills it, and the device copies it and runs the
/// job. Everything that it points to must stay unchanged until the job has ended. The device then frees the buffer.
struct SkinningJobInfo {
    JobFunction deform = nullptr; // called with a pointer to the device's copy
    int bonesPerVertex = 0;       // 1, 2 or 4
    const void* influences = nullptr;
    int boneCount = 0; // 0 applies only blend shapes
    const void* sourceVertices = nullptr;
    void* destinationVertices = nullptr;
    int sourceStride = 0, destinationStride = 0;
    int normalOffset = 0, tangentOffset = 0;
    bool skinNormals = false, skinTangents = false;
    int vertexCount = 0;
    void* buffer = nullptr;             // holds skinMatrices and blendShapeWeights
    Matrix4x4f* skinMatrices = nullptr; // boneCount matrices
    float* blendShapeWeights = nullptr;
    int blendShapeCount = 0;
    const BlendShapeData* blendShapes = nullptr;
    bool useGPU = false;
    GPUSkinningInfo* gpuSkinningInfo = nullptr;

    void AllocateBuffer(); // sized by boneCount and blendShapeCount
    void ReleaseBuffer();
};
