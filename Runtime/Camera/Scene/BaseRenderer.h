#pragma once
#include "Runtime/Camera/Scene/TransformInfo.h"
#include "Runtime/Objects/PPtr.h"

class Material;
class PropertyBlock;
class Shader;
class VertexChannelBindings;

enum RendererType : uint8_t {
    kRendererNone = 0,
    kRendererMesh = 1,
    kRendererSkinnedMesh = 2,
    kRendererCloth = 3,
    kRendererSprite = 4,
    kRendererParticleSystem = 8,
    kRendererIntermediate = 9, // the only one that is no Renderer component
};

/// Sorting layer and order in one word, as the render loops carry them.
constexpr uint32_t MakeSortingKey(int16_t layerValue, int16_t order) {
    return uint32_t(uint16_t(order)) << 16 | uint16_t(layerValue);
}
constexpr int16_t GetSortingKeyLayer(uint32_t key) { return int16_t(key); }
constexpr int16_t GetSortingKeyOrder(uint32_t key) { return int16_t(key >> 16); }

/// Anything that a camera can draw: what culling and the render loops know of it, without its concrete class.
/// Renderer components and the intermediate renderers of one frame derive from it. Main thread only.
class BaseRenderer : public TransformInfo {
public:
    static constexpr uint8_t kNoLightmap = 255;
    static constexpr uint8_t kNotBakedLightmap = 254; // counts as an index, but names no lightmap

    /// Draws one sub-mesh with the pass and the world matrix that are set.
    virtual void Render(int subsetIndex, const VertexChannelBindings& channels) = 0;
    /// Brings the TransformInfo up to date, by what transformDirty and boundsDirty say. The caller clears both.
    virtual void UpdateTransformInfo() = 0;
    virtual void RendererBecameVisible() { isVisibleInScene = true; }
    virtual void RendererBecameInvisible() { isVisibleInScene = false; }

    virtual int GetLayer() const = 0;                   // 0 to 31
    virtual float GetSortingFudge() const { return 0; } // larger values sort as farther away
    virtual int GetMaterialCount() const = 0;
    virtual PPtr<Material> GetMaterial(int index) const = 0;
    virtual int GetSubsetIndex(int index) const { return index; } // the sub-mesh that a material slot draws
    virtual int GetStaticBatchIndex() const { return 0; }         // the combined mesh's instance ID, or 0
    virtual uint32_t GetSortingMeshID() const { return 0; }
    virtual uint16_t GetDistanceSortingOrder() const { return 0; }

    const TransformInfo& GetTransformInfo() { // updates it first if it is dirty
        if (transformDirty | boundsDirty) {
            UpdateTransformInfo();
            transformDirty = boundsDirty = false;
        }
        return *this;
    }
    const AABB& GetWorldAABB() { return GetTransformInfo().worldAABB; }

    int GetLightmapIndex() const { return lightmapIndex == kNoLightmap ? -1 : lightmapIndex; }
    void SetLightmapIndex(int index); // -1 for none
    /// For a level that is added to another, whose lightmaps come first. Beyond the last possible lightmap, a renderer
    /// is drawn without any. Does nothing to one that has none.
    void ShiftLightmapIndex(int offset);
    bool IsLightmapped() const { return lightmapIndex < kNotBakedLightmap; }
    bool HasLightmapIndex() const { return lightmapIndex != kNoLightmap; }

    void UpdateCustomPropertiesHash();         // call it after every write to customProperties
    void SendCustomPropertiesToDevice() const; // for the next draw call

    const RendererType rendererType;
    uint8_t lightmapIndex = kNoLightmap;
    bool castShadows = true, receiveShadows = true;
    bool isVisibleInScene = false;
    bool transformDirty = true, boundsDirty = true;
    bool forwardInDeferred = false; // a material of it has no deferred passes; set by each deferred camera's cull
    /// It has left the scene, perhaps in a script's callback after it was culled. Lists that still have it skip it.
    bool isRemoved = false;
    uint32_t sortingKey = 0;
    uint32_t customPropertiesHash = 0;         // covers names and values; 0 without a block
    PropertyBlock* customProperties = nullptr; // values in place of the material's; the subclass owns the block
    Vector4f lightmapTilingOffset = {1, 1, 0, 0};

protected:
    explicit BaseRenderer(RendererType type) : rendererType(type) {}
    virtual ~BaseRenderer() = default;
};
