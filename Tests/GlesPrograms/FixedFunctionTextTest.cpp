/*
 * Checks the shader texts generated for fixed-function state, mostly by exact comparison. A test
 * changes the fixture's inputs, Build turns them into a state, and two generators turn that state
 * into a vertex and a fragment shader for GLSL version 200 or 300. The combiner test goes a level
 * deeper and writes single combiner lines from packed words. The last test feeds pairs of states
 * to the three key comparisons that tell which states can share a shader or a program. Some tests
 * also set gGraphicsCaps, a global on which the results depend.
 */
#include "Runtime/GfxDevice/gles/Programs/FixedFunctionText.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/Programs/TextureCombinerText.h"
#include "Runtime/GfxDevice/gles/State/DeviceStateGLES.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// Build reads the inputs anew at each call and returns a separate state, so a state kept from
// before doesn't follow later changes to the inputs.
struct FixedFunctionText : testing::Test {
    // With a vertex colour the shader reads the attribute _glesColor; without one it reads the
    // uniform _glesFFColor, as the second test expects.
    FixedFunctionText() { inputs.vertexColorPresent = true; }
    // The capabilities are global, so a flag set by one test would change the texts of the next
    // without this reset.
    ~FixedFunctionText() override { gGraphicsCaps = {}; }
    FixedFunctionState Build(FogMode fog = kFogDisabled) { return BuildFixedFunctionState(inputs, fog); }
    FixedFunctionInputs inputs;
};

TEST_F(FixedFunctionText, TheSmallestProgramPassesTheColorOn) {
    // The comparison is exact, down to the spaces before the first uniform and the declaration of
    // _glesNormal, which main doesn't read.
    EXPECT_EQ(GenerateFixedFunctionVertexShader(Build(), 200), "    uniform highp mat4 glstate_matrix_mvp;\n"
                                                               "attribute highp vec4 _glesVertex;\n"
                                                               "attribute mediump vec3 _glesNormal;\n"
                                                               "attribute lowp vec4 _glesColor;\n"
                                                               "varying lowp vec4 v_color;\n"
                                                               "\nvoid main()\n{\n"
                                                               "    gl_Position = glstate_matrix_mvp * _glesVertex;\n"
                                                               "    vec4 vertexColor = _glesColor;\n"
                                                               "    v_color = vertexColor;\n"
                                                               "}\n");
    EXPECT_EQ(GenerateFixedFunctionFragmentShader(Build(), 200), "varying lowp vec4 v_color;\n"
                                                                 "\nvoid main()\n{\n"
                                                                 "    lowp vec4 color = v_color;\n"
                                                                 "    gl_FragColor = color;\n"
                                                                 "}\n");
}

