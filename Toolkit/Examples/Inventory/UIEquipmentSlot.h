#pragma once
#include "Toolkit/Examples/Inventory/UIItemSlot.h"

namespace UlmarEngine::Brix {

class InvEquipment;

/// Shows what a character wears in one slot.
class UIEquipmentSlot : public UIItemSlot {
public:
    static void Describe(Description<UIEquipmentSlot>& type);

    Ref<InvEquipment> equipment;
    InvBaseItem::Slot slot = InvBaseItem::Slot::None;

protected:
    Ref<InvGameItem> observedItem() override;
    Ref<InvGameItem> Replace(const Ref<InvGameItem>& item) override;
};

} // namespace UlmarEngine::Brix
