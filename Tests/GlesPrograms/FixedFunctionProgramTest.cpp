/*
 * Turns fixed-function state into shader programs and checks both that the generated text compiles
 * and that it computes the right colour. A test writes to inputs, which is the state the world
 * draws from, and then calls Draw for a colour or PrepareDraw for just the setup. The suite runs
 * once for ES 2 and once for ES 3. Expected colours have red in the lowest byte, and the last test
 * counts GL calls to check how programs are shared, forgotten and deleted.
 */
#include "Runtime/GfxDevice/FixedFunction/FixedFunction.h"
#include "Tests/GlesPrograms/GlesProgramWorld.h"

using testing::IsEmpty;

struct FixedFunctionProgram : testing::TestWithParam<int> {
    GlesProgramWorld world{GetParam()};
    // A reference into the world's state, so a change here takes effect with the next draw and
    // nothing has to be copied back.
    FixedFunctionInputs& inputs = world.state.fixedFunction;
    // Leaves a texture of a single pixel bound to the unit, so the sampled colour doesn't depend
    // on the coordinates.
    void AddTexture(int unit, uint32_t color, TextureDimension dimension = kTexDim2D) {
        GLuint texture;
        GLenum target = dimension == kTexDimCube ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D;
        gl.GenTextures(1, &texture);
        gl.ActiveTexture(GL_TEXTURE0 + GLenum(unit));
        gl.BindTexture(target, texture);
        gl.TexParameteri(target, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        for (int face = 0; face < (dimension == kTexDimCube ? 6 : 1); ++face)
            gl.TexImage2D(dimension == kTexDimCube ? GL_TEXTURE_CUBE_MAP_POSITIVE_X + GLenum(face) : GL_TEXTURE_2D, 0,
                          GL_RGBA, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &color);
        inputs.units[unit].dimension = dimension;
        inputs.units[unit].texGen = kTexGenNone;
        inputs.units[unit].colorCombiner = inputs.units[unit].alphaCombiner = 0x01010100; // times the texture
        // Grows to include the unit but doesn't shrink, so adding unit 0 again keeps later stages.
        inputs.stageCount = std::max(inputs.stageCount, unit + 1);
    }
};
INSTANTIATE_TEST_SUITE_P(OpenGLES, FixedFunctionProgram, testing::Values(2, 3), testing::PrintToStringParamName());

TEST_P(FixedFunctionProgram, EveryGeneratedTextCompiles) {
    static constexpr uint32_t kCombiners[] = {0x01010000, 0x02010101, 0x01090206, 0x010D030A, 0x01010403, 0x01010600,
                                              0x01010700, 0x01018200, 0x0101A301, 0x0101E102, 0x0403010F, 0x01020402};
    // The fixed seed gives the same 400 states on every run, so the number in a failure message
    // leads back to its state. Adding or removing a call of choose changes all states after it.
    unsigned random = 1;
    auto choose = [&](unsigned count) {
        random = random * 1664525 + 1013904223;
        return int(random >> 16) % int(count);
    };
    for (int i = 0; i < 400; ++i) {
        // Starts from the defaults, so nothing is left over from the previous state.
        inputs = {};
        inputs.lighting = choose(3) > 0;
        inputs.separateSpecular = choose(2);
        inputs.colorMaterial = uint8_t(choose(3));
        inputs.lightCount = choose(6);
        for (VertexLightType& type : inputs.lightTypes)
            type = choose(2) ? kVertexLightDirectional : VertexLightType(choose(3));
        inputs.vertexColorPresent = choose(2);
        inputs.topology = choose(4) ? kPrimitiveTriangles : kPrimitivePoints;
        inputs.alphaFunction = uint8_t(choose(9));
        inputs.stageCount = i < 100 ? i % 3 : choose(5); // no more than every device has varyings for
        for (int stage = 0; stage < inputs.stageCount; ++stage) {
            TextureUnitState& unit = inputs.units[stage];
            unit.dimension = choose(3) ? kTexDim2D : kTexDimCube;
            unit.texGen = choose(2) ? choose(6) : 0;
            unit.identityMatrix = choose(2);
            unit.projected = choose(2);
            unit.colorCombiner = kCombiners[choose(std::size(kCombiners))];
            unit.alphaCombiner = choose(2) ? unit.colorCombiner : kCombiners[choose(std::size(kCombiners))];
        }
        world.fog.mode = FogMode(choose(4));
        // Sets up the program without drawing; a failure would show as a report or a GL error.
        world.PrepareDraw();
        ASSERT_THAT(TakeReports(), IsEmpty()) << "state " << i;
        ASSERT_EQ(gl.GetError(), unsigned(GL_NO_ERROR)) << "state " << i;
    }
}

TEST_P(FixedFunctionProgram, ColorsTexturesAndAlphaTest) {
    inputs.color = {1, 0.5f, 0, 1};
    // 0.5 * 255 is rounded to 128, the 0x80 in the green byte.
    EXPECT_THAT(world.Draw(), IsColor(0xFF0080FF));
    inputs.vertexColorPresent = true;
    // The triangle's own vertex colour, green, replaces the one set above.
    EXPECT_THAT(world.Draw(), IsColor(0xFF00FF00));
    inputs.vertexColorPresent = false;

    AddTexture(0, 0x80FF8040);
    // Texture times colour: red 0x40 * 1 = 0x40, green 0x80 * 0.5 = 0x40, blue 0xFF * 0 = 0, alpha
    // 0x80 * 1 = 0x80.
    EXPECT_THAT(world.Draw(), IsColor(0x80004040));
    inputs.units[0].colorCombiner = 0x01020200; // the constant plus the previous colour
    inputs.units[0].constantColor = {0, 0.25f, 1, 0};
    // Red 0 + 1, green 0.25 + 0.5 = 0.75 or 0xBF, blue 1 + 0. Alpha has a combiner of its own,
    // which still multiplies by the texture, so it stays 0x80.
    EXPECT_THAT(world.Draw(), IsColor(0x80FFBFFF));

    // The alpha of 0x80 is about 0.502: it passes against 0.4, and against 0.6 it is rejected,
    // which leaves the black background.
    inputs.alphaFunction = uint8_t(CompareFunction::Greater);
    inputs.alphaReference = 0.4f;
    EXPECT_THAT(world.Draw(), IsColor(0x80FFBFFF));
    inputs.alphaReference = 0.6f;
    EXPECT_THAT(world.Draw(), IsColor(0xFF000000));
}

TEST_P(FixedFunctionProgram, CubeMapsWithAndWithoutMatrix) {
    for (TexGenMode mode : {kTexGenNone, kTexGenCubeReflect, kTexGenCubeNormal}) {
        AddTexture(0, 0xFF123456, kTexDimCube);
        // Has to follow AddTexture, which sets the mode back to none. All six faces have the same
        // colour, so any direction gives the same result.
        inputs.units[0].texGen = mode;
        EXPECT_THAT(world.Draw(), IsColor(0xFF123456)) << mode;
    }
}

TEST_P(FixedFunctionProgram, LightsAndMaterial) {
    inputs.lighting = true;
    inputs.colorMaterial = kColorMaterialNone;
    inputs.emission = {0.25f, 0, 0, 0};
    inputs.ambient = {0, 1, 0, 0};
    inputs.diffuse = {0, 0, 1, 1};
    inputs.specular = {0, 0, 0, 0};
    auto* vectors = world.device.GetBuiltinParamValues().vectors;
    vectors[BuiltinVector("glstate_lightmodel_ambient")] = {0.5f, 0.5f, 0.5f, 0};
    // Red is the emission, 0.25 or 0x40. Green is the ambient material times the ambient light, 1
    // * 0.5 or 0x80.
    EXPECT_THAT(world.Draw(), IsColor(0xFF008040)) << "no light yet";

    inputs.lightCount = 2;
    inputs.lightTypes[0] = kVertexLightDirectional;
    inputs.lightTypes[1] = kVertexLightPoint;
    for (int i = 0; i < 2; ++i) vectors[BuiltinVector("ulmar_LightColor0") + i] = {0.25f, 0.25f, 0.25f, 0};
    vectors[BuiltinVector("ulmar_LightPosition0")] = {0, 0, 1, 0};
    // The fourth component tells a position (1) from a direction (0). From this far away the point
    // light's rays arrive practically parallel to those of the first light.
    vectors[BuiltinVector("ulmar_LightPosition1")] = {0, 0, 1e6f, 1};
    EXPECT_THAT(world.Draw(), IsColor(0xFF808040)) << "a quarter from each";
}

TEST_P(FixedFunctionProgram, FogHidesWhatIsFar) {
    // The triangle lies at a depth of 0.5.
    world.state.worldMatrix.SetTranslate({0, 0, 0.5f});
    // Linear from 0 to 1, so a depth of 0.5 is half fogged: white mixed with blue gives 0x80 in
    // red and green and full blue.
    world.fog = {kFogLinear, {0, 0, 1, 1}, 2, 0, 1};
    EXPECT_THAT(world.Draw(), IsColor(0xFFFF8080));
    world.fog.mode = kFogExp; // exp(-2 * 0.5)
    // exp(-1) is about 0.368, and times 255 that is 94, or 0x5E.
    EXPECT_THAT(world.Draw(), IsColor(0xFFFF5E5E));
    // Squares the exponent, but 2 * 0.5 is 1, so the colour stays the same.
    world.fog.mode = kFogExp2;
    EXPECT_THAT(world.Draw(), IsColor(0xFFFF5E5E));
    world.fog.end = 0.00005f;
    EXPECT_EQ(GetFogParamsForPrograms(world.fog).w, 0) << "no division by nearly nothing";
}

TEST_P(FixedFunctionProgram, ProgramsAreMadeOnceAndAgainAfterClearing) {
    auto& programs = world.fixedFunctionPrograms;
    GLCallCounter calls;
    // Disabled and Always need no test in the shader and share a program; Less needs another. Both
    // use the same vertex shader, which makes 1 + 2 = 3 compilations.
    for (auto function : {CompareFunction::Disabled, CompareFunction::Less, CompareFunction::Always}) {
        inputs.alphaFunction = uint8_t(function);
        world.Draw();
    }
    EXPECT_EQ(programs.GetProgramCount(), 2u);
    EXPECT_EQ(programs.GetVertexShaderCount(), 1u);
    EXPECT_EQ(programs.GetFragmentShaderCount(), 2u);
    EXPECT_EQ(calls.Count("CompileShader"), 3);

    // Draws once before counting, so the next preparation finds its state already set.
    world.Draw();
    calls.Reset();
    world.PrepareDraw();
    EXPECT_EQ(calls.CountAll(), 1) << "only the matrix, or its block:\n" << calls.Describe();
    programs.ForgetAll();
    EXPECT_EQ(calls.Count("DeleteProgram") + calls.Count("DeleteShader"), 0) << "the names may be in use again";
    world.Draw();
    // The program had to be made anew, with one vertex and one fragment shader, and these are what
    // Clear deletes below.
    EXPECT_EQ(programs.GetProgramCount(), 1u);
    programs.Clear();
    EXPECT_EQ(calls.Count("DeleteProgram"), 1);
    EXPECT_EQ(calls.Count("DeleteShader"), 2);
}
