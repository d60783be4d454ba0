/*
 * Checks the parts of a graphics device that do not depend on a graphics library: its matrices,
 * lights, texture IDs, statistics and simple shapes, and the way devices are created and replaced.
 * The tests work on a device that notes its calls and draws, and compare those notes or the shader
 * values the device has filled in. Some state is global, such as callbacks, registered functions
 * and the current device. Tests that change it put it back, so that the next one starts without
 * it.
 */
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunction.h"
#include "Runtime/GfxDevice/FramePresent.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/PluginEvents.h"
#include "Runtime/GfxDevice/TextureIdMap.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TestGfxDevice.h"
#include <cmath>
#include <gmock/gmock.h>

using testing::Each;
using testing::ElementsAre;

struct GfxDeviceTest : testing::Test {
    TestGfxDevice device;
    // Refers to values inside the device, which therefore has to be declared first.
    BuiltinShaderParamValues& values = device.GetBuiltinParamValues();
};

// An odd number of negative scales mirrors a mesh and turns its faces round, hence the second 1 in
// the first call. Type 3 asks for another normalization and leaves the winding alone.
TEST_F(GfxDeviceTest, TransformTypesSetNormalizationAndWinding) {
    device.SetWorldMatrixAndType({}, kUniformScaleTransform | kOddNegativeScaleTransform);
    device.SetWorldMatrixAndType({}, 3);
    EXPECT_THAT(device.TakeCalls(), ElementsAre("SetWorldMatrix", "SetNormalizationBackface 1 1", "SetWorldMatrix",
                                                "SetNormalizationBackface 3 0"));
}

// Asking twice for the inversion must not flip the matrix back, and switching it off must restore
// the first sign. The shader's _ProjectionParams.x has to change along with it.
TEST_F(GfxDeviceTest, InvertsTheProjectionOnce) {
    Matrix4x4f projection;
    projection.SetPerspective(60, 1, 1, 10);
    device.SetProjectionMatrix(projection);
    for (bool invert : {true, true, false}) {
        device.SetInvertProjectionMatrix(invert);
        EXPECT_EQ(values.Projection().Get(1, 1), projection.Get(1, 1) * (invert ? -1 : 1));
        EXPECT_EQ(values.vectors[BuiltinVector("_ProjectionParams")].x, invert ? -1 : 1);
    }
}

// A freed ID stays used up, so that an old reference cannot meet a new texture. Setting a native
// texture again replaces the first one, 7 by 8. An ID without a texture gives 0, and erasing
// reports whether there was something to erase.
TEST_F(GfxDeviceTest, TextureIDsAreNeverReusedAndMapToNativeTextures) {
    TextureID first = device.CreateTextureID(), second = device.CreateTextureID();
    EXPECT_EQ(uint64_t(second), uint64_t(first) + 1);
    device.FreeTextureID(second);
    EXPECT_NE(device.CreateTextureID(), second);

    EXPECT_EQ(device.GetNativeTextureID(first), 0u);
    device.UpdateExternalTexture(first, 7);
    device.UpdateExternalTexture(first, 8);
    EXPECT_EQ(device.GetNativeTextureID(first), 8u);
    EXPECT_TRUE(EraseNativeTexture(first));
    EXPECT_FALSE(EraseNativeTexture(first));
    EXPECT_EQ(FindNativeTexture(first), 0u);
}

// A device that draws directly refuses the calls meant for a recording one. It reports them and
// goes on.
TEST_F(GfxDeviceTest, OnlyTheClientRecords) {
    device.RecordSetColor({}, nullptr);
    device.SetShadersMainThread(nullptr, nullptr);
    EXPECT_THAT(TakeReports(),
                ElementsAre("GfxDevice does not support recording",
                            "Don't call SetShadersMainThread on threadable device! Use GraphicsHelper instead"));
}

// Has no expectations: the calls themselves are the test. They walk the list of buffers after one
// has been deleted, and would reach freed memory if it were still listed.
TEST_F(GfxDeviceTest, DeletedBuffersLeaveTheListOfLiveOnes) {
    VBO *first = device.CreateVBO(), *second = device.CreateVBO();
    device.DeleteVBO(first);
    device.MarkAllVBOsLost();
    device.RecreateAllVBOs();
    device.DeleteVBO(second);
}

