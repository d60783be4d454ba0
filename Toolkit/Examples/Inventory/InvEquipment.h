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

    // These return the slot's previous item, or the given one if it was refused.
    Ref<InvGameItem> Replace(Slot slot, const Ref<InvGameItem>& item);
    Ref<InvGameItem> Equip(const Ref<InvGameItem>& item);
    Ref<InvGameItem> Unequip(const Ref<InvGameItem>& item); ///< empties the item's slot, even if it holds another item
    Ref<InvGameItem> Unequip(Slot slot) { return Replace(slot, nullptr); }

    bool HasEquipped(const Ref<InvGameItem>& item) const { return mItems.Contains(item); }
    bool HasEquipped(Slot slot) const;
    Ref<InvGameItem> GetItem(Slot slot) const;
    /// Returns an entry for each slot, from Weapon on. Empty until the first use of a slot.
    const Array<Ref<InvGameItem>>& equippedItems() const { return mItems; }

private:
    void ShowAttachments(Slot slot, const Ref<InvBaseItem>& design);

    Array<Ref<InvGameItem>> mItems;
    Array<Ref<InvAttachmentPoint>> mAttachments;
};

} // namespace UlmarEngine::Brix
