/*
 * Keeps a list of items by slot number and builds the grid of views for it. Start links each view
 * to this storage and a slot number; after that the views read and swap items through GetItem and
 * Replace.
 */
#include "Toolkit/Examples/Inventory/UIItemStorage.h"
#include "Toolkit/Core/UIWidget.h"
#include "Toolkit/Examples/Inventory/UIStorageSlot.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIItemStorage::Describe(Description<UIItemStorage>& type) {
    type.Class<ScriptBehaviour>("UIItemStorage");
    type.Field("maxItemCount", &UIItemStorage::maxItemCount);
    type.Field("maxRows", &UIItemStorage::maxRows);
    type.Field("maxColumns", &UIItemStorage::maxColumns);
    type.Field("template", &UIItemStorage::slotTemplate);
    type.Field("background", &UIItemStorage::background);
    type.Field("spacing", &UIItemStorage::spacing);
    type.Field("padding", &UIItemStorage::padding);
    type.Method("Start", &UIItemStorage::Start);
}

// Grows the list on demand and never shrinks it, so items stay in it if maxItemCount is lowered.
List<Ref<InvGameItem>>& UIItemStorage::items() {
    if (mItems.Count() < maxItemCount) mItems.resize(size_t(maxItemCount));
    return mItems;
}

Ref<InvGameItem> UIItemStorage::GetItem(int slot) {
    return slot >= 0 && slot < items().Count() ? mItems[slot] : nullptr;
}

Ref<InvGameItem> UIItemStorage::Replace(int slot, const Ref<InvGameItem>& item) {
    // Ref(item) makes a copy before the entry is emptied, so the call works even if item refers to
    // that same entry.
    return slot >= 0 && slot < maxItemCount ? std::exchange(items()[slot], Ref(item)) : item;
}

void UIItemStorage::Start() {
    if (!slotTemplate) return;
    const Vector2 margin = Vector2::one() * float(padding);
    Vector2 size;
    // Fills row by row until the items or the rows run out. The test of maxColumns comes before
    // the division, so 0 columns make no slots.
    for (int slot = 0; slot < maxItemCount && maxColumns > 0 && slot / maxColumns < maxRows; ++slot) {
        const Vector2 cell{float(slot % maxColumns), float(slot / maxColumns)};
        const Vector2 middle = margin + (cell + Vector2{0.5f, 0.5f}) * float(spacing);
        const Ref<GameObject> made = BrixTools::AddChild(gameObject(), slotTemplate);
        // y is negated so that rows run downwards. With the default sizes and 4 columns, slot 5 is
        // cell (1, 1), and its middle is at 10 + 1.5 * 128 = 202, so (202, -202).
        made->transform()->SetLocalPosition({middle.x, -middle.y, 0});
        if (const Ref<UIStorageSlot> view = made->GetComponent<UIStorageSlot>()) {
            view->storage = this;
            view->slot = slot;
        }
        size = Vector3::Max(size, margin * 2 + (cell + Vector2::one()) * float(spacing));
    }
    if (background) background->transform()->SetLocalScale(size);
}

} // namespace UlmarEngine::Brix
