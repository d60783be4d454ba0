/*
 * Checks how a property block packs values of several shapes into one float array, and that
 * colours are kept there in linear form.
 */
#include "Runtime/Shaders/PropertyBlock.h"
#include "Tests/Shaders/ShaderWorld.h"
#include <bit>

using PropertyBlocks = ShaderWorld;

TEST_F(PropertyBlocks, SettersReplaceInPlaceAndKeepShapes) {
    const Name a("_A"), b("_B");
    PropertyBlock block;
    block.SetFloat(a, 1);
    block.SetComponent(b, 4, 2, 5);
    block.SetFloat(a, 2);
    // _A takes index 0 and the four floats of _B follow, so component 2 lands at 1 + 2 = 3.
    EXPECT_THAT(block.GetView().values, ElementsAre(2, 0, 0, 5, 0));
    EXPECT_EQ(block.GetVector(a), nullptr);

    block.SetVector(a, {9, 9, 9, 9});
    block.SetTexture(b, kTexDim2D, TextureID(3));
    EXPECT_EQ(TakeReports(),
              std::vector<std::string>(2, "The material property is different from already stored property."));
    EXPECT_THAT(block.GetView().values, ElementsAre(2, 0, 0, 5, 0));

    block.SetTexture(a, kTexDimCube, TextureID(7)); // the shape of a float
    EXPECT_EQ(std::bit_cast<uint32_t>(*block.GetFloat(a)), 7u);
    EXPECT_EQ(block.GetView().properties[0].textureDimension, kTexDimCube);

    block.AddMatrix(b, Matrix4x4f());
    // The five floats stay; the matrix is appended at index 5, and Find tells it from the vector
    // of the same name by its shape.
    EXPECT_EQ(block.Find(b, 4, 4), &block.GetView().values[5]);
}

TEST_F(PropertyBlocks, ColorsAreLinearInside) {
    UseLinearColors();
    const Name name("_Color");
    PropertyBlock block;
    ColorRGBAf color;
    EXPECT_FALSE(block.GetColor(name, color));
    block.AddColor(name, {0.5f, 0, 0, 0});
    block.SetColorComponent(name, 4, 1, 0.5f);
    // Component 3 is alpha, which is stored unconverted.
    block.SetColorComponent(name, 4, 3, 0.5f);
    const auto linear = testing::FloatNear(0.21404f, 1e-5f);
    EXPECT_THAT(block.GetView().values, ElementsAre(linear, linear, 0, 0.5f));
    ASSERT_TRUE(block.GetColor(name, color));
    EXPECT_NEAR(color.r, 0.5f, 1e-4f);
}
