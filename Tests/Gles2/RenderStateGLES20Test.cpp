/*
 * Checks how the device for OpenGL ES 2 turns its state into calls of the library: what it skips
 * as already set, what it must send again, and how states combine. Some tests count calls, others
 * ask the library for its values or look at pixels. InvalidateState and Clear matter most here,
 * because after them the remembered state no longer tells what the library has.
 */
#include "Tests/Gles2/Gles2World.h"

using RenderStateGLES20 = Gles2World;

TEST_F(RenderStateGLES20, NothingIsSentTwice) {
    GfxBlendState blending;
    blending.srcBlend = BlendMode::SrcAlpha;
    blending.dstBlend = BlendMode::OneMinusSrcAlpha;
    blending.renderTargetWriteMask = kWriteRed | kWriteAlpha;
    GfxStencilState stencil;
    stencil.stencilEnable = true;
    // Sets the same values through newly requested state objects each time, so the tests below
    // cover the creation of states as well as the setting.
    auto setAll = [&] {
        device.SetBlendState(device.CreateBlendState(blending), 0.5f);
        device.SetDepthState(device.CreateDepthState({true, CompareFunction::Less}));
        device.SetStencilState(device.CreateStencilState(stencil), 3);
        device.SetRasterState(device.CreateRasterState({CullMode::Front, 1, 2}));
        device.SetNormalizationBackface(kNormalsNormalize, true);
        device.SetUserBackfaceMode(true);
        device.SetScissorRect({1, 2, 3, 4});
    };
    GLCallCounter calls;
    setAll();
    // Shows that the counter sees these calls at all; without it the zero below would prove
    // nothing.
    EXPECT_GT(calls.CountAll(), 10);
    calls.Reset();
    setAll();
    EXPECT_EQ(calls.CountAll(), 0) << calls.Describe();

    // Other objects with the same values cost nothing either.
    calls.Reset();
    blending.alphaTest = CompareFunction::Greater; // done by shaders
    // The reference value changes from 0.5 to 0.25 as well. Like the alpha test it belongs to the
    // shaders, so the library must hear of neither.
    device.SetBlendState(device.CreateBlendState(blending), 0.25f);
    device.SetRasterState(device.CreateRasterState({CullMode::Front, 1, 2}));
    EXPECT_EQ(calls.CountAll(), 0) << calls.Describe();

    device.InvalidateState();
    calls.Reset();
    setAll();
    EXPECT_GT(calls.CountAll(), 10) << "all state is sent again, since what the library has is unknown";
}

TEST_F(RenderStateGLES20, SomeBlendOperationsNeedTheDevice) {
    for (bool hasMinMax : {false, true}) {
        gGraphicsCaps.hasBlendMinMax = hasMinMax;
        GfxBlendState state;
        state.srcBlendAlpha = BlendMode::Zero;
        // Each pass starts from the default operation, so the equation read below comes from this
        // pass.
        device.SetBlendState(device.CreateBlendState(state), 0);
        state.blendOp = BlendOp::Min;
        device.SetBlendState(device.CreateBlendState(state), 0);
        GLint equation = 0;
        gl.GetIntegerv(GL_BLEND_EQUATION_RGB, &equation);
        // Without the capability the request for the minimum must leave the equation at adding,
        // and not raise an error that the destructor would find.
        EXPECT_EQ(equation, hasMinMax ? GL_MIN_EXT : GL_FUNC_ADD);

        state.blendOp = BlendOp(20); // a logical operation, which no device here has
        device.SetBlendState(device.CreateBlendState(state), 0);
        GLint after = 0;
        gl.GetIntegerv(GL_BLEND_EQUATION_RGB, &after);
        EXPECT_EQ(after, equation);
    }
}

TEST_F(RenderStateGLES20, EachFlagReversesTheWindingOrder) {
    for (bool user : {true, false})
        for (bool mirrored : {true, false}) {
            device.SetUserBackfaceMode(user);
            device.SetNormalizationBackface(kNormalsKeep, mirrored);
            GLint face = 0;
            gl.GetIntegerv(GL_FRONT_FACE, &face);
            // Two reversals cancel out. With both flags or neither, clockwise faces are the front,
            // as MakeQuad needs; with one flag, counter-clockwise ones are.
            EXPECT_EQ(face, user == mirrored ? GL_CW : GL_CCW);
        }
}

