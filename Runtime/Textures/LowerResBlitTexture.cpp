#include "Runtime/Textures/LowerResBlitTexture.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void LowerResBlitTexture::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(LowerResBlitTexture)

LowerResBlitTexture* GetLowerResBlitTexture() {
    static InstanceID s_ID = 0;
    // An engine that has started again may have given the ID to something else.
    if (auto* texture = DynamicCast<LowerResBlitTexture>(InstanceIDMap::Find(s_ID))) return texture;
    auto* texture = CreateObject<LowerResBlitTexture>();
    texture->SetHideFlags(kHideAndDontSave);
    s_ID = texture->GetInstanceID();
    return texture;
}
