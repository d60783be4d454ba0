#pragma once
#include "Runtime/Core/Memory.h"

class Material;
class Shader;
struct Vector4f;
struct VisibleNode;

// Render queues up to kLastOpaqueQueue are drawn before the sky, the others after it.
constexpr int kLastOpaqueQueue = 2500;
constexpr int kRenderQueueEnd = 5000;

/// One material slot of a visible renderer: plain values that the render loops sort without touching the renderer.
struct RenderObjectData {
    Material* material;
    Shader* shader; // the material's shader, or its replacement
    const VisibleNode* visibleNode;
    int16_t queue;
    int16_t subShaderIndex; // index in the replacement shader; -1 without one
    uint16_t subMeshIndex;
    uint16_t materialIndex;
    uint16_t lightmapIndex; // 255 for none
    uint16_t distanceSortingOrder;
    int32_t staticBatchIndex; // 0 unless statically batched
    float sortDistance;       // larger is nearer: minus the depth or the squared distance, less the sorting fudge
    float viewDepth;          // depth of the bounds' centre, positive in front of the camera
    uint32_t sortingKey;      // see MakeSortingKey
};

using RenderObjectList = Vector<RenderObjectData, MemLabel::DynamicArray>;

/// Scripts run between a camera's cull and the end of its render, and may take away what an object points to.
bool IsStillThere(const RenderObjectData& object);
Vector4f GetLightmapTilingOffset(const RenderObjectData& object);
