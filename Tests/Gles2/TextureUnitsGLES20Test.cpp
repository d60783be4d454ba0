/*
 * Tests how textures get from the device to the units and into the fixed-function material. Bind
 * goes straight to a unit and shows which calls are skipped and which filters arrive, while the
 * combiner tests draw a quad and compare its colour with the arithmetic of the stages. The
 * combiners take their textures by name from a property sheet, or from bindings that the caller
 * has prepared.
 */
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/TextureStage.h"
#include "Runtime/GfxDevice/TextureIdMap.h"
#include "Runtime/Images/TextureFormat.h"
#include "Tests/Gles2/Gles2World.h"

struct TextureUnitsGLES20 : Gles2World {
    // A texture of one texel has the same colour at all coordinates, so the results don't depend
    // on filters or on the position of the pixel.
    TextureID AddTexture(const ColorRGBA32& color) {
        TextureID texture = device.CreateTextureID();
        device.UploadTexture2D(texture, kTexDim2D, &color.r, 4, 1, 1, RGBA32, 1, 0, 0, 0, 0);
        device.SetTextureParams(texture, kTexDim2D, kTexFilterPoint, kTexWrapClamp, 1, false, 0);
        return texture;
    }
    void Bind(int unit, TextureID texture) {
        device.SetTexture(kShaderStageFragment, unit, unit, texture, kTexDim2D, 0);
    }
};

TEST_F(TextureUnitsGLES20, BindsOnceUntilTheTextureIsDeleted) {
    TextureID red = AddTexture(kRed), green = AddTexture(kGreen);
    // Counting starts after the uploads, whose own calls would spoil the numbers.
    GLCallCounter calls;
    for (int i = 0; i < 3; ++i) Bind(3, red);
    EXPECT_EQ(calls.Count("BindTexture"), 1);
    EXPECT_EQ(calls.Count("ActiveTexture"), 1);

    auto name = device.GetNativeTextureID(red);
    // Deleting must also clear the record of what unit 3 holds. The name soon returns for another
    // texture, and a device that still took it for bound would skip the call that is needed.
    device.DeleteTexture(red);
    EXPECT_EQ(device.GetNativeTexturePointer(red), nullptr);
    SetNativeTexture(green, name); // as the library reuses names
    Bind(3, green);
    EXPECT_EQ(calls.Count("BindTexture"), 2);
}

TEST_F(TextureUnitsGLES20, FiltersAndWrapping) {
    // Below the 16 requested for each case, so the value read back must be limited to 4.
    gGraphicsCaps.maxAnisoLevel = 4;
    TextureID texture = AddTexture(kRed);
    // The minifying filter depends on the mip maps too: trilinear without them must become
    // GL_LINEAR, or the texture would be incomplete. The magnifying filter never uses mip maps.
    const struct {
        TextureFilterMode filter;
        bool hasMipMaps;
        GLint minify, magnify;
    } cases[] = {
        {kTexFilterPoint, false, GL_NEAREST, GL_NEAREST},
        {kTexFilterPoint, true, GL_NEAREST_MIPMAP_NEAREST, GL_NEAREST},
        {kTexFilterBilinear, true, GL_LINEAR_MIPMAP_NEAREST, GL_LINEAR},
        {kTexFilterTrilinear, true, GL_LINEAR_MIPMAP_LINEAR, GL_LINEAR},
        {kTexFilterTrilinear, false, GL_LINEAR, GL_LINEAR},
    };
    // All cases share one texture, so each has to replace the parameters of the case before it.
    for (auto& c : cases) {
        device.SetTextureParams(texture, kTexDim2D, c.filter, kTexWrapRepeat, 16, c.hasMipMaps, 0);
        // The library answers for the texture on its active unit, so the texture has to be bound
        // before the questions.
        Bind(0, texture);
        GLint minify, magnify, anisotropy, wrap;
        gl.GetTexParameteriv(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, &minify);
        gl.GetTexParameteriv(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, &magnify);
        gl.GetTexParameteriv(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT, &anisotropy);
        gl.GetTexParameteriv(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, &wrap);
        EXPECT_EQ(minify, c.minify);
        EXPECT_EQ(magnify, c.magnify);
        EXPECT_EQ(anisotropy, 4);
        EXPECT_EQ(wrap, GL_REPEAT);
    }
}

