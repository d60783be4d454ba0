// The stored fields of a terrain's asset and all its parts.
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Physics/PhysicMaterial.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void SplatPrototype::Transfer(Kind& transfer) {
    transfer.Transfer(texture, "texture");
    transfer.Transfer(normalMap, "normalMap");
    transfer.Transfer(tileSize, "tileSize");
    transfer.Transfer(tileOffset, "tileOffset");
}

template <class Kind> void SplatDatabase::Transfer(Kind& transfer) {
    transfer.Transfer(splats, "m_Splats");
    transfer.Transfer(alphaTextures, "m_AlphaTextures");
    transfer.Transfer(alphamapResolution, "m_AlphamapResolution");
    transfer.Transfer(baseMapResolution, "m_BaseMapResolution");
}

template <class Kind> void DetailPatch::Transfer(Kind& transfer) {
    transfer.Transfer(bounds, "bounds");
    transfer.Transfer(layerIndices, "layerIndices");
    transfer.Transfer(numberOfObjects, "numberOfObjects");
}

template <class Kind> void DetailPrototype::Transfer(Kind& transfer) {
    transfer.SetVersion(2);
    transfer.Transfer(prototype, "prototype");
    transfer.Transfer(prototypeTexture, "prototypeTexture");
    transfer.Transfer(minWidth, "minWidth");
    transfer.Transfer(maxWidth, "maxWidth");
    transfer.Transfer(minHeight, "minHeight");
    transfer.Transfer(maxHeight, "maxHeight");
    transfer.Transfer(noiseSpread, "noiseSpread");
    transfer.Transfer(bendFactor, "bendFactor");
    transfer.Transfer(healthyColor, "healthyColor");
    transfer.Transfer(dryColor, "dryColor");
    transfer.Transfer(lightmapFactor, "lightmapFactor");
    transfer.Transfer(renderMode, "renderMode");
    transfer.Transfer(usePrototypeMesh, "usePrototypeMesh");
}

template <class Kind> void TreeInstance::Transfer(Kind& transfer) {
    transfer.Transfer(position, "position");
    transfer.Transfer(widthScale, "widthScale");
    transfer.Transfer(heightScale, "heightScale");
    transfer.Transfer(color, "color");
    transfer.Transfer(lightmapColor, "lightmapColor");
    transfer.Transfer(index, "index");
}

template <class Kind> void TreePrototype::Transfer(Kind& transfer) {
    transfer.Transfer(prefab, "prefab");
    transfer.Transfer(bendFactor, "bendFactor");
}

template <class Kind> void DetailDatabase::Transfer(Kind& transfer) {
    transfer.Transfer(patches, "m_Patches");
    transfer.Transfer(prototypes, "m_DetailPrototypes");
    transfer.Transfer(patchCount, "m_PatchCount");
    transfer.Transfer(patchSamples, "m_PatchSamples");
    transfer.Transfer(randomRotations, "m_RandomRotations");
    transfer.Transfer(wavingGrassTint, "WavingGrassTint");
    transfer.Transfer(wavingGrassStrength, "m_WavingGrassStrength");
    transfer.Transfer(wavingGrassAmount, "m_WavingGrassAmount");
    transfer.Transfer(wavingGrassSpeed, "m_WavingGrassSpeed");
    transfer.Transfer(m_Trees.instances, "m_TreeInstances");
    transfer.Transfer(m_Trees.prototypes, "m_TreePrototypes");
    transfer.Transfer(preloadTextures, "m_PreloadTextureAtlasData");
}

template <class Kind> void Heightmap::Transfer(Kind& transfer) {
    transfer.Transfer(m_Heights, "m_Heights");
    transfer.Align();
    transfer.Transfer(m_PrecomputedError, "m_PrecomputedError");
    transfer.Transfer(m_MinMaxPatchHeights, "m_MinMaxPatchHeights");
    transfer.Transfer(m_DefaultPhysicMaterial, "m_DefaultPhysicMaterial");
    transfer.Transfer(m_Width, "m_Width");
    transfer.Transfer(m_Height, "m_Height");
    transfer.Transfer(m_Levels, "m_Levels");
    transfer.Transfer(m_Scale, "m_Scale");
}

template <class Kind> void TerrainData::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_SplatDatabase, "m_SplatDatabase", kHiddenField);
    transfer.Transfer(m_DetailDatabase, "m_DetailDatabase", kHiddenField);
    transfer.Transfer(m_Heightmap, "m_Heightmap", kHiddenField);
}
IMPLEMENT_TRANSFER(TerrainData)
