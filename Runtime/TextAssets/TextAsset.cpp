#include "Runtime/TextAssets/TextAsset.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void TextAsset::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Script, "m_Script", kHiddenField);
    transfer.Transfer(m_PathName, "m_PathName", kHiddenField);
}
IMPLEMENT_TRANSFER(TextAsset)
