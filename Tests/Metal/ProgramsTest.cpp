// Programs on Metal: the packer's, hand-written and generated ones.
#include "Packer/DefaultResources/BuiltinShaders.h"
#include "Packer/Shaders/PackShader.h"
#include "Runtime/GfxDevice/FixedFunction/TextureCombiner.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/metal/Programs/GpuProgramMetal.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/ShadeWork/ParseShaderText.h"
#include "Runtime/ShadeWork/ParserShader.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/RegisterShaders.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/TextAssets/RegisterTextAssets.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Tests/Metal/MetalWorld.h"
#include "Tests/Support/TestShaders.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
struct MetalPrograms : testing::Test, MetalWorld {
    ObjectModel model{{RegisterObjects, RegisterTextAssets, RegisterTextures, RegisterShaders}};
    ShadeWork::PropertySheet sheet;

    Shader* MakeShaderOf(const std::string& pass) {
        return MakeShader(ExpandShaderSource("Shader \"Test\" { SubShader { Pass { ZTest Always\n" + pass + "\n} } }"));
    }
    void SetPass(Shader* shader) {
        ASSERT_TRUE(shader->IsSupported()) << TakePrintedText();
        ASSERT_TRUE(shader->SetPass(0, 0, 0, sheet));
    }
};

constexpr const char* kPlainProgram = R"(#program
    #include "Common.glsl"
    vec4 vertex() { return ClipPosition(); }
    vec4 fragment() { return _Color; }
    #endprogram)";

constexpr uint32_t Combine(int first, int operation, int second, int scale = 1) {
    return EncodeTextureCombiner(first, operation, second, scale);
}
} // namespace

// A pass is dropped if one of its variants does not compile, so it is enough to count passes.
TEST_F(MetalPrograms, BuiltinShadersCompileInEveryVariantAndTakeFog) {
    for (const std::string& file : ListBuiltinShaders()) {
        SCOPED_TRACE(file);
        const std::string text = ExpandBuiltinShader(file);
        ShaderErrors errors;
        const auto parsed = ParseShaderText(text, kGfxRendererNone, errors);
        TakePrintedText();
        const auto& subShaders = MakeShader(text)->GetRuntimeShader()->subShaders;
        ASSERT_THAT(TakePrintedText(), testing::Not(HasSubstr("Compilation failed")));
        ASSERT_EQ(subShaders.size(), parsed->subShaders.size());
        for (const auto& pass : subShaders[0]->passes)
            for (const auto& program : pass->state.programs) {
                if (!program || pass->state.fogMode == kFogDisabled) continue;
                auto* compiled = static_cast<GpuProgramMetal*>(program->GetVariants().back().compiled->gpuProgram);
                EXPECT_NE(compiled->GetFunctionForFog(kFogExp2), compiled->GetFunctionForFog(kFogDisabled));
            }
        EXPECT_EQ(size_t(subShaders[0]->passCount), parsed->subShaders[0].passes.size());
    }
}

