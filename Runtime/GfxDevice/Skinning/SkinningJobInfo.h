#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Threads/JobScheduler.h"

class GPUSkinningInfo;
struct BlendShapeData;

/// One mesh to skin in one pass. The skinned-mesh renderer fills it; the device copies it, and runs it as a job.
struct SkinningJobInfo {
    JobFunction deform = nullptr; // gets the device's copy
    int bonesPerVertex = 0;       // 1, 2 or 4
    const void* influences = nullptr;
    int boneCount = 0; // 0: blend shapes only
    const void* sourceVertices = nullptr;
    void* destinationVertices = nullptr;
    int sourceStride = 0, destinationStride = 0;
    int normalOffset = 0, tangentOffset = 0;
    bool skinNormals = false, skinTangents = false;
    int vertexCount = 0;
    void* buffer = nullptr;             // holds the next two
    Matrix4x4f* skinMatrices = nullptr; // boneCount of them
    float* blendShapeWeights = nullptr;
    int blendShapeCount = 0;
    const BlendShapeData* blendShapes = nullptr;
    bool useGPU = false;
    GPUSkinningInfo* gpuSkinningInfo = nullptr;

    void AllocateBuffer(); // for boneCount and blendShapeCount
    void ReleaseBuffer();
};
