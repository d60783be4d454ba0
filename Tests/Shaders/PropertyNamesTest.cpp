#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/ShaderErrors.h"
#include "Tests/Support/TestGfxDevice.h"
#include <gtest/gtest.h>

using namespace ShadeWork;

TEST(FastPropertyName, EqualNamesHaveOneIndex) {
    FastPropertyName first("_FirstName"), time("_Time"), second("_SecondName");
    EXPECT_EQ(second.index, first.index + 1) << "built-in names take no index";
    EXPECT_EQ(FastPropertyName("_FirstName"), first);
    EXPECT_STREQ(first.GetName(), "_FirstName");
    EXPECT_STREQ(FastPropertyName().GetName(), "<noninit>");
    EXPECT_STREQ(FastPropertyName::FromIndex(123456).GetName(), "<noninit>");

    EXPECT_EQ(FastPropertyName::FindByHash(FastPropertyName::HashName("_SecondName")), second);
    EXPECT_EQ(FastPropertyName::HashName("abc"), 0x052441C2u);
    EXPECT_EQ(FastPropertyName::HashName(""), 0u);
    EXPECT_FALSE(FastPropertyName::FindByHash(12345).IsValid());

    FastPropertyName::CleanupNames();
    EXPECT_STREQ(first.GetName(), "<noninit>");
    EXPECT_GT(FastPropertyName("_FirstName"), second);
}

TEST(FastPropertyName, SaysWhereTheDeviceKeepsAValue) {
    EXPECT_EQ(FastPropertyName("glstate_light2_position").index, 0x4000000A);
    EXPECT_STREQ(FastPropertyName("glstate_light2_position").GetName(), "ulmar_LightPosition2");
    EXPECT_EQ(FastPropertyName("ulmar_World2Shadow0").index, int(0x80000005));
    EXPECT_EQ(FastPropertyName("bump").index, int(0xC0000007));
    EXPECT_EQ(FastPropertyName("bump").GetTag(), FastPropertyName::kBuiltinTexture);
    EXPECT_EQ(FastPropertyName().GetTag(), FastPropertyName::kOrdinary);
}

TEST(PropertySheet, ResolvesValuesByPriority) {
    TestGfxDevice device;
    PropertySheet sheet, &global = GetGlobalPropertySheet();
    PropertySource source;
    const FastPropertyName name("_SomeFloat"), array("_SomeArray");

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

    const FastPropertyName fog("ulmar_FogColor");
    device.GetBuiltinParamValues().vectors[BuiltinVector("ulmar_FogColor")] = {7, 0, 0, 0};
    sheet.SetVector(fog, {1, 1, 1, 1});
    EXPECT_EQ(sheet.ResolveVector(fog, source)->x, 7) << "a built-in value comes before the sheet's";
    EXPECT_EQ(source, kSourceBuiltin);

    const float nine[9] = {9};
    sheet.SetFloatArray(array, 9, nine);
    int count = 16;
    EXPECT_EQ(sheet.ResolveFloatArray(array, count, source)[0], 1) << "too short for a matrix";
    EXPECT_EQ(source, kSourceDefault);
    EXPECT_EQ(count, 16);
    count = 9;
    EXPECT_EQ(sheet.ResolveFloatArray(array, count, source)[0], 9);
    count = 16;
    sheet.ResolveFloatArray(fog, count, source); // names a built-in vector, not a matrix
    EXPECT_EQ(source, kSourceDefault);
}

TEST(PropertySheet, FindsATextureOfTheRightDimension) {
    TestGfxDevice device;
    device.GetBuiltinParamValues().texEnvs[BuiltinTexture("white")].textureID = TextureID(1);
    device.GetBuiltinParamValues().texEnvs[BuiltinTexture("white")].dimension = kTexDim2D;
    PropertySheet sheet;
    PropertySource source;
    const FastPropertyName name("_Picture");
    auto find = [&](TextureDimension dimension) { return ResolveTexEnv(&sheet, name, dimension, source)->textureID; };

    EXPECT_EQ(find(kTexDim2D), TextureID::None);
    EXPECT_EQ(source, kSourceDefault);
    TexEnv& own = sheet.SetTextureByID(name, TextureID::None);
    own.defaultTextureName.Init("white");
    EXPECT_EQ(find(kTexDim2D), TextureID(1));
    EXPECT_EQ(source, kSourceBuiltin);
    EXPECT_EQ(find(kTexDimCube), TextureID::None);
    GetGlobalPropertySheet().SetTextureByID(name, TextureID(2), kTexDimCube);
    EXPECT_EQ(find(kTexDimCube), TextureID(2));
    sheet.SetTextureByID(name, TextureID(3));
    EXPECT_EQ(find(kTexDim2D), TextureID(3));
    EXPECT_EQ(sheet.GetTexEnvAnyDimension(name), &own);
}

TEST(TexEnv, BindingsTakeTheTexturesMatrix) {
    TexEnv texEnv;
    texEnv.SetScale(1.0000005f, 1);
    EXPECT_TRUE(texEnv.PrepareBinding(0, {}, nullptr).identityMatrix);
    texEnv.SetScale(2, 3);
    texEnv.SetOffset(0.5f, 0);
    texEnv.uvScale = {0.5f, 1};
    TextureStageBinding binding = texEnv.PrepareBinding(4, {}, nullptr);
    EXPECT_FALSE(binding.identityMatrix);
    EXPECT_EQ(binding.unit, 4);
    EXPECT_EQ(binding.matrix[0], 1);
    EXPECT_EQ(binding.matrix[5], 3);
    EXPECT_EQ(binding.matrix[12], 0.25f);
    EXPECT_EQ(binding.GetDimension(), kTexDim2D) << "an empty slot shows a flat texture";

    Matrix4x4f turned;
    turned.Get(0, 0) = 8;
    GetGlobalPropertySheet().SetFloatArray(FastPropertyName("_TurnedMatrix"), 16, turned.m);
    EXPECT_EQ(texEnv.PrepareBinding(0, FastPropertyName("_TurnedMatrix"), nullptr).matrix[0], 4);
}

TEST(ShaderErrors, ErrorsComeFirstAndEachOnce) {
    ShaderErrors errors;
    errors.AddError("odd", 1, true);
    EXPECT_FALSE(errors.HasErrors());
    for (int line : {40, 40, 12}) errors.AddError("wrong", line, false);
    EXPECT_TRUE(errors.HasErrors());
    std::string lines;
    for (const ShaderError& error : errors) lines += std::to_string(error.line) + ' ';
    EXPECT_EQ(lines, "12 40 1 ");
}
