#pragma once
#include "Runtime/Network/NetworkViewID.h"
#include "Runtime/Scripting/SameOnBothSides.h"
#include "ScriptApi/Network/BitStream.h"

ASSERT_SAME_FIELD(NetworkViewID, m_ID, UlmarEngine::NetworkViewID, id);
ASSERT_SAME_FIELD(NetworkViewID, m_IsSceneID, UlmarEngine::NetworkViewID, isSceneID);
ASSERT_SAME_FIELD(NetworkMessageInfo, sender, UlmarEngine::NetworkMessageInfo, sender);
ASSERT_SAME_FIELD(NetworkMessageInfo, viewID, UlmarEngine::NetworkMessageInfo, viewID);

inline auto ToScriptID(const NetworkViewID& id) { return std::bit_cast<UlmarEngine::NetworkViewID>(id); }
inline auto ToScriptInfo(const NetworkMessageInfo& info) {
    return std::bit_cast<UlmarEngine::NetworkMessageInfo>(info);
}
