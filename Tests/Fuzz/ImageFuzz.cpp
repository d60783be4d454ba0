// Whatever the bytes are, the texture shows something.
#include "Runtime/Images/Codecs/JPEG.h"
#include "Runtime/Images/Codecs/PNG.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Textures/LoadImage.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Runtime/Textures/Texture2D.h"
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/TestGfxDevice.h"

// Loads the input as an encoded picture into a new texture and aborts unless the texture ends up
// uploaded, so bytes that are no picture must still leave something to show. The device and the
// object model are built once and shared by later inputs, while each texture is destroyed before
// the next input.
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

std::vector<FuzzSeed> MakeFuzzSeeds() {
    constexpr int kWidth = 9, kHeight = 5, kQuality = 75;
    ImageBuffer image(kWidth, kHeight, RGBA32);
    // The byte wraps at 256, so i = 37 gives 259 - 256 = 3.
    for (int i = 0; i < kWidth * kHeight * 4; ++i) image.pixels[i] = uint8_t(i * 7);
    return {ToSeed(EncodePNG(image)), ToSeed(EncodeJPEG(image, kQuality))};
}
