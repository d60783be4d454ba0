/*
 * Keeps one item per slot and the models that show them in step. Equip and Unequip both end in
 * Replace, which checks the slot, swaps the stored item and then updates the attachment points.
 * Callers get back whatever is no longer worn, or the item that was refused.
 */
#include "Toolkit/Examples/Inventory/InvEquipment.h"
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/Renderer.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptCore/Format.h"
#include "Toolkit/Examples/Inventory/InvAttachmentPoint.h"

namespace UlmarEngine::Brix {

void InvEquipment::Describe(Description<InvEquipment>& type) { type.Class<ScriptBehaviour>("InvEquipment"); }

Ref<InvGameItem> InvEquipment::Replace(Slot slot, const Ref<InvGameItem>& item) {
    if (slot == Slot::None) {
        if (item) Debug::LogWarning("Can't equip \"" + item->name() + "\": it is for no slot", this);
        return item;
    }
    const Ref<InvBaseItem> design = item ? item->baseItem() : nullptr;
    if (design && design->slot != slot) return item;

    // This setup runs at the first use of a slot, so it doesn't depend on the order in which
    // components start. Points added below the character later aren't picked up.
    if (mItems.empty()) {
        mItems.resize(size_t(Slot::_LastDoNotUse));
        mAttachments = GetComponentsInChildren<InvAttachmentPoint>(true);
    }
    const Ref<InvGameItem> previous = std::exchange(mItems[int(slot) - 1], Ref(item));
    ShowAttachments(slot, design);
    return previous;
}

void InvEquipment::ShowAttachments(Slot slot, const Ref<InvBaseItem>& design) {
    for (const Ref<InvAttachmentPoint>& point : mAttachments) {
        if (!point || point->slot != slot) continue;
        // Without a design the point is given null and drops its model. If the new design has the
        // same prefab as the old one, the existing model stays and just takes the new colour.
        const Ref<GameObject> model = point->Attach(design ? design->attachment : nullptr);
        if (!design || !model || !model->renderer()) continue;
        if (const Ref<Material> material = model->renderer()->material()) material->SetColor(design->color);
    }
}

Ref<InvGameItem> InvEquipment::Equip(const Ref<InvGameItem>& item) {
    if (!item) return nullptr;
    if (const Ref<InvBaseItem> design = item->baseItem()) return Replace(design->slot, item);
    Debug::LogWarning(Format("No database has an item with the ID {0}", item->baseItemID()), this);
    return item;
}

Ref<InvGameItem> InvEquipment::Unequip(const Ref<InvGameItem>& item) {
    return item && item->baseItem() ? Unequip(item->baseItem()->slot) : item;
}

bool InvEquipment::HasEquipped(Slot slot) const {
    const auto fits = [slot](const Ref<InvGameItem>& item) {
        // The design's slot is compared, not the index, so an entry whose design can't be found
        // doesn't count.
        return item && item->baseItem() && item->baseItem()->slot == slot;
    };
    return mItems.FindIndex(fits) >= 0;
}

Ref<InvGameItem> InvEquipment::GetItem(Slot slot) const {
    const int index = int(slot) - 1;
    return index >= 0 && index < mItems.Count() ? mItems[index] : nullptr;
}

} // namespace UlmarEngine::Brix
