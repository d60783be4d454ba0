#pragma once
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Objects/Object.h"

/// The manager in a level's slot. Lights and cameras can exist before any level does: then one with default values
/// takes the slot, until a level brings its own.
template <class Manager> Manager& GetLevelManagerOrDefault(ManagerSlot slot) {
    if (auto* manager = GetManagerInSlot<Manager>(slot)) [[likely]]
        return *manager;
    auto* manager = CreateObjectAsleep<Manager>();
    SetManagerInSlot(slot, manager);
    manager->AwakeAfterLoad(kAwakeCreated);
    return *manager;
}
