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
    Ref<GameObject> slotTemplate; ///< with a UIStorageSlot; stored as "template"
    Ref<UIWidget> background;     ///< its scale becomes the size of the grid
    int spacing = 128, padding = 10;

    List<Ref<InvGameItem>>& items(); ///< null where a place is empty
    Ref<InvGameItem> GetItem(int slot);
    /// Returns the item that was there, or the offered one when there is no such place.
    Ref<InvGameItem> Replace(int slot, const Ref<InvGameItem>& item);

private:
    void Start();

    List<Ref<InvGameItem>> mItems;
};

} // namespace UlmarEngine::Brix
