#include "Runtime/GfxDevice/TextureIdMap.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/PointerHashMap.h"
#include <cassert>

static PointerHashMap& GetTextureIdMap() {
    assert(GetGfxDeviceCreationFlags() != kClientWithWorker || IsGfxDeviceThread());
    static PointerHashMap s_Map;
    return s_Map;
}

NativeTexture FindNativeTexture(TextureID texture) {
    PointerHashMap::Entry* entry = GetTextureIdMap().Find(uint64_t(texture));
    return entry ? entry->value : 0;
}
void SetNativeTexture(TextureID texture, NativeTexture native) {
    GetTextureIdMap().Insert({uint64_t(texture), native}).first->value = native;
}
bool EraseNativeTexture(TextureID texture) { return GetTextureIdMap().Erase(uint64_t(texture)); }
void EraseAllNativeTextures() { GetTextureIdMap() = PointerHashMap(); }
