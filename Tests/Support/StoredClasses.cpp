/*
 * Names the stored fields of two test classes, base class first, in one template for every kind of
 * transfer.
 */
#include "Tests/Support/StoredClasses.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void Item::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Owned, "m_Owned", kStrongReference);
    transfer.Transfer(m_Next, "m_Next");
    transfer.Transfer(m_Numbers, "m_Numbers");
    transfer.Transfer(m_Level, "m_Level");
}
IMPLEMENT_TRANSFER(Item)

template <class Kind> void Scripted::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Item, "m_Item");
    transfer.Transfer(m_Target, "m_Target");
    // The flag isn't stored itself, so it must be set before reading for m_Number to be read.
    if (m_HasNumber) transfer.Transfer(m_Number, "m_Number");
}
IMPLEMENT_TRANSFER(Scripted)

void RegisterStoredClasses() {
    ClassRegistry::AddClass<Item>();
    ClassRegistry::AddClass<Scripted>();
}
