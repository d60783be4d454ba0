/*
 * Checks that render states are shared: a description seen before returns the existing object, and
 * a different one creates a new object.
 */
#include "Tests/Support/TestGfxDevice.h"
#include <cmath>
#include <gmock/gmock.h>
#include <set>

TEST(RenderStates, EqualDescriptionsGiveTheSameObject) {
    TestGfxDevice device;
    GfxBlendState blend;
    const DeviceBlendState* first = device.CreateBlendState(blend);
    EXPECT_EQ(device.CreateBlendState(blend), first);
    EXPECT_EQ(first->description, blend);

    // Each change alters one field of a default description, so six changes and the first object
    // make seven. A field left out of the comparison would make the set smaller.
    std::set<const DeviceBlendState*> objects = {first};
    auto change = [&](auto member, auto value) {
        GfxBlendState other;
        other.*member = value;
        objects.insert(device.CreateBlendState(other));
    };
    change(&GfxBlendState::srcBlend, BlendMode::SrcAlpha);
    change(&GfxBlendState::dstBlendAlpha, BlendMode::SrcAlpha);
    change(&GfxBlendState::blendOpAlpha, BlendOp::Max);
    change(&GfxBlendState::renderTargetWriteMask, 7);
    change(&GfxBlendState::alphaTest, CompareFunction::Greater);
    change(&GfxBlendState::alphaToMask, 1);
    EXPECT_EQ(objects.size(), 7u);
    EXPECT_EQ(device.CreateBlendState({}), first);
}

TEST(RenderStates, DepthBiasesOfNaNFindTheSameState) {
    RenderStateCache<DeviceRasterState> states;
    // NaN is unequal to itself, and -0 equals 0 with different bits. Neither may add a state when
    // asked for again, so the count stays at three.
    auto* flat = states.Get({CullMode::Off, 0, 0});
    auto* broken = states.Get({CullMode::Off, NAN, 0});
    auto* steep = states.Get({CullMode::Off, 1, 0});
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(states.Get({CullMode::Off, -0.f, 0}), flat);
        EXPECT_EQ(states.Get({CullMode::Off, NAN, 0}), broken);
        EXPECT_EQ(states.Get({CullMode::Off, 1, -0.f}), steep);
    }
    EXPECT_EQ(states.GetCount(), 3u);
}
