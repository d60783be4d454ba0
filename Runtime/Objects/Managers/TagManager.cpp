#include "Runtime/Objects/Managers/TagManager.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>

namespace {
struct BuiltinTag {
    int tag;
    const char* name;
};
constexpr BuiltinTag kBuiltinTags[] = {{0, "Untagged"},   {1, "Respawn"}, {2, "Finish"},        {3, "EditorOnly"},
                                       {5, "MainCamera"}, {6, "Player"},  {7, "GameController"}};
constexpr int kBuiltinLayerCount = 8;
} // namespace

template <class Kind> void TagManager::SortingLayer::Transfer(Kind& transfer) {
    transfer.Transfer(name, "name");
    transfer.Transfer(userID, "userID");
    transfer.Transfer(uniqueID, "uniqueID");
}

template <class Kind> void TagManager::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Tags, "tags");
    for (int i = 0; i < kLayerCount; ++i) {
        const char* owner = i < kBuiltinLayerCount ? "Builtin Layer " : "User Layer ";
        transfer.Transfer(m_Layers[i], (owner + std::to_string(i)).c_str());
    }
    transfer.Transfer(m_SortingLayers, "m_SortingLayers");
}
IMPLEMENT_TRANSFER(TagManager)

TagManager& GetTagManager() { return *GetManagerInSlot<TagManager>(ManagerSlot::TagManager); }

void TagManager::ResetToDefaults() {
    Super::ResetToDefaults();
    m_Tags.clear();
    std::fill(std::begin(m_Layers), std::end(m_Layers), "");
    m_Layers[0] = "Default", m_Layers[1] = "TransparentFX", m_Layers[2] = "Ignore Raycast";
    m_Layers[4] = "Water", m_Layers[5] = "UI";
    m_SortingLayers = {{"Default", 0, 0}};
}

int TagManager::TagFromName(std::string_view name) const {
    for (auto [tag, builtin] : kBuiltinTags)
        if (builtin == name) return tag;
    auto own = std::find(m_Tags.begin(), m_Tags.end(), name);
    return own == m_Tags.end() || name.empty() ? -1 : kFirstOwnTag + int(own - m_Tags.begin());
}

std::string_view TagManager::NameOfTag(int tag) const {
    for (auto [builtin, name] : kBuiltinTags)
        if (builtin == tag) return name;
    const int own = tag - kFirstOwnTag;
    return own >= 0 && own < int(m_Tags.size()) ? std::string_view(m_Tags[size_t(own)]) : "";
}

int TagManager::LayerFromName(std::string_view name) const {
    auto layer = std::find(std::begin(m_Layers), std::end(m_Layers), name);
    return layer == std::end(m_Layers) || name.empty() ? -1 : int(layer - m_Layers);
}

const std::string& TagManager::NameOfLayer(int layer) const {
    static const std::string none;
    if (layer >= 0 && layer < kLayerCount) return m_Layers[layer];
    ReportError("Layer index out of bounds");
    return none;
}

int TagManager::GetDefaultSortingLayer() const {
    auto zero = std::find_if(m_SortingLayers.begin(), m_SortingLayers.end(), [](auto& l) { return l.uniqueID == 0; });
    return zero == m_SortingLayers.end() ? 0 : int(zero - m_SortingLayers.begin());
}

int TagManager::ValueOfSortingLayerUniqueID(uint32_t uniqueID) const {
    for (size_t i = 0; i < m_SortingLayers.size(); ++i)
        if (m_SortingLayers[i].uniqueID == uniqueID) return int(i) - GetDefaultSortingLayer();
    return 0;
}

uint32_t TagManager::UserIDOfSortingLayerValue(int value) const {
    const int i = value + GetDefaultSortingLayer();
    return i >= 0 && i < int(m_SortingLayers.size()) ? m_SortingLayers[size_t(i)].uniqueID : 0;
}