TEST_F(RenderStateGLES20, ClearingIgnoresMasksAndTests) {
    GfxBlendState noColor;
    noColor.renderTargetWriteMask = 0;
    GfxStencilState stencil;
    stencil.stencilEnable = true;
    stencil.writeMask = 0;
    stencil.stencilFuncFront = stencil.stencilFuncBack = CompareFunction::Equal;
    const DeviceBlendState* blendState = device.CreateBlendState(noColor);
    device.SetBlendState(blendState, 0);
    device.SetDepthState(device.CreateDepthState({false, CompareFunction::Never}));
    device.SetStencilState(device.CreateStencilState(stencil), 1);
    // The states set above would block every write: no colour channel, a depth test that fails, a
    // stencil mask of 0. Clearing must still write blue, the depth 0.5 and the stencil value 7,
    // which the draws below depend on.
    device.Clear(kClearAll, {0, 0, 1, 1}, 0.5f, 7);
    EXPECT_EQ(screen.GetPixel(0, 0), kBluePixel);

    DrawQuad(kRed);
    EXPECT_EQ(screen.GetPixel(0, 0), kRedPixel) << "clearing has disabled the tests and opened the colour mask";
    // This is the object that was set before the clear. If the device compared only with the last
    // object it was given, it would skip the call and green would appear.
    device.SetBlendState(blendState, 0);
    DrawQuad(kGreen);
    EXPECT_EQ(screen.GetPixel(0, 0), kRedPixel) << "the same state is sent again";

    device.SetBlendState(device.CreateBlendState({}), 0);
    // The reference 7 equals the cleared stencil value, so from here only the depth decides.
    device.SetStencilState(device.CreateStencilState(stencil), 7);
    device.SetDepthState(device.CreateDepthState({false, CompareFunction::Less}));
    DrawQuad(kGreen, 1, 0.5f); // at a depth of 0.75, behind the cleared 0.5
    EXPECT_EQ(screen.GetPixel(0, 0), kRedPixel);
    // The depth -0.5 becomes (-0.5 + 1) / 2 = 0.25, which is less than the cleared 0.5. The failed
    // draw before it has left that value in place, as this state writes no depth.
    DrawQuad(kGreen, 1, -0.5f);
    EXPECT_EQ(screen.GetPixel(0, 0), kGreenPixel);
}

TEST_F(RenderStateGLES20, ScissorIsDisabledEvenIfItsStateIsUnknown) {
    device.SetScissorRect({0, 0, 4, 4});
    EXPECT_TRUE(device.IsScissorEnabled());
    DrawQuad(kRed);
    EXPECT_EQ(screen.GetPixel(3, 3), kRedPixel);
    EXPECT_EQ(screen.GetPixel(4, 4), kBlackPixel);

    device.InvalidateState();
    // The device can't rely on its own record here. If it took the unknown state for disabled and
    // sent nothing, the old rectangle would still cut off the pixel (4, 4).
    device.DisableScissor();
    EXPECT_FALSE(device.IsScissorEnabled());
    device.SetViewport({0, 0, 32, 32});
    DrawQuad(kGreen);
    EXPECT_EQ(screen.GetPixel(4, 4), kGreenPixel);
}

TEST_F(RenderStateGLES20, MatricesInAnyOrder) {
    Matrix4x4f projection, view;
    // A scale and a translation show a wrong order of factors: projection * view moves x by 0.5,
    // view * projection by 0.25.
    projection.SetScale({2, 1, 1});
    view.SetTranslate({0.25f, 0, 0});
    device.SetViewMatrix(view);
    device.SetProjectionMatrix(projection);
    EXPECT_EQ(device.GetBuiltinParamValues().ViewProjection(), projection * view);
    // Any matrix would do as the world matrix; the scale is used again so that the order matters
    // here too.
    device.SetWorldMatrix(projection);
    Matrix4x4f worldView;
    device.GetWorldViewMatrix(worldView);
    EXPECT_EQ(worldView, view * projection);
    // The view is the same as before, and even so the world matrix is reset. Callers have to set
    // the world matrix after the view.
    device.SetViewMatrix(view);
    EXPECT_EQ(device.GetWorldMatrix(), Matrix4x4f()) << "a new view makes the world matrix the identity";
}

TEST_F(RenderStateGLES20, FourLights) {
    // Points into the live values of the device, so the checks below see each change without
    // asking again.
    auto* colors = device.GetBuiltinParamValues().vectors + BuiltinVector("ulmar_LightColor0");
    GfxVertexLight light;
    light.color = {1, 1, 1, 1};
    // The indices 4 and -1 are out of range and must be ignored; otherwise the vector behind the
    // four colours would change.
    for (int i : {0, 1, 2, 3, 4, -1}) device.SetLight(i, light);
    EXPECT_EQ(colors[3].x, 1);
    EXPECT_EQ(colors[4].x, 0);
    // The argument is the first light to turn off. Thus 6 changes nothing, and 1 clears the lights
    // 1 to 3 but keeps light 0.
    device.DisableLights(6);
    EXPECT_EQ(colors[3].x, 1);
    device.DisableLights(1);
    EXPECT_EQ(colors[0].x, 1);
    EXPECT_EQ(colors[1].x, 0);
}
