#pragma once
#include "Runtime/Terrain/Ground/SplatDatabase.h"
#include "Runtime/Terrain/TerrainShaders.h"
#include <span>

class Material;
class Shader;

/// The materials of one terrain's ground. Near patches are drawn once for every four splats, far ones once with the
/// base map. Both getters bring them up to date with the asset and with the template.
///
/// A template, which may be null, gives its shader to the first pass, that shader's dependencies "AddPassShader" and
/// "BaseMapShader" to the others, and its properties and keywords to all.
class SplatMaterialSet {
public:
    std::span<const OwnedObject<Material>> GetPassMaterials(TerrainData& data, Material* materialTemplate);
    const OwnedObject<Material>& GetBaseMapMaterial(TerrainData& data, Material* materialTemplate);
    void Release();

private:
    void ResolveShaders(Material* materialTemplate);
    Shader* FindAddPassShader();
    Material& GetOrCreatePassMaterial(int pass);

    bool m_AreShadersResolved = false;
    InstanceID m_Template = 0;
    PPtr<Shader> m_BaseMapShader{0}, m_FirstPassShader{0};
    TerrainShaderFinder m_ShaderFinder; // for all passes, so that missing shaders are reported once
    OwnedObject<Material> m_PassMaterials[SplatDatabase::kMaxSplats / SplatDatabase::kSplatsPerAlphamap];
    OwnedObject<Material> m_BaseMapMaterial;
};
