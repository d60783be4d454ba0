/*
 * Picks one design from the first active database on each click, makes an item of it and hands
 * that to the equipment.
 */
#include "Toolkit/Examples/Inventory/EquipRandomItem.h"
#include "ScriptApi/Math/Random.h"
#include "Toolkit/Examples/Inventory/InvDatabase.h"
#include "Toolkit/Examples/Inventory/InvEquipment.h"
#include "Toolkit/Examples/Inventory/InvGameItem.h"

namespace UlmarEngine::Brix {

void EquipRandomItem::Describe(Description<EquipRandomItem>& type) {
    type.Class<ScriptBehaviour>("EquipRandomItem");
    type.Field("equipment", &EquipRandomItem::equipment);
    type.Method("OnClick", &EquipRandomItem::OnClick);
}

void EquipRandomItem::OnClick() {
    if (!equipment || InvDatabase::list().empty()) return;
    const List<Ref<InvBaseItem>>& designs = InvDatabase::list()[0]->items;
    if (designs.empty()) return;
    // The upper bound is excluded, so with 4 designs the index runs from 0 to 3. The check above
    // keeps the range from being empty.
    const Ref<InvBaseItem> design = designs[Random::Range(0, designs.Count())];
    equipment->Equip(InvGameItem::MakeRandom(InvDatabase::FindItemID(design), design));
}

} // namespace UlmarEngine::Brix
