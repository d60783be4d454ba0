#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Examples/Inventory/InvGameItem.h"

namespace UlmarEngine::Brix {

class UIWidget;

/// A backpack: it holds items, and at the start makes a grid of slots to show them.
class UIItemStorage : public ScriptBehaviour {
public:
    static void Describe(Description<UIItemStorage>& type);

    int maxItemCount = 8;
    int maxRows = 4, maxColumns = 4;
    Ref<GameObject> slotTemplate; ///< a prefab with a UIStorageSlot; stored as "template"
    Ref<UIWidget> background;     ///< scaled to the size of the grid
    int spacing = 128, padding = 10;

    List<Ref<InvGameItem>>& items(); ///< an entry per slot, null for an empty one
    Ref<InvGameItem> GetItem(int slot);
    /// Returns the slot's previous item, or the given one if there is no such slot.
    Ref<InvGameItem> Replace(int slot, const Ref<InvGameItem>& item);

private:
    void Start();

    List<Ref<InvGameItem>> mItems;
};

} // namespace UlmarEngine::Brix