TEST_F(GfxDeviceTest, FacesOfImmediateShapesPointOutwards) {
    device.ImmediateShape(0, 0, 0, 1, GfxDevice::kShapeCube);
    device.ImmediateShape(1, 2, 3, 2, GfxDevice::kShapeDodecahedron);
    // There is no shape with this number. It has to be reported without a draw, which is why two
    // draws are expected after three calls.
    device.ImmediateShape(0, 0, 0, 1, GfxDevice::Shape(2));
    EXPECT_THAT(TakeReports(), ElementsAre("Unknown ImmediateShape"));
    ASSERT_EQ(device.draws.size(), 2u);

    // The first three corners of a face give its normal, which must point away from the centre of
    // the shape. The number of corners is the step from one face to the next: 4 for quads, 3 for
    // triangles.
    auto allPointOutwards = [&](const TestGfxDevice::Draw& draw, const Vector3f& center, int corners) {
        for (uint32_t i = 0; i < draw.vertexCount; i += uint32_t(corners)) {
            Vector3f a = draw.GetPosition(int(i)), b = draw.GetPosition(int(i) + 1), c = draw.GetPosition(int(i) + 2);
            if (Dot(Cross(b - a, c - a), a - center) <= 0) return false;
        }
        return true;
    };
    // Six faces with four corners of their own make 24 vertices. With a size of 1, each coordinate
    // is 1 or -1, so the size is half an edge.
    const auto& cube = device.draws[0];
    EXPECT_EQ(cube.vertexCount, 24u);
    EXPECT_TRUE(allPointOutwards(cube, {}, 4));
    for (int i = 0; i < 24; ++i)
        for (int axis = 0; axis < 3; ++axis) EXPECT_EQ(std::abs(cube.GetPosition(i)[axis]), 1);
    // Twelve pentagons of three triangles each make 108 vertices. All corners must be equally far
    // from the centre, at a distance that grows with the size of 2.
    const auto& ball = device.draws[1];
    EXPECT_EQ(ball.vertexCount, 108u);
    EXPECT_TRUE(allPointOutwards(ball, {1, 2, 3}, 3));
    for (int i = 0; i < 108; ++i) EXPECT_NEAR(Magnitude(ball.GetPosition(i) - Vector3f(1, 2, 3)), 2 * 1.258408f, 2e-3f);
}

// The view moves by -10 along z, so the point light at z = 3 is stored at -7, with a w of 1. The
// last number of its attenuation is the square of the range, 5 * 5 = 25, and the first two are
// those of a light without a cone.
TEST_F(GfxDeviceTest, LightsAreStoredInViewSpace) {
    values.View().SetTranslate({0, 0, -10});
    GfxVertexLight light;
    light.position = {1, 2, 3};
    light.range = 5;
    light.quadraticAttenuation = 0.5f;
    light.type = kVertexLightPoint;
    SetupFixedFunctionLight(values, 3, light);
    EXPECT_EQ(values.vectors[BuiltinVector("ulmar_LightPosition3")], Vector4f(1, 2, -7, 1));
    EXPECT_EQ(values.vectors[BuiltinVector("ulmar_SpotDirection3")], Vector4f(0, 0, 1, 0));
    EXPECT_EQ(values.vectors[BuiltinVector("ulmar_LightAtten3")], Vector4f(-1, 1, 0.5f, 25));

    // The position now counts as a direction. It is stored negated and with a w of 0, so the
    // movement of the view does not touch it.
    light.type = kVertexLightDirectional;
    SetupFixedFunctionLight(values, 0, light);
    EXPECT_EQ(values.vectors[BuiltinVector("ulmar_LightPosition0")], Vector4f(-1, -2, -3, 0));

    // An angle of 90 degrees reaches 45 to each side. x is the cosine of 45 degrees, and y is 1
    // divided by the difference between the cosines of 22.5 and 45 degrees, about 4.61, which
    // gives the fade towards the edge of the cone.
    light.type = kVertexLightSpot;
    light.spotDirection = {0, 0, 1};
    light.spotAngle = 90;
    SetupFixedFunctionLight(values, 7, light);
    EXPECT_EQ(values.vectors[BuiltinVector("ulmar_SpotDirection7")], Vector4f(0, 0, -1, 0));
    const Vector4f& attenuation = values.vectors[BuiltinVector("ulmar_LightAtten7")];
    EXPECT_FLOAT_EQ(attenuation.x, std::sqrt(0.5f));
    EXPECT_NEAR(attenuation.y, 1 / (0.9238795f - 0.7071068f), 1e-4f);
}

