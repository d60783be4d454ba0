/*
 * Links an item slot on screen to one numbered entry of a UIItemStorage.
 */
#include "Toolkit/Examples/Inventory/UIStorageSlot.h"
#include "Toolkit/Examples/Inventory/UIItemStorage.h"

namespace UlmarEngine::Brix {

void UIStorageSlot::Describe(Description<UIStorageSlot>& type) {
    type.Class<UIItemSlot>("UIStorageSlot");
    type.Field("storage", &UIStorageSlot::storage);
    type.Field("slot", &UIStorageSlot::slot);
}

Ref<InvGameItem> UIStorageSlot::observedItem() { return storage ? storage->GetItem(slot) : nullptr; }
// Without a storage the item is handed back, so it stays on the cursor.
Ref<InvGameItem> UIStorageSlot::Replace(const Ref<InvGameItem>& item) {
    return storage ? storage->Replace(slot, item) : item;
}

} // namespace UlmarEngine::Brix
