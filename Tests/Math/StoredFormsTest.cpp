/*
 * Pins how math types are stored: the tree that describes their fields, the bytes they become, and
 * the state an object has after being read. DescribeType, Write and Read each pass a value through
 * the same kind of Transfer call, with a tree builder, a writer or a reader on the other side. A
 * renamed field or a changed version or flag therefore shows up in a string, and a changed layout
 * in the bytes. Reading also has duties beyond copying, which the curve and gradient tests cover.
 */
#include "Runtime/Math/AnimationCurve.h"
#include "Runtime/Math/BoneInfluence.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Gradient.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Transfer/MemoryCache.h"
#include "Runtime/Transfer/TypeTree.h"
#include "Runtime/Transfer/TypeTreeBuildTransfer.h"
#include <gmock/gmock.h>

using Bytes = SerializedBytes;

namespace {
/// Describes a type tree as "type name*version/flags {children}". Version 1 and flags 0 are left out.
std::string Describe(const TypeTree& node) {
    std::string text(node.type + " " + node.name);
    if (node.version != 1) text += "*" + std::to_string(node.version);
    // The aligned-child mark is left out of the text, so the expected strings don't show it on
    // parents.
    if (uint32_t flags = node.metaFlags & ~kHasAlignedChild) {
        char hex[16];
        snprintf(hex, sizeof hex, "/%x", flags);
        text += hex;
    }
    // The first child opens the brace and the last one closes it, so a node without children gets
    // none.
    for (size_t i = 0; i < node.children.size(); ++i)
        text += (i ? ", " : " {") + Describe(*node.children[i]) + (i + 1 == node.children.size() ? "}" : "");
    return text;
}
template <class T> std::string DescribeType() {
    TypeTree root;
    T value;
    TypeTreeBuildTransfer(root, &value, sizeof value).Transfer(value, "v");
    return Describe(root);
}

template <class T> Bytes Write(T value) {
    Bytes bytes;
    MemoryCacheWriter cache(bytes);
    StreamWriteTransfer transfer(cache);
    transfer.Transfer(value, "v");
    transfer.FinishWriting();
    return bytes;
}
template <class T> T Read(const Bytes& bytes) {
    T value;
    MemoryCacheReader cache(bytes);
    StreamReadTransfer transfer(cache, 0, bytes.size());
    transfer.Transfer(value, "v");
    // The reader must stop exactly at the end. Stopping early would mean that it expects fewer
    // fields than were written.
    EXPECT_EQ(transfer.GetPosition(), bytes.size());
    EXPECT_FALSE(transfer.IsOutOfBounds());
    return value;
}
} // namespace

TEST(StoredForms, OfMathTypes) {
    const std::string vector3 = "/200000 {float x/200000, float y/200000, float z/200000}";
    EXPECT_EQ(DescribeType<Vector2f>(), "Vector2f v/200000 {float x/200000, float y/200000}");
    EXPECT_EQ(DescribeType<Vector3f>(), "Vector3f v" + vector3);
    EXPECT_EQ(DescribeType<Quaternionf>(),
              "Quaternionf v/200000 {float x/200000, float y/200000, float z/200000, float w/200000}");
    EXPECT_EQ(DescribeType<Rectf>(), "Rectf v*2 {float x, float y, float width, float height}");
    EXPECT_EQ(DescribeType<AABB>(), "AABB v {Vector3f m_Center" + vector3 + ", Vector3f m_Extent" + vector3 + "}");
    EXPECT_EQ(DescribeType<ColorRGBAf>(),
              "ColorRGBA v/200000 {float r/200001, float g/200001, float b/200001, float a/200001}");
    // Both colour types are stored under the name ColorRGBA, so only the version, 1 for four
    // floats and 2 for one packed integer, tells them apart.
    EXPECT_EQ(DescribeType<ColorRGBA32>(), "ColorRGBA v*2 {unsigned int rgba/1}");
    EXPECT_EQ(DescribeType<AnimationCurve>(),
              "AnimationCurve v*2 {vector m_Curve/1 {Array Array/1 {int size/1, Keyframe data/1 {float time/1, float "
              "value/1, float inSlope/1, float outSlope/1}}}, int m_PreInfinity/1, int m_PostInfinity/1}");
    // Compares just the first key and the tail, not the repetitive fields between them.
    EXPECT_THAT(DescribeType<Gradient>(),
                testing::AllOf(testing::StartsWith("GradientNEW v {ColorRGBA key0*2/1 {unsigned int rgba/1}, "),
                               testing::EndsWith(", UInt16 atime7/1, UInt8 m_NumColorKeys/1, UInt8 "
                                                 "m_NumAlphaKeys/4001}")));
    // Array elements are separate fields, with the index as part of the name.
    EXPECT_THAT(DescribeType<BoneInfluence>(), testing::EndsWith("int boneIndex[2], int boneIndex[3]}"));
}

