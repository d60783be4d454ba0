#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Terrain/OwnedObject.h"
#include "Runtime/Terrain/TerrainVector.h"
#include <span>

class GameObject;
class Material;
class Mesh;
class TerrainData;

struct TreeInstance {
    static constexpr const char* kTypeName = "TreeInstance";
    Vector3f position; // from 0 to 1 across the terrain's size
    float widthScale = 0, heightScale = 0;
    ColorRGBA32 color, lightmapColor;
    int index = 0;               // into the prototypes
    float temporaryDistance = 0; // squared distance along the ground to the camera that culled last; not stored

    Vector3f GetScale() const { return {widthScale, heightScale, widthScale}; }
    template <class Kind> void Transfer(Kind& transfer);
};

struct TreePrototype {
    static constexpr const char* kTypeName = "TreePrototype";
    PPtr<GameObject> prefab{0};
    float bendFactor = 1;

    template <class Kind> void Transfer(Kind& transfer);
};

/// Data from a prototype's prefab for the renderers. Without parts, its trees aren't drawn.
struct TreePrototypeData {
    /// The materials of one sub-mesh.
    struct Part {
        OwnedObject<Material> material, billboardMaterial; // copies of the prefab's; the second draws the imposter
        ColorRGBAf baseColor = {1, 1, 1, 1};
        float halfOverCutoff = 1; // scales alpha so that the material's cutoff lies at 0.5
    };

    void Set(const TreePrototype& source, const TerrainData& owner); // reports an unusable prefab
    bool SetupMaterial(Part& part, Material& material);              // returns false if its shader can't draw imposters

    PPtr<Mesh> mesh{0};
    TerrainVector<Part> parts;
    AABB bounds;
    float height = 1, top = 1;
    float width = 1; // nearly twice the greatest distance from the trunk's axis
    float aspect = 1;
    float bendFactor = 0;
};

/// A terrain's tree prototypes and instances. Changes send messages to the asset's users, so scripts may run.
class TreeDatabase {
public:
    static constexpr int kAnyPrototype = -1;

    explicit TreeDatabase(TerrainData& owner);

    TerrainData& GetOwner() const { return m_Owner; }
    /// Empty until the asset is awake.
    std::span<const TreePrototypeData> GetPrototypeData() const { return m_PrototypeData; }
    void RefreshPrototypes();
    void ReleasePrototypeData();

    bool AddTree(TreeInstance tree); // puts it on the ground, whatever its y is
    /// Returns the number of removed trees. Position and radius are fractions of the terrain's size.
    int RemoveTrees(const Vector2f& position, float radius, int prototypeIndex);
    void RecalculateTreeHeights();
    void ValidateTrees(); // clamps positions, and removes the trees of missing prototypes

    // Stored fields
    TerrainVector<TreePrototype> prototypes;
    TerrainVector<TreeInstance> instances;

private:
    bool HasPrototype(int index) const { return size_t(index) < prototypes.size(); }
    void PutOnGround(TreeInstance& tree) const;
    void TreesChanged();

    TerrainData& m_Owner;
    TerrainVector<TreePrototypeData> m_PrototypeData;
};