TEST_F(FixedFunctionText, MatricesAreInBlocksOnDevicesWithUniformBuffers) {
    gGraphicsCaps.useUniformBuffers = true;
    inputs.vertexColorPresent = false;
    // Points are the reason for the line that sets gl_PointSize.
    inputs.topology = kPrimitivePoints;
    inputs.stageCount = 2;
    // Equal words for colour and alpha are merged into one assignment to all four channels; at
    // stage 0, prev is v_color.
    inputs.units[0].colorCombiner = inputs.units[0].alphaCombiner = 0x01010100; // replace
    inputs.units[0].identityMatrix = false;
    // A projected coordinate is divided by its w in the vertex shader already, so the varying
    // needs only two components.
    inputs.units[0].projected = true;
    // The word becomes 0x02030101: 02 is the scale, 03 the primary colour, the first 01 the
    // multiplication and the last 01 the texture. As alpha has another word, this stage writes
    // color.rgb and color.a separately.
    inputs.units[1].colorCombiner = 0x02030001 | 1 << 8; // twice the primary colour times the texture
    inputs.units[1].alphaCombiner = 0x01000000;
    // Only the sphere map reads eyePosition and the inverse transposed matrix, so the smallest
    // program has neither.
    inputs.units[1].texGen = kTexGenSphereMap;
    inputs.alphaFunction = uint8_t(CompareFunction::Greater);
    EXPECT_EQ(GenerateFixedFunctionVertexShader(Build(kFogLinear), 300),
              R"(#version 300 es
uniform _ffTransform {
     highp mat4 glstate_matrix_mvp;
     highp mat4 glstate_matrix_modelview0;
     highp mat4 glstate_matrix_invtrans_modelview0;
};
in highp vec4 _glesVertex;
in mediump vec3 _glesNormal;
uniform lowp vec4 _glesFFColor;
out lowp vec4 v_color;
uniform highp vec4 _glesFogParams;
uniform lowp vec4 _glesFogColor;
out lowp vec4 _glesFogColorPreMul;
out lowp vec4 _glesFogVar;
in highp vec4 _glesMultiTexCoord0;
out mediump vec2 v_texCoord0;
in highp vec4 _glesMultiTexCoord1;
out mediump vec2 v_texCoord1;
uniform _ffUVTransform {
 highp mat4 glstate_matrix_texture0;
 highp mat4 glstate_matrix_texture1;
};

void main()
{
    gl_Position = glstate_matrix_mvp * _glesVertex;
    gl_PointSize = 1.0;
    vec4 vertexColor = _glesFFColor;
    highp vec4 eyePosition  = glstate_matrix_modelview0 * _glesVertex;
    vec4 tmpTexCoord0 = (glstate_matrix_texture0 * _glesMultiTexCoord0).xyzw;
    v_texCoord0 = tmpTexCoord0.xy / tmpTexCoord0.w;
{
    vec3 n = vec3(glstate_matrix_invtrans_modelview0 * _glesMultiTexCoord1);
    vec3 refl = reflect(normalize(eyePosition.xyz), normalize(n)) + vec3(0,0,1);
    float m = 1.0 / (2.0 * sqrt(dot(refl, refl)));
    vec2 texCoord = refl.xy * m + vec2(0.5, 0.5);
    v_texCoord1 = vec2(glstate_matrix_texture1 * vec4(texCoord, 0,0));
}
    _glesFogVar = vec4(clamp (_glesFogParams.z * gl_Position.z + _glesFogParams.w, 0.0, 1.0)); _glesFogVar.a = 1.0;
    _glesFogColorPreMul = _glesFogColor * (vec4(1.0)-_glesFogVar);
    v_color = vertexColor;
}
)");
    // The test for Greater is written as its opposite: the fragment is discarded if alpha is at or
    // below the reference. It uses color.a, the alpha before fog. Fog wouldn't change it anyway:
    // the vertex shader sets _glesFogVar.a to 1, which makes the alpha of _glesFogColorPreMul 0.
    EXPECT_EQ(GenerateFixedFunctionFragmentShader(Build(kFogLinear), 300),
              R"(#version 300 es
in lowp vec4 v_color;
uniform lowp float _glesAlphaTestReference;
in lowp vec4 _glesFogColorPreMul;
in lowp vec4 _glesFogVar;
in mediump vec2 v_texCoord0;
uniform sampler2D u_sampler0;
uniform lowp vec4 _glesTextureEnvColor0;
in mediump vec2 v_texCoord1;
uniform sampler2D u_sampler1;
uniform lowp vec4 _glesTextureEnvColor1;
out lowp vec4 _glesFragColor;

void main()
{
    lowp vec4 color = v_color;
    {
        /* Combiner 0 */
        lowp vec4 texture = texture(u_sampler0, v_texCoord0);
        lowp vec4 prev = v_color;
        color = (texture).rgba * (prev).rgba;
    }
    {
        /* Combiner 1 */
        lowp vec4 texture = texture(u_sampler1, v_texCoord1);
        lowp vec4 prev = color;
        color.rgb = (v_color).rgb * (texture).rgb * float(2.0);
        color.a = (prev).a;
    }
    _glesFragColor = color * _glesFogVar + _glesFogColorPreMul;
    if (color.a <=_glesAlphaTestReference)
        discard;
}
)");
}