TEST(StoredForms, MatricesAreStoredRowByRow) {
    Matrix4x4f matrix;
    // Row 0, column 1 is the fifth float in memory but the second in the stored form, so writing
    // and reading must both swap rows and columns.
    matrix.Get(0, 1) = 7;
    EXPECT_EQ(matrix.m[4], 7);
    Bytes bytes = Write(matrix);
    ASSERT_EQ(bytes.size(), 64u);
    EXPECT_EQ(reinterpret_cast<float*>(bytes.data())[1], 7); // "e01"
    EXPECT_EQ(Read<Matrix4x4f>(bytes), matrix);
}

TEST(StoredForms, ColorsKeepTheirByteOrder) {
    // The tree calls this a single unsigned int, yet the bytes must come out as r, g, b, a.
    EXPECT_THAT(Write(ColorRGBA32{1, 2, 3, 4}), testing::ElementsAre(1, 2, 3, 4));
    EXPECT_EQ(Read<ColorRGBA32>({1, 2, 3, 4}), (ColorRGBA32{1, 2, 3, 4}));
}

TEST(StoredForms, ReadingACurveForgetsItsCache) {
    AnimationCurve stored;
    stored.AddKey({0, 1});
    stored.AddKey({1, 1});
    stored.preInfinity = CurveWrap::PingPong;
    Bytes bytes = Write(stored);
    AnimationCurve curve;
    curve.AddKey({0, 5});
    curve.AddKey({1, 5});
    // Evaluating before the read lets both functions remember the old curve, which is 5
    // throughout. If either kept that memory, the sum after the read would not be 1 + 1.
    EXPECT_EQ(curve.Evaluate(0.5f) + curve.EvaluateClamp(0.5f), 10);
    MemoryCacheReader cache(bytes);
    StreamReadTransfer(cache, 0, bytes.size()).Transfer(curve, "v");
    EXPECT_EQ(curve.Evaluate(0.5f) + curve.EvaluateClamp(0.5f), 2);
    EXPECT_EQ(curve.preInfinity, CurveWrap::PingPong);
    EXPECT_EQ(curve.GetKeys(), stored.GetKeys());
}

TEST(StoredForms, GradientsWithWrongKeyCountsAreRepaired) {
    Gradient stored;
    stored.keys[0] = {1, 2, 3, 4};
    stored.keys[1] = {5, 6, 7, 8};
    stored.colorTimes[0] = stored.alphaTimes[0] = 9;
    // Eight keys of 4 bytes, sixteen times of 2 and two counts of 1 make 66, rounded up to a
    // multiple of 4.
    EXPECT_EQ(Write(stored).size(), 68u);
    // Each row holds the stored colour and alpha counts, then the counts expected after reading,
    // which are kept between 2 and 8.
    for (auto [colors, alphas, expectedColors, expectedAlphas] :
         std::vector<std::array<uint8_t, 4>>{{2, 3, 2, 3}, {1, 2, 2, 2}, {2, 0, 2, 2}, {0, 1, 2, 2}, {9, 255, 8, 8}}) {
        stored.colorKeyCount = colors, stored.alphaKeyCount = alphas;
        Gradient gradient = Read<Gradient>(Write(stored));
        EXPECT_EQ(gradient.colorKeyCount, expectedColors);
        EXPECT_EQ(gradient.alphaKeyCount, expectedAlphas);
        // With fewer than two keys, key 0 is copied to key 1 and the first time becomes 0. Colour
        // and alpha are treated separately: counts of 1 and 2 replace the colour of key 1 but keep
        // its alpha. Counts above 8 are only lowered.
        EXPECT_EQ(gradient.keys[1].r, colors < 2 ? 1 : 5);
        EXPECT_EQ(gradient.keys[1].a, alphas < 2 ? 4 : 8);
        EXPECT_EQ(gradient.colorTimes[0], colors < 2 ? 0 : 9);
        EXPECT_EQ(gradient.alphaTimes[0], alphas < 2 ? 0 : 9);
    }
}
