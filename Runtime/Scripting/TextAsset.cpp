#include "Runtime/Scripting/TextAsset.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void TextAsset::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Script, "m_Script", 1);
    transfer.Transfer(m_PathName, "m_PathName", 1);
}
IMPLEMENT_TRANSFER(TextAsset)
