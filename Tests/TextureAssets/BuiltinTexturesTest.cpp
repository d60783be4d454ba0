/*
 * Checks the textures that the engine makes for itself and binds to shaders by name. Each test
 * first sets the device's capabilities, since these decide formats and which textures exist, then
 * runs the initialization and reads the bound slots and the bytes that reached the test device.
 */
#include "Runtime/Textures/BuiltinTextures.h"
#include "Runtime/Textures/Texture2D.h"
#include "Tests/TextureAssets/TextureWorld.h"

using testing::Each;
using testing::ElementsAre;

struct BuiltinTextures : TextureWorld {
    const ShadeWork::TexEnv& GetSlot(int slot) { return device.GetBuiltinParamValues().texEnvs[slot]; }
    // Dereferences the slot, so it must be bound. Tests of slots that may be empty look at GetSlot
    // first.
    const Texture& GetTexture(int slot) { return static_cast<Texture&>(*GetSlot(slot).texture); }
    uint8_t GetByte(const Texture& texture, int index) { return OnDevice(texture).data.at(size_t(index)); }
};

TEST_F(BuiltinTextures, ShadersFindThemByName) {
    gGraphicsCaps.supportsTextureFormat[LuminanceAlpha16] = true;
    ClassRegistry::RunGraphicsInitCallbacks();
    const size_t count = device.textures.size();
    InitBuiltinTextures();
    EXPECT_EQ(device.textures.size(), count); // the second call does nothing

    for (int slot = 0; slot < kBuiltinTextureCount; ++slot) {
        // Stops the test at an unbound slot, as the next line would dereference null.
        ASSERT_TRUE(GetSlot(slot).texture) << GetBuiltinTexEnvParamName(slot);
        EXPECT_EQ(GetTexture(slot).GetHideFlags(), kHideAndDontSave);
    }
    EXPECT_EQ(GetSlot(BuiltinTexture("white")).texture, GetWhiteTexture());
    EXPECT_EQ(GetSlot(BuiltinTexture("ulmar_LightmapInd")).texture, GetBlackTexture());
    EXPECT_THAT(OnDevice(*GetWhiteTexture()).data, Each(255));
    // Three levels mean a picture 4 pixels wide, halved to 2 and 1.
    EXPECT_EQ(OnDevice(GetTexture(BuiltinTexture("red"))).mipCount, 3);
    const Vector4f ramp = device.GetBuiltinParamValues().vectors[BuiltinVector("greyscaleRamp_TexelSize")];
    // A texel size holds 1 / width, 1 / height, width and height, so the ramp is 256 by 2.
    EXPECT_EQ(ramp, Vector4f(1 / 256.f, 0.5f, 256, 2));
    for (TextureDimension dimension : {kTexDim2D, kTexDim3D, kTexDimCube, kTexDimAny})
        EXPECT_THAT(OnDevice(ShadeWork::defaultTextureIDs[dimension]).data, Each(128)) << dimension;
}

TEST_F(BuiltinTextures, TheirPicturesAreExact) {
    gGraphicsCaps.supportsTextureFormat[LuminanceAlpha16] = false;
    InitBuiltinTextures();
    const Texture& halo = *GetHaloTexture();
    // One byte per pixel in rows of 64: this is row 32, column 32, the bright centre. The next two
    // are the left edge and the last corner, both dark.
    EXPECT_EQ(GetByte(halo, 32 * 64 + 32), 255);
    EXPECT_EQ(GetByte(halo, 32 * 64), 0);
    EXPECT_EQ(GetByte(halo, 64 * 64 - 1), 0);
    const Texture& light = *GetAttenuationTexture();
    EXPECT_EQ(GetByte(light, 0), 255);
    EXPECT_EQ(GetByte(light, 1), 249);
    EXPECT_EQ(GetByte(light, 1023), 0);

    const Texture& dither = GetTexture(BuiltinTexture("_DitherMaskLOD"));
    // A slice is 4 by 4 pixels of one byte. The counts below fit slice * 16 / 15, rounded: 11
    // gives 11.7, so 12 dots, and slice 15 is full.
    auto countDots = [&](int slice) {
        const auto pixels = OnDevice(dither).data.begin() + 16 * slice;
        return std::count(pixels, pixels + 16, 255);
    };
    EXPECT_EQ(countDots(0), 0);
    EXPECT_EQ(countDots(4), 4);
    EXPECT_EQ(countDots(11), 12);
    EXPECT_EQ(countDots(15), 16);

    // The first random number is 0x714ACB3F ^ 0x714ACB3F >> 19 ^ 0, whose lowest bits are the angle.
    const uint32_t random = 0x714ACB3F ^ 0x714ACB3Fu >> 19;
    // The low 23 bits divided by 2^23 give a fraction from 0 up to but not including 1, which is
    // then scaled to a full turn.
    const float angle = float(random & 0x7FFFFF) / float(1 << 23) * 6.2831853f;
    const Texture& rotation = GetTexture(BuiltinTexture("ulmar_RandomRotation16"));
    // Cosine and sine are moved from -1..1 to 0..255. A difference of 1 is allowed for rounding.
    EXPECT_NEAR(GetByte(rotation, 0), (std::cos(angle) + 1) * 127.5f, 1);
    EXPECT_NEAR(GetByte(rotation, 2), (std::sin(angle) + 1) * 127.5f, 1);
}

TEST_F(BuiltinTextures, DependOnTheFormatsOfTheDevice) {
    gGraphicsCaps.supportsTextureFormat[LuminanceAlpha16] = true;
    gGraphicsCaps.hasTexture3D = false;
    InitBuiltinTextures();
    // With the 16-bit format a texel has two bytes, the low one first.
    auto getLight = [&](int x) {
        return GetByte(*GetAttenuationTexture(), 2 * x) | GetByte(*GetAttenuationTexture(), 2 * x + 1) << 8;
    };
    EXPECT_EQ(getLight(0), 65535);
    // The same curve as in the 8-bit test: 63973 / 257 is about 249. The last texel keeps a 7 here
    // that 8 bits would round to 0.
    EXPECT_EQ(getLight(1), 63973);
    EXPECT_EQ(getLight(1023), 7);
    EXPECT_EQ(ShadeWork::defaultTextureIDs[kTexDim3D], TextureID::None);
    // The dither mask is a volume, so without volume textures its slot stays empty instead of
    // holding a substitute.
    EXPECT_FALSE(GetSlot(BuiltinTexture("_DitherMaskLOD")).texture);
}
