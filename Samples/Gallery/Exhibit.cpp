#include "Samples/Gallery/Exhibit.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void Exhibit::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Sight, "m_Sight");
}
IMPLEMENT_TRANSFER(Exhibit)

List<Exhibit>& Exhibit::GetAll() {
    static List<Exhibit> s_All;
    return s_All;
}
