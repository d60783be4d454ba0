#pragma once
#include "Runtime/Objects/Managers/GameManager.h"
#include <string>

/// The names behind the numbers: tags and layers of game objects, and the order of sorting layers.
class TagManager : public GlobalGameManager {
    ENGINE_CLASS(TagManager, GlobalGameManager, 78)
public:
    static constexpr int kFirstOwnTag = 20000, kLayerCount = 32;

    int TagFromName(std::string_view name) const;    // -1 when there is no such tag
    std::string_view NameOfTag(int tag) const;       // "" when it has none
    int LayerFromName(std::string_view name) const;  // -1 when there is no such layer
    const std::string& NameOfLayer(int layer) const; // "" with a report when there is no such layer

    /// Sorting layers are stored by a unique ID that never changes; their value is their place in the order of drawing,
    /// below 0 for those before the default layer, which has the value 0 and the ID 0.
    int ValueOfSortingLayerUniqueID(uint32_t uniqueID) const; // 0 for an unknown one
    uint32_t UserIDOfSortingLayerValue(int value) const;      // the unique ID; 0 for an unknown one

    void ResetToDefaults() override;

private:
    struct SortingLayer {
        static constexpr const char* kTypeName = "SortingLayerEntry";
        std::string name;
        uint32_t userID = 0, uniqueID = 0;
        template <class Kind> void Transfer(Kind& transfer);
    };
    int GetDefaultSortingLayer() const;

    std::vector<std::string> m_Tags; // defined by the game; the first is tag kFirstOwnTag
    std::string m_Layers[kLayerCount];
    std::vector<SortingLayer> m_SortingLayers; // sorted by drawing order
};
TagManager& GetTagManager();
