#pragma once
#include "Runtime/Objects/Messages/Messages.h"
#include "Runtime/Objects/ObjectModel.h"

// The steps of ObjectModel's constructor and destructor. Each is defined in the file of its topic.

namespace ClassRegistry {
void RunRegisterCallbacks();
size_t LinkClasses(); // returns their number
void RunShutdownCallbacks();
void ForgetClasses();
} // namespace ClassRegistry

namespace MessageDispatchTables {
void Build(size_t classCount);
void Clear();
} // namespace MessageDispatchTables

void InitManagerSlotTable();
void ClearManagerSlotTable();
void ForgetLevelManagers(); // empties their slots without destroying them: the packer keeps those of all levels

/// While this is set no game object is active, so no component wakes: a packed level begins in the player.
void SetAllAsleep(bool asleep);
