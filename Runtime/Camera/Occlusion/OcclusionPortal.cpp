#include "Runtime/Camera/Occlusion/OcclusionPortal.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void OcclusionPortal::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Open, "m_Open");
    transfer.Align();
}
IMPLEMENT_TRANSFER(OcclusionPortal)
