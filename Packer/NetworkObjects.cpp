#include "Packer/NetworkObjects.h"
#include "Packer/StoredFields.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Objects/Transform.h"
#include <algorithm>
#include <map>

static bool HasNetworkView(const GameObject& prefab) {
    Vector<Component*> views;
    prefab.CollectComponentsInHierarchy(true, NetworkView::kClassID, views);
    return !views.empty();
}

void ListNetworkPrefabs(const Transform& prefabs) {
    std::map<std::string, uint32_t> namesakes;
    for (size_t i = 0; i < prefabs.GetChildCount(); ++i) {
        GameObject& prefab = *prefabs.GetChild(i)->GetGameObject();
        if (!HasNetworkView(prefab)) continue;
        const std::string name = prefab.GetName();
        GetNetworkManager().AddPrefab({{CRC32Name(name), namesakes[name]++}}, prefab);
    }
}

void NumberNetworkViews(std::span<Object* const> levelObjects) {
    uint32_t highest = 0;
    std::vector<NetworkView*> unnumbered;
    for (Object* object : levelObjects)
        if (auto* view = DynamicCast<NetworkView>(object)) {
            highest = std::max(highest, view->GetViewID().m_ID);
            if (view->GetViewID() == NetworkViewID()) unnumbered.push_back(view);
        }
    constexpr int kLevelPrefix = 0, kIsSceneID = 1;
    for (NetworkView* view : unnumbered) SetFields(view, {{"m_ViewID", {kLevelPrefix, ++highest, kIsSceneID}}});
}