TEST_F(MetalPrograms, TranslationKeepsTheMeaningOfGlsl) {
    Shader* shader = MakeShaderOf(R"(#program
        #include "Common.glsl"
        #define HALF 0.5
        uniform float _Single;
        uniform vec3 _Triple;
        uniform bool _Flag;
        uniform ivec2 _Whole;
        uniform vec4 _Row[2], _Unused;
        uniform mat3 _Turn;
        varying float kernel, neverWritten;
        varying vec2 pair[2];
        const float kQuarter = HALF * HALF;
        struct Level { float level; };

        void Split(in float x, out mediump float low, inout float high) { low = mod(x, 1.0); high += floor(x); }
        vec4 Read(sampler2D image, vec2 neverWritten) { return texture2D(image, neverWritten, 1.0); }
        vec4 vertex() {
            kernel = _Single;
            pair[1] = _Triple.yz;
            gl_PointSize = 2.0;
            return ClipPosition();
        }
        vec4 fragment() {
            if (gl_FragCoord.x > 4.0) discard;
            float low, high = 3.0;
            Split(kernel, low, high);
            Level constant;
            constant.level = degrees(atan(1.0, -1.0));
            bool isRight = _Flag && _Whole == ivec2(1, -1) && high == 1.0 && abs(constant.level - 135.0) < 0.1 &&
                           all(lessThan(abs(pair[1] - vec2(2.0, 3.0)), vec2(0.01))) && _Turn[2].z == 1.0;
            return vec4(low, isRight ? 1.0 : 0.0, _Row[1].y * kQuarter, 1.0) * Read(_MainTex, vec2(0.0));
        }
        #endprogram)");
    sheet.SetFloat(FastPropertyName("_Single"), -1.25f);
    sheet.SetFloat(FastPropertyName("_Flag"), -0.5f);
    sheet.SetVector(FastPropertyName("_Triple"), {1, 2, 3, 4});
    sheet.SetVector(FastPropertyName("_Whole"), {1.9f, -1.9f, 0, 0});
    sheet.SetVector(FastPropertyName("_Row1"), {0, 2, 0, 0});
    sheet.SetMatrix(FastPropertyName("_Turn"), {});
    const TextureID white = device.CreateTextureID();
    device.UploadTexture2D(white, kTexDim2D, reinterpret_cast<const uint8_t*>(&kWhite), 4, 1, 1, RGBA32, 1, 0, 0, 0, 0);

    Clear(kBlack);
    SetPass(shader);
    device.SetTexture(kShaderStageFragment, 0, 0, white, kTexDim2D, 0);
    DrawQuad(kWhite);
    EXPECT_THAT(GetPixel(1, 1), IsAbout(0xFF80FFBF)) << TakePrintedText();
    EXPECT_EQ(GetPixel(6, 1), kBlack);
}

TEST_F(MetalPrograms, PointCoordinatesStartAtTheUpperLeftCorner) {
    Shader* shader = MakeShaderOf(R"(#program
        #include "Common.glsl"
        vec4 vertex() { gl_PointSize = 8.0; return ClipPosition(); }
        vec4 fragment() { return vec4(step(0.5, gl_PointCoord), 0.0, 1.0); }
        #endprogram)");
    Clear(kBlue);
    SetPass(shader);
    DynamicVBO& buffer = device.GetDynamicVBO();
    void* vertices = nullptr;
    uint16_t* indices = nullptr;
    ASSERT_TRUE(buffer.GetChunk(1 << kShaderChannelVertex, 1, 1, DynamicVBO::kChunkIndexedPoints, vertices, indices));
    *static_cast<Vector3f*>(vertices) = {0, 0, 0};
    *indices = 0;
    buffer.ReleaseChunk(1, 1);
    buffer.DrawChunk({});
    EXPECT_EQ(GetPixel(6, 6), kRed);
    EXPECT_EQ(GetPixel(1, 1), kGreen);
}

TEST_F(MetalPrograms, HandWrittenOnesReadHalvesAndShortsAndAreDrawnWithoutFog) {
    Shader* shader = MakeShaderOf(R"(Fog { Mode Exp Density 9 Color (0, 0, 1, 1) }
        Program "vp" { SubProgram "metal " { Bind "vertex" Vertex Bind "color" Color
            "metal_vs
            struct In { float4 place [[attribute(0)]]; float4 color [[attribute(1)]]; };
            struct Out { float4 place [[position]]; half4 color; };
            vertex Out xlatMtlMain(In i [[stage_in]]) { Out o; o.place = i.place; o.color = half4(i.color); return o; }" } }
        Program "fp" { SubProgram "metal " { ConstBuffer "$Globals" 16 ScalarShort 0 [_Count] VectorHalf 8 [_Tint] 4
            "metal_fs
            struct In { half4 color; };
            struct Out { half4 color [[color(0)]]; };
            struct Values { short count; half4 tint; };
            fragment Out xlatMtlMain(In i [[stage_in]], constant Values& u [[buffer(0)]]) {
                Out o; o.color = i.color * u.tint * half(u.count) * 1.0h; return o; }" } })");
    sheet.SetFloat(FastPropertyName("_Count"), 2.9f);
    sheet.SetVector(FastPropertyName("_Tint"), {0.25f, 0.5f, 0.5f, 0.5f});
    SetPass(shader);
    DrawQuad(0xFF00FFFF, -1, -1, 1, 1, 0.5f);
    EXPECT_THAT(GetPixel(), IsAbout(0xFF00FF80)) << TakePrintedText();
}

TEST_F(MetalPrograms, ShadersAndGeneratedProgramsHaveTheSameFog) {
    Shader* shader = MakeShaderOf(kPlainProgram);
    sheet.SetVector(FastPropertyName("_Color"), {1, 0, 0, 1});
    const std::pair<FogMode, float> cases[] = {
        {kFogLinear, 0.75f}, {kFogExp, std::exp(-0.6f)}, {kFogExp2, std::exp(-0.36f)}};
    for (const auto& [mode, clearness] : cases)
        for (bool isGenerated : {false, true}) {
            if (!isGenerated) SetPass(shader);
            device.EnableFog({mode, ToColor(kBlue), 1.2f, 0, 2});
            DrawQuad(kRed); // at depth 0.5
            device.EnableFog({mode, ToColor(kGreen), 9, 0, 0.1f});
            DrawQuad(kRed, 0);
            const auto red = uint32_t(clearness * 255);
            EXPECT_THAT(GetPixel(), IsAbout(kBlack | red | (255 - red) << 16)) << mode << isGenerated;
        }
}

TEST_F(MetalPrograms, PropertiesOfARendererLastUntilProgramsAreSetAgain) {
    Shader* shader = MakeShaderOf(kPlainProgram);
    sheet.SetVector(FastPropertyName("_Color"), {1, 0, 0, 1});
    const PropertyBlockProperty property = {FastPropertyName("_Color"), 1, 4};
    const float green[] = {0, 1, 0, 1};
    SetPass(shader);
    device.SetMaterialProperties({{&property, 1}, green});
    DrawQuad(kWhite);
    DrawQuad(kWhite, -0.5f);
    SetPass(shader);
    DrawQuad(kWhite, 0);
    EXPECT_THAT((std::array{GetPixel(0, 1), GetPixel(3, 1), GetPixel(6, 1)}), ElementsAre(kGreen, kGreen, kRed));

    SetPass(shader);
    shader->SetScript("Shader \"Test\" { SubShader { Pass { } } }");
    shader->AwakeAfterLoad(kAwakeCreated);
    EXPECT_EQ(device.GetPipelines().GetPipelineCount(), 0u) << "pipelines are deleted with their programs";
    EXPECT_FALSE(device.IsShaderActive(kShaderStageVertex));
}

TEST_F(MetalPrograms, GeneratedOnesSupportEveryCombiner) {
    constexpr int kTexture = kCombinerSourceTexture, kConstant = kCombinerSourceConstant,
                  kPrimary = kCombinerSourcePrimary;
    const TextureID grey = device.CreateTextureID();
    const uint8_t texel[] = {192, 192, 192, 192};
    device.UploadTexture2D(grey, kTexDim2D, texel, 4, 1, 1, RGBA32, 1, 0, 0, 0, 0);
    // The texture is 0.75, the constant 0.25 and the vertex colour 0.5.
    const std::pair<uint32_t, float> cases[] = {
        {Combine(kTexture | kCombinerSourceOneMinus, kCombinerReplace, 0), 0.25f},
        {Combine(kTexture, kCombinerModulate, kConstant, 4), 0.75f},
        {Combine(kPrimary, kCombinerAdd, kConstant), 0.75f},
        {Combine(kTexture, kCombinerAddSigned, kPrimary), 0.75f},
        {Combine(kTexture, kCombinerSubtract, kConstant | kCombinerSourceAlpha), 0.5f},
        {Combine(kTexture, kEncodedLerp | kConstant, kPrimary), 0.5625f},
        {Combine(kTexture, kCombinerDot3, kTexture), 0.755f},
        {Combine(kTexture, kCombinerDot3RGBA, kTexture), 0.76f},
        {Combine(kTexture, kEncodedMultiplyAdd | kPrimary, kConstant), 0.625f},
        {Combine(kTexture, kEncodedMultiplySubtract | kPrimary, kConstant), 0.125f},
        {Combine(kTexture, kEncodedMultiplyAddSigned | kPrimary, kConstant), 1},
    };
    for (const auto& [word, expected] : cases) {
        std::vector<uint32_t> words(16, Combine(kConstant, kCombinerReplace, 0));
        words[7] = word; // the last stage that counts, beyond the coordinates of an immediate vertex
        UseStages(grey, words, kTexDim2D, kTexGenNone, {0.25f, 0.25f, 0.25f, 0.25f});
        DrawQuad(0x80808080);
        EXPECT_THAT(GetPixel(), IsAbout(uint32_t(expected * 255 + 0.5f) * 0x01010101))
            << std::hex << word << TakePrintedText();
    }
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Error: Unknown combiner operation 10")));
}

TEST_F(MetalPrograms, GeneratedOnesSupportEveryTexGenMode) {
    const TextureID flat = device.CreateTextureID(), cube = device.CreateTextureID();
    const std::vector<uint32_t> texels(6, kGreen);
    const auto* bytes = reinterpret_cast<const uint8_t*>(texels.data());
    device.UploadTexture2D(flat, kTexDim2D, bytes, 4, 1, 1, RGBA32, 1, 0, 0, 0, 0);
    device.UploadTextureCube(cube, bytes, 24, 4, 1, RGBA32, 1, 0, 0);
    for (int mode = kTexGenNone; mode <= kTexGenCubeNormal; ++mode)
        for (TextureID texture : {flat, cube}) {
            Clear(kBlack);
            UseStages(texture, {Combine(kCombinerSourceTexture, kCombinerReplace, 0)},
                      texture == cube ? kTexDimCube : kTexDim2D, TexGenMode(mode));
            EXPECT_EQ(device.IsNormalRequiredForTexGen(0), NeedsNormal(TexGenMode(mode)));
            DrawQuad(kWhite);
            EXPECT_EQ(GetPixel(), kGreen) << mode << TakePrintedText();
        }
}

TEST_F(MetalPrograms, GeneratedOnesFollowLightsAndAlphaTestsFromDrawToDraw) {
    device.SetFFLighting(true, true, kColorMaterialNone);
    device.SetMaterial({0, 0, 0, 0}, {1, 1, 1, 0.5f}, {0, 0, 0, 0}, {0, 0, 0, 0}, 0.5f);
    device.SetAmbient({0, 0, 0, 0});
    Clear(kBlack);
    const GfxVertexLight lights[] = {
        {{0, 0, -1}, {}, ToColor(kRed), 0, 0, 0, kVertexLightDirectional},
        {{0, 0, 100}, {}, ToColor(kGreen), 1000, 0, 0, kVertexLightPoint},
        {{0, 0, 100}, {0, 0, -1}, ToColor(kBlue), 1000, 0, 90, kVertexLightSpot},
    };
    for (int i = 0; i < 3; ++i) {
        device.SetLight(i, lights[i]);
        device.DisableLights(i + 1);
        DrawQuad(kBlack, -1 + 0.5f * float(i));
    }
    device.DisableLights(0);
    device.SetBlendState(device.CreateBlendState({.alphaTest = CompareFunction::Greater}), 0.6f);
    DrawQuad(kBlack);
    device.SetBlendState(device.CreateBlendState({.alphaTest = CompareFunction::Less}), 0.6f);
    DrawQuad(kBlack, 0.5f);
    EXPECT_THAT((std::array{GetPixel(0), GetPixel(2), GetPixel(4), GetPixel(6)}),
                ElementsAre(IsAbout(0x800000FF), IsAbout(0x8000FFFF), IsAbout(0x80FFFFFF), IsAbout(0x80000000)));
}
