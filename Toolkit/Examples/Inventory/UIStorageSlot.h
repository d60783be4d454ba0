/*
 * Lets the clicks, drags and tooltips of UIItemSlot work on a storage entry, chosen by the storage
 * and slot number set here.
 */
#pragma once
#include "Toolkit/Examples/Inventory/UIItemSlot.h"

namespace UlmarEngine::Brix {

class UIItemStorage;

/// Shows one slot of a storage.
class UIStorageSlot : public UIItemSlot {
public:
    static void Describe(Description<UIStorageSlot>& type);

    Ref<UIItemStorage> storage;
    int slot = 0;

protected:
    Ref<InvGameItem> observedItem() override;
    Ref<InvGameItem> Replace(const Ref<InvGameItem>& item) override;
};

} // namespace UlmarEngine::Brix
