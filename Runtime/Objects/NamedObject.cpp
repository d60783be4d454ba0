#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void NamedObject::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Name, "m_Name");
}
IMPLEMENT_TRANSFER(NamedObject)