TEST_F(FixedFunctionText, Combiners) {
    // Each row pairs a packed word and a channel with the line expected for them. Channel 0 stands
    // for all of color, 1 for color.rgb and 2 for color.a. In 0x010D0206, for example, 0D gives
    // the inverted alpha of the texture, 02 the sum and 06 the alpha of the constant colour; the
    // leading 01 is a scale of one, which adds no factor.
    const struct {
        uint32_t word;
        int channel;
        const char* text;
    } cases[] = {
        {0x01010000, 0, "color = (texture).rgba"},
        {0x01090100, 0, "color = (vec4(1.0) - texture).rgba * (prev).rgba"},
        {0x010D0206, 1, "color.rgb = ((vec4(1.0) - texture).aaa + (_glesTextureEnvColor3).aaa)"},
        {0x01010300, 1, "color.rgb = ((texture).rgb + (prev).rgb - vec3(0.5))"},
        {0x04010403, 2, "color.a = ((texture).a - (v_color).a) * float(4.0)"},
        {0x01010600, 1,
         "color = vec4(vec3(4.0 * dot((texture).rgb - vec3(0.5), (prev).rgb - vec3(0.5))), (texture).a)"},
        {0x01010700, 1, "color = vec4(4.0 * dot((texture).rgb - vec3(0.5), (prev).rgb - vec3(0.5)))"},
        {0x01018200, 1, "color.rgb = mix((prev).rgb, (texture).rgb, (_glesTextureEnvColor3).a)"},
        {0x0101A200, 1, "color.rgb = ((texture).rgb * (_glesTextureEnvColor3).aaa + (prev).rgb)"},
        {0x0101EA00, 1, "color.rgb = ((texture).rgb * (vec4(1.0) - _glesTextureEnvColor3).aaa - (prev).rgb)"},
    };
    for (auto& c : cases) {
        std::string text;
        // Stage 3 shows up in the text as _glesTextureEnvColor3, which proves that the number of
        // the stage is passed on.
        WriteTextureCombiner(text, 3, c.word, c.channel);
        EXPECT_EQ(text, "        " + std::string(c.text) + ";\n") << std::hex << c.word;
    }
    std::string text;
    WriteTextureCombiner(text, 0, 0x01010600, kCombineAlpha);
    EXPECT_EQ(text, "") << "the dot product of the colours sets alpha, too";
    // An unknown operation is reported but still yields a valid assignment, so the shader around
    // it stays complete.
    WriteTextureCombiner(text, 0, 0x01010B00, kCombineAlpha);
    EXPECT_EQ(text, "        color.a = float(1.0);\n");
    WriteTextureCombiner(text, 0, 0x0101C000, kCombineAll);
    EXPECT_THAT(text, HasSubstr("mix("));
    // The list must match exactly, so it also proves that none of the words in the table above
    // caused a report.
    EXPECT_THAT(TakeReports(),
                ElementsAre(HasSubstr("Unsupported combiner operation 11"), HasSubstr("defaulting to LERP!")));
}

TEST_F(FixedFunctionText, StatesShareTheShadersThatTheirDifferencesDontAffect) {
    inputs.stageCount = 1;
    FixedFunctionState state = Build();
    // The comparisons only tell which state comes first. Two states have the same key if neither
    // is less than the other, so both directions are asked.
    auto differs = [&](auto less) {
        FixedFunctionState other = Build();
        return less(state, other) || less(other, state);
    };
    // Says which of the three keys must notice what changed in the inputs since the last call.
    // Afterwards state catches up with the inputs, so that the next call sees only the next
    // change.
    auto expect = [&](bool vertex, bool fragment, bool program) {
        EXPECT_EQ(differs(FixedFunctionVertexKeyLess()), vertex);
        EXPECT_EQ(differs(FixedFunctionFragmentKeyLess()), fragment);
        EXPECT_EQ(differs(FixedFunctionProgramKeyLess()), program);
        state = Build();
    };
    expect(false, false, false);
    // With a stageCount of 1 only unit 0 counts, so nothing in unit 1 may separate two states.
    inputs.units[1].colorCombiner = 7; // unused
    expect(false, false, false);
    inputs.units[0].colorCombiner = 7;
    expect(true, true, true);
    // The alpha test is done in the fragment shader: the vertex shader can be shared, but the
    // linked program can't.
    inputs.alphaFunction = uint8_t(CompareFunction::Less);
    expect(false, true, true);
    // A test that always passes is stored as 0, the same as no test, so both share one shader.
    inputs.alphaFunction = uint8_t(CompareFunction::Always);
    EXPECT_EQ(Build().alphaFunc, 0);
    // This takes the removal of the alpha test into state, or the next call would blame it on the
    // lighting.
    state = Build();
    inputs.lighting = true;
    inputs.colorMaterial = kColorMaterialNone;
    expect(true, false, true);
    EXPECT_TRUE(state.Has(FixedFunctionState::kDirectionalLightsOnly)) << "there are no other lights";
    EXPECT_EQ(Build(kFogUnknown).fogMode, 0);
    // Stages beyond the eighth are cut off instead of being read past the limit.
    inputs.stageCount = 9;
    EXPECT_EQ(Build().stageCount, 8);
    inputs.alphaFunction = uint8_t(CompareFunction::Less);
    gGraphicsCaps.hasAlphaTestQCOM = true;
    EXPECT_EQ(Build().alphaFunc, 0) << "the device does the alpha test";
    inputs.colorMaterial = 3;
    // The result isn't needed, only the report. As it must be the sole one, the unknown fog mode
    // and the ninth stage above are accepted silently.
    Build();
    EXPECT_THAT(TakeReports(), ElementsAre("Unsupported color material mode"));
}
