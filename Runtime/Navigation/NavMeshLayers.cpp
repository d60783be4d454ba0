#include "Runtime/Navigation/NavMeshLayers.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Transfer/Transfer.h"
#include <cstdio>

template <class Kind> void NavMeshLayerData::Transfer(Kind& transfer) {
    transfer.Transfer(name, "name", editType & kEditableName ? kNoMetaFlags : kReadOnlyField);
    transfer.Transfer(cost, "cost", editType & kEditableCost ? kNoMetaFlags : kReadOnlyField);
    transfer.Transfer(editType, "editType", kHiddenField | kReadOnlyField);
}

template <class Kind> void NavMeshLayers::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    for (int layer = 0; layer < int(kLayerCount); ++layer) {
        char name[32];
        if (const int userLayer = layer - int(kFirstUserLayer); userLayer < 0)
            snprintf(name, sizeof name, "Built-in Layer %d", layer);
        else
            snprintf(name, sizeof name, "User Layer %d", userLayer);
        transfer.Transfer(m_Layers[layer], name);
    }
}
IMPLEMENT_TRANSFER(NavMeshLayers)

void NavMeshLayers::ResetToDefaults() {
    for (NavMeshLayerData& layer : m_Layers) layer = {.name = layer.name};
    m_Layers[kDefaultLayer] = {"Default", 1, NavMeshLayerData::kEditableCost};
    m_Layers[kNotWalkableLayer] = {"Not Walkable", 1, 0};
    m_Layers[kJumpLayer] = {"Jump", 2, NavMeshLayerData::kEditableCost};
}

float NavMeshLayers::CostOfLayer(unsigned layer) const {
    if (layer < kLayerCount) return m_Layers[layer].cost;
    ReportError("Index out of bounds");
    return 0;
}
