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
    EXPECT_EQ(sheet.GetVector(st), (Vector4f{1, 1.5f, 4, 5}));
    EXPECT_EQ(sheet.GetVector(texelSize), (Vector4f{0.25f, 0.125f, 4, 8}));

    PropertySheet copy(sheet);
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
