// Whatever the bytes are, the texture shows something. The tests try damaged files; libFuzzer looks for more, best when
// it starts from a folder with good ones. It needs the engine's library of the release preset:
//     sources="Runtime/Textures/PNG.cpp Runtime/Textures/JPEG.cpp Runtime/Textures/LoadImage.cpp
//         Tests/Support/TestGfxDevice.cpp Tests/Fuzz/ImageFuzz.cpp build/release/libEngine.a"
//     packages="sdl2 cairo libplist-2.0 icu-i18n liblzma zlib libcrypto glesv2 egl libpng libjpeg"
//     clang++ -std=c++20 -O1 -g -fsanitize=fuzzer,address,undefined -fno-sanitize=vptr -I. $sources
//         $(pkg-config --cflags --libs $packages) $(gcc -print-file-name=libbacktrace.a) -o build/fuzz
//     build/fuzz FOLDER
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Textures/LoadImage.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Runtime/Textures/Texture2D.h"
#include "Tests/Support/TestGfxDevice.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static TestGfxDevice s_Device;
    static ObjectModel s_Model({RegisterObjects, RegisterTextures});
    s_Device.isRecording = false;
    auto* texture = CreateObjectAsleep<Texture2D>();
    LoadImageIntoTexture(*texture, {data, size});
    if (!texture->IsUploaded()) abort();
    DeleteSingleObject(texture);
    FreeDestroyedObjects();
    return 0;
}
