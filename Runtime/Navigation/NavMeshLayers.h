#pragma once
#include "Runtime/Objects/Managers/GameManager.h"

struct NavMeshLayerData {
    static constexpr const char* kTypeName = "NavMeshLayerData";
    enum EditType { kEditableName = 1, kEditableCost = 2 };

    std::string name;
    float cost = 1; // per unit of length
    int editType = kEditableName | kEditableCost;

    template <class Kind> void Transfer(Kind& transfer);
};

/// The game's names and costs of the areas that polygons belong to. Bit n of a walkable mask is layer n.
class NavMeshLayers : public GlobalGameManager {
    ENGINE_CLASS(NavMeshLayers, GlobalGameManager, 126)
public:
    enum : unsigned { kDefaultLayer, kNotWalkableLayer, kJumpLayer, kFirstUserLayer, kLayerCount = 32 };

    NavMeshLayers() { ResetToDefaults(); }
    float CostOfLayer(unsigned layer) const;
    void ResetToDefaults() override;

private:
    NavMeshLayerData m_Layers[kLayerCount];
};

inline NavMeshLayers* LookupNavMeshLayers() { return GetManagerInSlot<NavMeshLayers>(ManagerSlot::NavMeshLayers); }
