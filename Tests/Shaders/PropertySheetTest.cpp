/*
 * Checks how property sheets store values and how lookups go through them. Setting a texture also
 * writes its scale, offset and texel size as vectors, and its slot follows the texture until it is
 * replaced or destroyed. The Resolve functions search built-in values, the sheet and the global
 * sheet before they give a default, and they name the source they used. The last case turns a
 * slot's scale and offset into the matrix of a binding.
 */
#include "Runtime/Textures/Cubemap.h"
#include "Tests/Shaders/ShaderWorld.h"

using namespace ShadeWork;
using PropertySheets = ShaderWorld;

TEST_F(PropertySheets, TexturesBringTheirDerivedVectors) {
    const Name name("_Tex"), st("_Tex_ST"), texelSize("_Tex_TexelSize");
    PropertySheet sheet;
    sheet.SetTexture(name, nullptr);
    EXPECT_EQ(sheet.GetVector(st), (Vector4f{1, 1, 0, 0}));
    EXPECT_EQ(sheet.GetVector(texelSize), (Vector4f{1, 1, 1, 1}));

    sheet.SetTextureWithScaleOffset(name, MakeTexture(), {2, 3}, {4, 5});
    sheet.GetTexEnv(name)->SetUVScale({0.5f, 0.5f});
    // Scale times UV scale gives (2 * 0.5, 3 * 0.5), and the offset passes through. The texel size
    // below is 1/4, 1/8, 4, 8 for the 4 by 8 texture.
    EXPECT_EQ(sheet.GetVector(st), (Vector4f{1, 1.5f, 4, 5}));
    EXPECT_EQ(sheet.GetVector(texelSize), (Vector4f{0.25f, 0.125f, 4, 8}));

    PropertySheet copy(sheet);
    // The UV scale is copied with the slot, so the copy gives 8 * 0.5 = 4 while the first sheet
    // keeps its own 1.
    copy.SetTextureScaleOffsetComponent(name, 0, 8);
    EXPECT_EQ(copy.GetVector(st).x, 4);
    EXPECT_EQ(sheet.GetVector(st).x, 1);
}

TEST_F(PropertySheets, SlotsFollowATextureOnlyWhileTheyHoldIt) {
    const Name name("_Tex");
    Texture2D* texture = MakeTexture();
    PropertySheet sheet;
    sheet.SetTexture(name, texture);
    PropertySheet copy(sheet);
    // From here only the copy holds the texture, so only its slot may take the new bias.
    sheet.SetTexture(name, nullptr);
    texture->SetMipMapBias(2);
    EXPECT_EQ(sheet.GetTexEnv(name)->mipBias, 0);
    EXPECT_EQ(copy.GetTexEnv(name)->mipBias, 2);
    DestroyObjectChecked(texture);
    EXPECT_EQ(copy.GetTexEnv(name)->texture, nullptr);
    EXPECT_EQ(copy.GetTexEnv(name)->textureID, TextureID::None); // a freed handle would show whatever was bound last
}

TEST_F(PropertySheets, AWrongDimensionIsReportedAndBound) {
    const Name name("_Tex");
    auto* cube = CreateObject<Cubemap>();
    PropertySheet sheet;
    sheet.GetOrCreateTexEnv(name).declaredDimension = kTexDim2D;
    EXPECT_EQ(sheet.SetTexture(name, cube).textureID, cube->GetTextureID());
    EXPECT_THAT(TakeReports(),
                ElementsAre("Error assigning cubemap texture to 2D texture property: Dimensions must match",
                            "Error assigning cubemap texture to 2D texture property '_Tex': Dimensions must match"));
}

TEST_F(PropertySheets, ABuiltinNameOfAnotherKindIsNotFound) {
    const PropertySheet sheet;
    PropertySource source;
    // The index in a built-in name counts within the table of its own kind, so a lookup for
    // another kind must give the default and not use that index.
    sheet.ResolveFloat(Name("ulmar_MatrixVP"), source);
    EXPECT_EQ(source, kSourceDefault);
    sheet.ResolveVector(Name("white"), source);
    EXPECT_EQ(source, kSourceDefault);
    int count = 16;
    sheet.ResolveFloatArray(Name("_glesFogParams"), count, source);
    EXPECT_EQ(source, kSourceDefault);
    ResolveTexEnv(&sheet, Name("_glesFogParams"), kTexDimAny, source);
    EXPECT_EQ(source, kSourceDefault);
}