// Offers two targets more than there is room for, and expects the list to be cut off instead of
// overrun.
TEST_F(GfxDeviceTest, DrawsIntoFourTexturesAtMost) {
    RenderTexture* const textures[kMaxRenderTargets + 2] = {};
    device.SetActiveRenderTextures(textures);
    EXPECT_EQ(device.GetActiveRenderTextures().size(), size_t(kMaxRenderTargets));
}

// Unit 7 is the last with a matrix. Unit 8 still gets its texture, but no SetTextureTransform
// follows.
TEST_F(GfxDeviceTest, OnlyTheFirstEightUnitsGetATextureMatrix) {
    TextureStageBinding binding;
    binding.textureID = TextureID(5);
    binding.dimension = kTexDimCube;
    binding.texGen = kTexGenCubeReflect;
    SetFixedFunctionTextureStage(7, 7, binding);
    SetFixedFunctionTextureStage(8, 8, binding);
    EXPECT_THAT(device.TakeCalls(),
                ElementsAre("SetTexture 2 7 5 4", "SetTextureTransform 7 4 4 0", "SetTexture 2 8 5 4"));
}

// The first call must leave the matrix as it is, so the second starts from the identity as well.
// That one flips y and maps depth by z * 0.5 + 0.5, so -1 becomes 0 and 1 stays 1.
TEST(FixedFunction, ProjectionsAreConvertedToADepthRangeFromZeroToOne) {
    Matrix4x4f projection;
    AdjustProjectionForZeroToOneDepth(projection, true, true);
    EXPECT_EQ(projection, Matrix4x4f());
    AdjustProjectionForZeroToOneDepth(projection, false, true);
    EXPECT_EQ(projection.m[5], -1);
    EXPECT_EQ(projection.m[10], 0.5f);
    EXPECT_EQ(projection.m[14], 0.5f);
}

// The snapshot is taken between the two batches. The live count therefore reaches 40 vertices,
// while the restored one has 20.
TEST_F(GfxDeviceTest, StatisticsHaveASnapshot) {
    device.AddBatchingStats(10, 20, 3);
    device.BeginFrameTiming();
    device.EndFrameTiming();
    float renderTime = device.GetFrameStats().renderTime;
    EXPECT_GE(renderTime, 0);
    EXPECT_LT(renderTime, 1);

    device.AddBatchingStats(10, 20, 3);
    EXPECT_EQ(device.GetLiveStats().batchedVertices, 40);
    EXPECT_EQ(device.RestoreFrameStats().batchedVertices, 20);
    // Clears the counters but keeps the measured time, which would otherwise be lost before it can
    // be shown.
    device.ResetFrameStats();
    EXPECT_EQ(device.GetLiveStats().batches, 0);
    EXPECT_EQ(device.GetLiveStats().renderTime, renderTime);
}

// 100 * 50 pixels at 12 bytes make 60000 when the other limits are given as -1. With all of them
// given, a pixel takes 2 * 8 + 1 * 4 = 20 bytes, and 100 pixels take 2000.
TEST(GfxDeviceStats, CountsTheBytesOfTheScreensBuffers) {
    GfxDeviceStats stats;
    EXPECT_EQ(stats.GetScreenBytes(), 49152);
    stats.SetLimits(100, 50, -1, -1, -1, -1);
    EXPECT_EQ(stats.GetScreenBytes(), 60000);
    stats.SetLimits(10, 10, 2, 8, 1, 4);
    EXPECT_EQ(stats.GetScreenBytes(), 2000);
}

// The callback captures nothing, so it leaves its copy of the statistics here.
static UlmarFrameStats s_Presented;

// Times from the player and counts from the device must arrive together in one set of statistics.
TEST_F(GfxDeviceTest, PresentsWithTheFramesStatistics) {
    SetPresentCallback([](const UlmarFrameStats& stats) { s_Presented = stats; });
    gPlayerFrameTimes.animation = 6;
    gPlayerFrameTimes.fixedSteps = 8;
    device.GetLiveStats().cameraTicks = 5;
    device.GetLiveStats().AddDrawCall(12, 24);
    EnginePresentFrame();
    // Presenting has to work without a callback too. The times are global and are cleared
    // afterwards for the tests that follow.
    SetPresentCallback(nullptr);
    EnginePresentFrame();
    gPlayerFrameTimes = {};
    EXPECT_EQ(s_Presented.animation, 6u);
    EXPECT_EQ(s_Presented.fixedSteps, 8u);
    EXPECT_EQ(s_Presented.cameras, 5u);
    EXPECT_EQ(s_Presented.triangles, 12);
}