TEST_F(TextureUnitsGLES20, CombinersMixTexturesWithColors) {
    ShadeWork::PropertySheet sheet;
    FastPropertyName first("_First"), second("_Second");
    sheet.SetTextureByID(first, AddTexture({255, 128, 0, 255}));
    sheet.SetTextureByID(second, AddTexture({0, 128, 255, 255}));
    ShadeWork::TextureStage stages[2];
    stages[0].texture = first;
    stages[0].colorCombiner = stages[0].alphaCombiner = 0x01010103; // the texture times the vertex colour
    stages[1].texture = second;
    stages[1].colorCombiner = 0x01010202; // the texture plus the constant
    stages[1].alphaCombiner = 0x01010000;
    stages[1].constantColor.x.value = 0.25f;
    stages[1].hasConstantColor = true;
    TextureCombinersHandle two = device.CreateTextureCombiners(2, stages, &sheet, false, false),
                           one = device.CreateTextureCombiners(1, stages, &sheet, false, false),
                           none = device.CreateTextureCombiners(0, stages, &sheet, false, false);
    device.SetTextureCombiners(two, &sheet);
    DrawQuad({128, 255, 255, 255});
    // The second stage doesn't use the result of the first: (0, 128, 255) plus 0.25 in red gives
    // (64, 128, 255). The alpha comes from the texture alone.
    EXPECT_EQ(screen.GetPixel(8, 8), 0xFFFF8040);
    device.SetTextureCombiners(one, &sheet);
    DrawQuad({128, 255, 255, 255});
    // With one stage the first texture is multiplied by the vertex colour: red is 255 * 128 / 255
    // = 128, green 128 * 255 / 255 = 128, blue 0.
    EXPECT_EQ(screen.GetPixel(8, 8), 0xFF008080);

    // Textures that are bound for something else are no part of the material.
    device.SetTextureCombiners(none, &sheet);
    // The upload comes after the empty combiners are set, so if its texture got into the material,
    // the quad would no longer be plain blue.
    AddTexture(kRed);
    DrawQuad(kBlue);
    EXPECT_EQ(screen.GetPixel(8, 8), kBluePixel);

    for (TextureCombinersHandle* combiners : {&one, &two, &none}) {
        // Takes the handle by reference, so the pointer in the list lets the variable itself
        // become null.
        device.DeleteTextureCombiners(*combiners);
        EXPECT_EQ(*combiners, nullptr);
    }
    gGraphicsCaps.maxAttributes = 8;
    EXPECT_EQ(device.CreateTextureCombiners(5, stages, &sheet, false, false), nullptr) << "too few vertex attributes";
}

TEST_F(TextureUnitsGLES20, GeneratedCoordinatesNeedPositionsOrNormals) {
    ShadeWork::TextureStage stage;
    TextureCombinersHandle combiners = device.CreateTextureCombiners(1, &stage, nullptr, false, false);
    TextureStageBinding binding;
    Vector4f color;
    const struct {
        TexGenMode mode;
        bool position, normal;
    } cases[] = {{kTexGenNone, false, false},
                 {kTexGenSphereMap, false, true},
                 {kTexGenObjectLinear, true, false},
                 {kTexGenCubeNormal, false, true}};
    // The bindings are reused with the same combiners, so each mode must also drop the needs of
    // the one before: object-linear coordinates need positions, and no longer the normals of the
    // sphere map.
    for (auto& c : cases) {
        binding.texGen = c.mode;
        binding.identityMatrix = true;
        // This way in takes finished bindings and colours, so no property sheet is needed, here or
        // at the creation above.
        device.SetTextureCombinersThreadable(combiners, &binding, &color);
        EXPECT_EQ(device.IsPositionRequiredForTexGen(0), c.position);
        EXPECT_EQ(device.IsPositionRequiredForAnyTexGen(), c.position);
        EXPECT_EQ(device.IsNormalRequiredForTexGen(0), c.normal);
        EXPECT_EQ(device.IsNormalRequiredForAnyTexGen(), c.normal);
        // There is only one stage, so unit 1 must need nothing, whatever the mode of unit 0.
        EXPECT_FALSE(device.IsNormalRequiredForTexGen(1));
    }
    device.DeleteTextureCombiners(combiners);
}
