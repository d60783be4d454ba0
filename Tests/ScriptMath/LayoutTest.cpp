/*
 * Converts engine math values to their script counterparts and compares them part by part, so that
 * a field out of place in either type shows up. A second test reaches script fields through their
 * registered names, as stored data does.
 */
#include "Runtime/Scripting/MathConversion.h"
#include "ScriptApi/Math/RegisterMathTypes.h"
#include "Tests/ScriptMath/Support.h"

// Values cross to the engine as bytes, and arrays of them as one block.
TEST(ScriptMathLayout, MatchesTheEngines) {
    EXPECT_THAT(ToScript(Vector2f{1, 2}), Is(UlmarEngine::Vector2{1, 2}));
    EXPECT_THAT(ToScript(Vector3f{1, 2, 3}), Is(UlmarEngine::Vector3{1, 2, 3}));
    EXPECT_THAT(ToScript(Vector4f{1, 2, 3, 4}), Is(UlmarEngine::Vector4{1, 2, 3, 4}));
    EXPECT_THAT(ToScript(Quaternionf{1, 2, 3, 4}), Is(UlmarEngine::Quaternion{1, 2, 3, 4}));
    EXPECT_THAT(ToScript(ColorRGBAf{1, 2, 3, 4}), Is(UlmarEngine::Color{1, 2, 3, 4}));
    EXPECT_EQ(ToScript(ColorRGBA32{1, 2, 3, 4}).ToString(), "#01020304");
    EXPECT_THAT(ToScript(Rectf{1, 2, 3, 4}), Is(UlmarEngine::Rect{1, 2, 3, 4}));
    // The engine's box holds half sizes while the Bounds constructor takes full ones, so 4, 5, 6
    // becomes 8, 10, 12.
    EXPECT_THAT(ToScript(AABB{{1, 2, 3}, {4, 5, 6}}), Is(UlmarEngine::Bounds({1, 2, 3}, {8, 10, 12})));
    EXPECT_THAT(ToScript(Ray{{1, 2, 3}, {0, 1, 0}}).direction(), Is(UlmarEngine::Vector3{0, 1, 0}));
    EXPECT_EQ(ToScript(Plane{{0, 1, 0}, 4}).distance(), 4);
    Matrix4x4f matrix;
    // Row 1, column 3 on both sides; a transposed layout would put the 7 in m31.
    matrix.Get(1, 3) = 7;
    EXPECT_EQ(ToScript(matrix).m13, 7);
}

TEST(ScriptMathLayout, FieldsHaveTheirStoredNames) {
    UlmarEngine::RegisterMathTypes();
    const Script::Type* type = Script::Type::Find("UlmarEngine.Rect");
    ASSERT_NE(type, nullptr);
    UlmarEngine::Rect rect{1, 2, 3, 4};
    // The registered name differs from the C++ member, width.
    type->FindField("m_Width")->Set(&rect, 7.0f);
    EXPECT_EQ(rect.width, 7);
    EXPECT_EQ(Script::Type::Find("UlmarEngine.Bounds")->fields.size(), 2u);
}