// A plugin may change the state of the graphics library behind the device's back, so the device
// forgets what it knows on both sides of the event. The first plugin has no function and must be
// passed over. Event 43 finds no plugins and causes no further InvalidateState.
TEST(PluginEvents, TheDeviceDropsItsStateBeforeAndAfterThem) {
    static int s_Event;
    IssuePluginEvent(1); // ignored, as there is no device
    GetRenderPlugins() = {{}, {[](int eventID) { s_Event = eventID; }}};
    TestGfxDevice device;
    device.IssuePluginEvent(42);
    GetRenderPlugins().clear();
    device.IssuePluginEvent(43);
    EXPECT_EQ(s_Event, 42);
    EXPECT_THAT(device.TakeCalls(), ElementsAre("InvalidateState", "InvalidateState"));
}

// One kind of device is registered, and the other numbers must be refused without leaving a device
// behind. The test deletes the device itself and then takes back the registration, which would
// otherwise outlast it.
TEST(DeviceCreation, TheShellChoosesTheLibrary) {
    RegisterGfxDeviceKind(kGfxRendererOpenGLES30,
                          []() -> GfxDevice* { return new TestGfxDevice(kGfxRendererOpenGLES30); });
    for (int api : {0, 1, 2, 5}) EXPECT_FALSE(InitializeGfxDevice(api)) << api;
    EXPECT_FALSE(HasGfxDevice());
    ASSERT_TRUE(InitializeGfxDevice(kRenderingAPIOpenGLES3));
    EXPECT_EQ(GetGfxDevice().GetRenderer(), kGfxRendererOpenGLES30);
    EXPECT_EQ(&GetExecutingGfxDevice(), &GetGfxDevice());
    delete &GetGfxDevice();
    RegisterGfxDeviceKind(kGfxRendererOpenGLES30, nullptr);
}

// The client is the current device while the worker does the drawing. The worker is made with new
// because DestroyExecutingGfxDevice is what ends it.
TEST(DeviceCreation, ADeviceMayRunBehindAnother) {
    auto* worker = new TestGfxDevice;
    TestGfxDevice client;
    SetExecutingGfxDevice(worker);
    EXPECT_EQ(&GetExecutingGfxDevice(), worker);
    EXPECT_EQ(&GetGfxDevice(), &client);
    EXPECT_TRUE(IsGfxDeviceThread());
    DestroyExecutingGfxDevice();
    SetGfxDevice(&client);
    EXPECT_EQ(&GetExecutingGfxDevice(), &client);
    // Now the client is also the executing device. It lives on the stack, so this call must not
    // delete it.
    DestroyExecutingGfxDevice();
}

static std::string s_Recreated;

// The functions are registered in the reverse order, yet shaders must come back before render
// textures. A mask of 0 recreates nothing, so each name appears once.
TEST(DeviceCreation, ResourcesComeBackInOrder) {
    RegisterGraphicsResources(kRenderTextureResources, [] { s_Recreated += "render textures "; });
    RegisterGraphicsResources(kShaderResources, [] { s_Recreated += "shaders "; });
    RecreateGraphicsResources(0);
    RecreateGraphicsResources(kAllGraphicsResources); // no function is registered for textures
    EXPECT_EQ(s_Recreated, "shaders render textures ");
    RegisterGraphicsResources(kRenderTextureResources, nullptr);
    RegisterGraphicsResources(kShaderResources, nullptr);
}

// All other requirements are met from the start, so the stencil in the depth texture alone decides
// between the two results.
TEST(GraphicsCaps, DeferredLightingNeedsStencilInItsDepthTexture) {
    GraphicsCaps caps;
    caps.shaderLevel = 30;
    caps.hasRenderToTexture = caps.hasTwoSidedStencil = caps.supportsRenderTextureFormat[kRTFormatDepth] = true;
    UpdateDeferredLightingCap(caps);
    EXPECT_FALSE(caps.hasDeferredLighting);
    caps.depthTextureHasStencil = true;
    UpdateDeferredLightingCap(caps);
    EXPECT_TRUE(caps.hasDeferredLighting);
}