TEST_F(PropertySheets, ResolvesValuesByPriority) {
    PropertySheet sheet, &global = GetGlobalPropertySheet();
    PropertySource source;
    const Name name("_SomeFloat"), array("_SomeArray");

    EXPECT_EQ(*sheet.ResolveFloat({}, source), 0);
    EXPECT_EQ(source, kSourceInvalidName);
    EXPECT_EQ(*sheet.ResolveFloat(name, source), 0);
    EXPECT_EQ(source, kSourceDefault);
    global.SetFloat(name, 1);
    EXPECT_EQ(*sheet.ResolveFloat(name, source), 1);
    EXPECT_EQ(source, kSourceGlobalSheet);
    sheet.SetFloat(name, 2);
    EXPECT_EQ(*sheet.ResolveFloat(name, source), 2);
    EXPECT_EQ(source, kSourceSheet);

    const Name fog("ulmar_FogColor");
    device.GetBuiltinParamValues().vectors[BuiltinVector("ulmar_FogColor")] = {7, 0, 0, 0};
    sheet.SetVector(fog, {1, 1, 1, 1});
    EXPECT_EQ(sheet.ResolveVector(fog, source)->x, 7) << "a built-in value comes before the sheet's";
    EXPECT_EQ(source, kSourceBuiltin);

    const float nine[9] = {9};
    sheet.SetFloatArray(array, 9, nine);
    int count = 16;
    // Nine stored floats cannot fill sixteen, so the default comes back, whose first element is 1,
    // and count stays 16.
    EXPECT_EQ(sheet.ResolveFloatArray(array, count, source)[0], 1) << "too short for a matrix";
    EXPECT_EQ(source, kSourceDefault);
    EXPECT_EQ(count, 16);
    count = 9;
    EXPECT_EQ(sheet.ResolveFloatArray(array, count, source)[0], 9);
    count = 16;
    sheet.ResolveFloatArray(fog, count, source); // names a built-in vector, not a matrix
    EXPECT_EQ(source, kSourceDefault);
}

TEST_F(PropertySheets, FindsATextureOfTheRightDimension) {
    device.GetBuiltinParamValues().texEnvs[BuiltinTexture("white")].textureID = TextureID(1);
    device.GetBuiltinParamValues().texEnvs[BuiltinTexture("white")].dimension = kTexDim2D;
    PropertySheet sheet;
    PropertySource source;
    const Name name("_Picture");
    auto find = [&](TextureDimension dimension) { return ResolveTexEnv(&sheet, name, dimension, source)->textureID; };

    EXPECT_EQ(find(kTexDim2D), TextureID::None);
    EXPECT_EQ(source, kSourceDefault);
    TexEnv& own = sheet.SetTextureByID(name, TextureID::None);
    own.defaultTextureName.Init("white");
    // The sheet's slot has no texture, so its default name decides: white is 2D with ID 1. The
    // cube lookup further down rejects it for its dimension.
    EXPECT_EQ(find(kTexDim2D), TextureID(1));
    EXPECT_EQ(source, kSourceBuiltin);
    EXPECT_EQ(find(kTexDimCube), TextureID::None);
    GetGlobalPropertySheet().SetTextureByID(name, TextureID(2), kTexDimCube);
    // A slot without a cubemap does not end the search, so the global sheet gets its turn.
    EXPECT_EQ(find(kTexDimCube), TextureID(2));
    sheet.SetTextureByID(name, TextureID(3));
    EXPECT_EQ(find(kTexDim2D), TextureID(3));
    EXPECT_EQ(sheet.GetTexEnvAnyDimension(name), &own);
}

TEST_F(PropertySheets, BindingsTakeTheTexturesMatrix) {
    TexEnv texEnv;
    texEnv.SetScale(1.0000005f, 1);
    // A scale within rounding of 1 counts as identity, here 1.0000005.
    EXPECT_TRUE(texEnv.PrepareBinding(0, {}, nullptr).identityMatrix);
    texEnv.SetScale(2, 3);
    texEnv.SetOffset(0.5f, 0);
    texEnv.uvScale = {0.5f, 1};
    TextureStageBinding binding = texEnv.PrepareBinding(4, {}, nullptr);
    EXPECT_FALSE(binding.identityMatrix);
    EXPECT_EQ(binding.unit, 4);
    // The UV scale multiplies scale and offset: 2 * 0.5 = 1, 3 * 1 = 3 and 0.5 * 0.5 = 0.25.
    EXPECT_EQ(binding.matrix[0], 1);
    EXPECT_EQ(binding.matrix[5], 3);
    EXPECT_EQ(binding.matrix[12], 0.25f);
    EXPECT_EQ(binding.GetDimension(), kTexDim2D) << "an empty slot shows a flat texture";

    Matrix4x4f turned;
    turned.Get(0, 0) = 8;
    GetGlobalPropertySheet().SetFloatArray(Name("_TurnedMatrix"), 16, turned.m);
    // The named matrix replaces the slot's scale, and only the UV scale still applies: 8 * 0.5 =
    // 4. With the scale of 2 it would be 8.
    EXPECT_EQ(texEnv.PrepareBinding(0, Name("_TurnedMatrix"), nullptr).matrix[0], 4);
}
