#include "Tests/Gles3/Gles3World.h"

TEST_F(Gles3World, ImmediateQuadsCoverWhatTheyShould) {
    DrawQuad(kRed, -1, -1, 0, 0);
    EXPECT_EQ(stats.triangles, 2);
    EXPECT_EQ(screen.GetPixel(8, 8), kRed);
    EXPECT_EQ(screen.GetPixel(24, 8), kBlack);
}

/// A column of each primitive over the whole width, in more vertices than one draw call takes. Every pixel has to be
/// covered, also where one call ends and the next begins.
TEST_F(Gles3World, LongImmediateListsLoseNothing) {
    constexpr int kColumns = 1500;
    auto at = [](int column) { return -1 + 2.f * float(column) / kColumns; };
    auto countCovered = [&] {
        std::vector<uint32_t> pixels = screen.GetPixels();
        return std::count(pixels.begin(), pixels.end(), kGreen);
    };

    device.ImmediateBegin(kPrimitiveTriangleStrip);
    SetImmediateColor(kGreen);
    for (int i = 0; i <= kColumns; ++i)
        for (float y : {-1.f, 1.f}) device.ImmediateVertex(at(i), y, 0);
    device.ImmediateEnd();
    EXPECT_EQ(countCovered(), 32 * 32);
    EXPECT_EQ(stats.drawCalls, 2);
    EXPECT_EQ(stats.triangles, 2 * kColumns);

    for (PrimitiveTopology topology : {kPrimitiveQuads, kPrimitiveTriangles}) {
        Restart(device);
        device.ImmediateBegin(topology);
        SetImmediateColor(kGreen);
        for (int i = 0; i < kColumns; ++i) {
            const Vector3f corners[] = {{at(i), -1, 0}, {at(i), 1, 0}, {at(i + 1), 1, 0}, {at(i + 1), -1, 0}};
            for (int corner : topology == kPrimitiveQuads ? std::vector{0, 1, 2, 3} : std::vector{0, 1, 2, 0, 2, 3})
                device.ImmediateVertex(corners[corner].x, corners[corner].y, 0);
        }
        device.ImmediateEnd();
        EXPECT_EQ(countCovered(), 32 * 32) << topology;
    }
}
