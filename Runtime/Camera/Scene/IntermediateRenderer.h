#pragma once
#include "Runtime/Camera/Scene/BaseRenderer.h"
#include "Runtime/Meshes/IntermediateAssetUser.h"
#include "Runtime/Shaders/PropertyBlock.h"

class Camera;

/// A renderer without a game object, for one frame: terrain patches, trees, canvas batches. Make it with new, call
/// Initialize, then Submit; the list that takes it deletes it after the frame, or after its camera has rendered.
class IntermediateRenderer : public BaseRenderer, public IntermediateAssetUser {
public:
    struct Settings {
        Matrix4x4f matrix = {};
        AABB localBounds = {};
        PPtr<Material> material{0};
        int layer = 0;
        bool castShadows = true, receiveShadows = true;
    };

    ~IntermediateRenderer() override = default;
    void Initialize(const Settings& settings);
    void Submit(Camera* camera, int layer); // with null, every camera draws it

    /// Values in place of the material's. Fill the block, then call UpdateCustomPropertiesHash.
    PropertyBlock& GetOrCreateCustomProperties() {
        customProperties = &m_OwnedProperties;
        return m_OwnedProperties;
    }
    void SetLayer(int layer) { m_Layer = layer; } // 0 to 31; for a renderer that is kept from frame to frame
    uint32_t GetLayerMask() const { return 1u << m_Layer; }

    void UpdateTransformInfo() override {} // fixed by Initialize
    int GetLayer() const override { return m_Layer; }
    int GetMaterialCount() const override { return 1; }
    PPtr<Material> GetMaterial(int) const override { return m_Material; }

protected:
    IntermediateRenderer() : BaseRenderer(kRendererIntermediate) {}

    /// Its place among the users of the mesh or sprite that it draws.
    MemberList<IntermediateAssetUser>::Node m_AssetListNode{this};

private:
    PPtr<Material> m_Material{0};
    int m_Layer = 0;
    PropertyBlock m_OwnedProperties;
};
