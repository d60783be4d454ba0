#pragma once
#include "ScriptApi/Math/Color32.h"
#include "ScriptApi/Math/Vector3.h"

namespace UlmarEngine {

/// One tree of a terrain.
struct TreeInstance {
    Vector3 m_Position;                        ///< from 0 to 1 across the terrain
    float m_WidthScale = 0, m_HeightScale = 0; ///< of the prototype's size: set both, or the tree isn't seen
    Color32 m_Color, m_LightmapColor;          ///< both tint the tree: white leaves it as it is
    int32_t m_Index = 0;                       ///< index of the tree's prototype in the asset
    float m_TemporaryDistance = 0;             ///< the renderers' scratch value
};

} // namespace UlmarEngine
