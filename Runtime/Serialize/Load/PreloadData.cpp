#include "Runtime/Serialize/Load/PreloadData.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void PreloadData::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Assets, "m_Assets");
}
IMPLEMENT_TRANSFER(PreloadData)
