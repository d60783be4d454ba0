#pragma once
#include "Runtime/Objects/Messages/Messages.h"
#include "Runtime/Objects/ObjectModel.h"

// What ObjectModel does in its order; each step belongs to the file of its topic.

namespace ClassRegistry {
void RunRegisterCallbacks();
size_t LinkClasses(); // answers how many there are
void RunShutdownCallbacks();
void ForgetClasses();
} // namespace ClassRegistry

namespace MessageDispatchTables {
void Build(size_t classCount);
void Clear();
} // namespace MessageDispatchTables

void InitManagerSlotTable();
void ClearManagerSlotTable();
void ForgetLevelManagers(); // they leave their slots and live on: the packer holds those of all levels at once
