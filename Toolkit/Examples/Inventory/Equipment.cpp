/*
 * Puts items on a character and shows their models. A click or the start of a component makes
 * items, of random quality and level where the design is known, and passes them to Equip, which
 * finds the design and hands over to Replace. Replace stores the item under its slot and has the
 * attachment points of that slot swap their models. The arrays of items and points are filled at
 * the first use of a slot, and the item pushed out goes back to the caller.
 */
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/Renderer.h"
#include "ScriptApi/Math/Random.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptCore/Format.h"
#include "Toolkit/Examples/Inventory/EquipItems.h"
#include "Toolkit/Examples/Inventory/EquipRandomItem.h"
#include "Toolkit/Examples/Inventory/InvAttachmentPoint.h"
#include "Toolkit/Examples/Inventory/InvDatabase.h"
#include "Toolkit/Examples/Inventory/InvEquipment.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

// --- InvAttachmentPoint

void InvAttachmentPoint::Describe(Description<InvAttachmentPoint>& type) {
    type.Class<ScriptBehaviour>("InvAttachmentPoint");
    type.Field("slot", &InvAttachmentPoint::slot);
}

Ref<GameObject> InvAttachmentPoint::Attach(const Ref<GameObject>& prefab) {
    // The same prefab keeps the model that is already there, so equipping another item of the same
    // design builds nothing new.
    if (prefab == mPrefab) return mChild;
    mPrefab = prefab;
    if (mChild) Destroy(std::exchange(mChild, nullptr));
    if (!prefab) return nullptr;

    const Ref<Transform> point = transform();
    mChild = Instantiate(prefab, point->position(), point->rotation());
    const Ref<Transform> model = mChild->transform();
    model->SetParent(point);
    model->SetLocalPosition({});
    model->SetLocalRotation(Quaternion::identity());
    model->SetLocalScale(Vector3::one());
    return mChild;
}

// --- InvEquipment

void InvEquipment::Describe(Description<InvEquipment>& type) { type.Class<ScriptBehaviour>("InvEquipment"); }

Ref<InvGameItem> InvEquipment::Replace(Slot slot, const Ref<InvGameItem>& item) {
    // None has the value 0 and would give index -1 below, so it is turned away here.
    if (slot == Slot::None) {
        if (item) Debug::LogWarning("Can't equip \"" + item->name() + "\": it is for no slot", this);
        return item;
    }
    const Ref<InvBaseItem> design = item ? item->baseItem() : nullptr;
    // A null item has no design and passes this check, which is how Unequip empties a slot.
    if (design && design->slot != slot) return item;

    if (mItems.empty()) {
        mItems.resize(size_t(Slot::_LastDoNotUse));
        mAttachments = GetComponentsInChildren<InvAttachmentPoint>();
    }
    // Ref(item) is a copy made before the exchange. If item refers to this very entry, for example
    // through equippedItems(), the old value is moved out of it first, and the copy still holds
    // what is to be stored.
    const Ref<InvGameItem> previous = std::exchange(mItems[int(slot) - 1], Ref(item));
    ShowAttachments(slot, design);
    return previous;
}

void InvEquipment::ShowAttachments(Slot slot, const Ref<InvBaseItem>& design) {
    for (const Ref<InvAttachmentPoint>& point : mAttachments) {
        if (!point || point->slot != slot) continue;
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
    // This calls the overload for slots, so it doesn't recurse. An item without a design is handed
    // back.
    return item && item->baseItem() ? Unequip(item->baseItem()->slot) : item;
}

bool InvEquipment::HasEquipped(Slot slot) const {
    const auto fits = [slot](const Ref<InvGameItem>& item) {
        return item && item->baseItem() && item->baseItem()->slot == slot;
    };
    return mItems.FindIndex(fits) >= 0;
}

Ref<InvGameItem> InvEquipment::GetItem(Slot slot) const {
    const int index = int(slot) - 1;
    // Weapon is 1 and sits at index 0. None gives -1, and before the first use of a slot the array
    // is empty, so both end in null.
    return index >= 0 && index < mItems.Count() ? mItems[index] : nullptr;
}

// --- EquipItems

void EquipItems::Describe(Description<EquipItems>& type) {
    type.Class<ScriptBehaviour>("EquipItems");
    type.Field("itemIDs", &EquipItems::itemIDs);
    type.Method("Start", &EquipItems::Start);
}

void EquipItems::Start() {
    Destroy(this);
    if (itemIDs.empty()) return;
    const Ref<InvEquipment> equipment = BrixTools::AddMissingComponent<InvEquipment>(gameObject());
    // If two IDs are for the same slot, the later one stays equipped, as the item that Equip
    // returns is dropped.
    for (const int id : itemIDs) {
        const Ref<InvBaseItem> design = InvDatabase::FindByID(id);
        equipment->Equip(design ? InvGameItem::MakeRandom(id, design)
                                : New<InvGameItem>(id)); // Equip warns of the unknown ID
    }
}

// --- EquipRandomItem

void EquipRandomItem::Describe(Description<EquipRandomItem>& type) {
    type.Class<ScriptBehaviour>("EquipRandomItem");
    type.Field("equipment", &EquipRandomItem::equipment);
    type.Method("OnClick", &EquipRandomItem::OnClick);
}

void EquipRandomItem::OnClick() {
    if (!equipment || InvDatabase::list().empty()) return;
    const List<Ref<InvBaseItem>>& designs = InvDatabase::list()[0]->items;
    if (designs.empty()) return;
    const Ref<InvBaseItem> design = designs[Random::Range(0, designs.Count())];
    equipment->Equip(InvGameItem::MakeRandom(InvDatabase::FindItemID(design), design));
}

} // namespace UlmarEngine::Brix
