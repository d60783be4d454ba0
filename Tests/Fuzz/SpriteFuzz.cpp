// Whatever the bytes are, the sprite that is read names only its own vertices, and can be traced. The same bytes are
// then the alpha of an image to trace.
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/TestGfxDevice.h"
#include "Tests/Support/TestSprites.h"

/// The first object of every run, so that the seeds' references find it.
static Texture2D& StartEngine() {
    static TestGfxDevice s_Device;
    static ObjectModel s_Model({RegisterObjects, RegisterTextures, ClassRegistry::AddClass<Sprite>});
    static Texture2D& s_Texture = MakeRingTexture();
    s_Device.isRecording = false;
    return s_Texture;
}

static void Check(Sprite& sprite) {
    if (!sprite.GetRenderDataForDrawing().IsValidTriangleList()) abort();
    SpriteOutlinePaths paths;
    sprite.GenerateOutline(200, OutlineSettings::kKeepHoles, paths, -1, 0.25f);
    DeleteSingleObject(&sprite);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    StartEngine();
    Sprite& stored = *CreateObjectAsleep<Sprite>();
    ReadObjectFromVector(stored, {data, size});
    stored.AwakeAfterLoad(kAwakeFromFile);
    Check(stored);

    constexpr int kSide = 48;
    Texture2D& image = MakeMaskTexture(kSide, kSide, [&](int x, int y) {
        const auto bit = size_t(y * kSide + x);
        return bit / 8 < size && data[bit / 8] >> bit % 8 & 1;
    });
    Check(MakeSprite(image));
    DeleteSingleObject(&image);
    FreeDestroyedObjects();
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    Texture2D& texture = StartEngine();
    std::vector<FuzzSeed> seeds;
    for (SpriteMeshType type : {SpriteMeshType::FullRect, SpriteMeshType::Tight}) {
        SerializedBytes bytes;
        WriteObjectToVector(MakeSprite(texture, type), bytes);
        seeds.push_back(ToSeed(bytes));
    }
    return seeds;
}
