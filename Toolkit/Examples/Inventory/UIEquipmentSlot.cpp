/*
 * Links an item slot on screen to one slot of an InvEquipment, which holds the item itself.
 */
#include "Toolkit/Examples/Inventory/UIEquipmentSlot.h"
#include "Toolkit/Examples/Inventory/InvEquipment.h"

namespace UlmarEngine::Brix {

void UIEquipmentSlot::Describe(Description<UIEquipmentSlot>& type) {
    type.Class<UIItemSlot>("UIEquipmentSlot");
    type.Field("equipment", &UIEquipmentSlot::equipment);
    type.Field("slot", &UIEquipmentSlot::slot);
}

Ref<InvGameItem> UIEquipmentSlot::observedItem() { return equipment ? equipment->GetItem(slot) : nullptr; }
// Without equipment the item comes straight back, which UIItemSlot::OnDrop takes as a refusal.
Ref<InvGameItem> UIEquipmentSlot::Replace(const Ref<InvGameItem>& item) {
    return equipment ? equipment->Replace(slot, item) : item;
}

} // namespace UlmarEngine::Brix
