#include "Runtime/Screen/LowerResBlitTexture.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void LowerResBlitTexture::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(LowerResBlitTexture)
