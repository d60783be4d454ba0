#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Examples/Inventory/InvGameItem.h"

namespace UlmarEngine::Brix {

class InvAttachmentPoint;

/// What a character wears: one item in each slot, shown at the attachment points below it.
class InvEquipment : public ScriptBehaviour {
public:
    static void Describe(Description<InvEquipment>& type);
    using Slot = InvBaseItem::Slot;

    // Each returns the item that was in the slot, or the offered one when that is refused.
    Ref<InvGameItem> Replace(Slot slot, const Ref<InvGameItem>& item);
    Ref<InvGameItem> Equip(const Ref<InvGameItem>& item);
    Ref<InvGameItem> Unequip(const Ref<InvGameItem>& item); ///< empties its slot, whatever is in that
    Ref<InvGameItem> Unequip(Slot slot) { return Replace(slot, nullptr); }

    bool HasEquipped(const Ref<InvGameItem>& item) const { return mItems.Contains(item); }
    bool HasEquipped(Slot slot) const;
    Ref<InvGameItem> GetItem(Slot slot) const;
    const Array<Ref<InvGameItem>>& equippedItems() const { return mItems; } ///< from Weapon on; empty until first used

private:
    void ShowAttachments(Slot slot, const Ref<InvBaseItem>& design);

    Array<Ref<InvGameItem>> mItems;
    Array<Ref<InvAttachmentPoint>> mAttachments;
};

} // namespace UlmarEngine::Brix
