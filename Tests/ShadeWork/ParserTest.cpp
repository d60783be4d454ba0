#include "Runtime/GfxDevice/FixedFunction/TextureCombiner.h"
#include "Runtime/GfxDevice/Properties/CurrentShaderName.h"
#include "Runtime/GfxDevice/Properties/ShaderErrors.h"
#include "Runtime/GfxDevice/Properties/ShaderKeywords.h"
#include "Runtime/ShadeWork/ParseShaderText.h"
#include "Runtime/ShadeWork/ParserShader.h"
#include <gmock/gmock.h>

using namespace ShadeWork;
using testing::ElementsAre;
using testing::FieldsAre;

namespace {
class Parser : public testing::Test {
protected:
    ParserShader* Parse(const std::string& text, GfxRenderer renderer = kGfxRendererOpenGLES20) {
        errors.Clear();
        shader = ParseShaderText(text, renderer, errors);
        return shader.get();
    }
    ParserPass& GetPass(int subShader, int pass) {
        return dynamic_cast<ParserPass&>(*shader->subShaders.at(subShader).passes.at(pass));
    }
    ParserPass& ParsePass(const std::string& statements, GfxRenderer renderer = kGfxRendererOpenGLES20) {
        if (!Parse("Shader \"S\" { SubShader { Pass { " + statements + " } } }", renderer))
            throw std::runtime_error("not parsed: " + statements);
        return GetPass(0, 0);
    }
    std::vector<ShaderError> GetErrors() const { return {errors.begin(), errors.end()}; }

    ShaderErrors errors;
    std::unique_ptr<ParserShader> shader;
};

std::string GetTag(const Tags& tags, const char* name) {
    return TagMap::GetTagName(FindTag(tags, TagMap::GetTagID(name)));
}

const std::string kEverything = R"(Shader "Sea/Water" {
    Properties {
        [hideininspector] [Toggle] _Tint ("Tint", Color) = (1, .5, 0)
        _Wind ("", Float) = (1, 2, 3, 4)
        _Foam ("", Range(-1, 2)) = 0.5
        [PERRENDERERDATA] _Sky ("", Cube) = "grey" { 2D TexGen CubeReflect Matrix [_Turn] LightmapMode }
        _Plain ("", 2D) = ""
        _Count ("", Int) = 3
    }
    Category {
        Tags { "Queue" = "Transparent" } Cull Off
        Category { ZWrite Off SubShader { Pass {} } }
        SubShader {
            Pass { Name "first" Tags { Queue = Overlay "Kind" = "a" "Kind" = "b" } LOD 1 }
            ZTest Greater LOD 200.9
            Pass { SetTexture [_Sky] { ConstantColor [_Tint] Combine texture * constant } }
            GrabPass { Name "grab" "_Behind" Tags { "Kind" = "c" } }
            UsePass "Other/Base"
        }
    }
    Fallback "Diffuse", 1
    Dependency "Far" = "Sea/Far"
    CustomEditor "WaterEditor"
})";
} // namespace

TEST_F(Parser, ReadsProperties) {
    ASSERT_TRUE(Parse("\xEF\xBB\xBF" + kEverything));
    const auto& properties = shader->properties;
    ASSERT_EQ(properties.size(), 6u);
    EXPECT_EQ(properties[0].description, "Tint");
    EXPECT_EQ(properties[0].flags, ParserProperty::kHideInInspector);
    EXPECT_THAT(properties[0].attributes, ElementsAre("Toggle"));
    EXPECT_EQ(properties[0].value, Vector4f(1, 0.5f, 0, 1));
    EXPECT_EQ(properties[1].type, ParserProperty::kVector);
    EXPECT_EQ(properties[2].value, Vector4f(0.5f, -1, 2, 0));
    EXPECT_EQ(properties[3].flags, ParserProperty::kPerRendererData);
    EXPECT_THAT(properties[3].texture, FieldsAre("_Turn", "grey", kTexDimCube, kTexGenCubeReflect));
    EXPECT_EQ(properties[5].type, ParserProperty::kFloat);
}

TEST_F(Parser, BlocksInheritTheStateAtTheirOpening) {
    ASSERT_TRUE(Parse(kEverything));
    EXPECT_EQ(CurrentShaderName, "Sea/Water");
    EXPECT_EQ(shader->fallbackName, "Diffuse");
    EXPECT_EQ(shader->customEditorName, "WaterEditor");
    EXPECT_THAT(shader->dependencies, ElementsAre(FieldsAre("Far", "Sea/Far")));

    EXPECT_EQ(GetPass(0, 0).state.zWrite.value, 0);
    const ParserState& first = GetPass(1, 0).state;
    EXPECT_EQ(first.zWrite.value, 1);
    EXPECT_EQ(first.cullMode.value, 0);
    EXPECT_EQ(first.zTest.value, 4);
    EXPECT_EQ(first.name, "FIRST");
    EXPECT_EQ(GetTag(first.tags, "Queue"), "Transparent"); // the outer tag wins
    EXPECT_EQ(GetTag(first.tags, "Kind"), "b");
    EXPECT_EQ(GetPass(1, 1).state.zTest.value, 5);
    EXPECT_EQ(GetPass(1, 1).state.name, "");

    const ParserSubShader& subShader = shader->subShaders[1];
    EXPECT_EQ(subShader.lod, 200);
    EXPECT_EQ(subShader.tags.size(), 1u);
    const auto& grab = dynamic_cast<ParserGrabPass&>(*subShader.passes[2]);
    EXPECT_EQ(grab.name + grab.textureName, "GRAB_Behind");
    EXPECT_EQ(grab.tags.size(), 1u);
    EXPECT_EQ(dynamic_cast<ParserUsePass&>(*subShader.passes[3]).passName, "Other/Base");
}

TEST_F(Parser, StatementsSetTheirValues) {
    using S = RenderStateValues;
    struct {
        const char* text;
        ParserValue S::*field;
        float value;
    } cases[] = {
        {"ZTest Off", &S::zTest, 0},
        {"ZTest Never ZTest On", &S::zTest, 4},
        {"AlphaTest On 0.5", &S::alphaTestFunc, 4},
        {"AlphaTest Greater 0.5 AlphaTest Off", &S::alphaTestRef, 0.5f},
        {"AlphaToMask True", &S::alphaToMask, 1},
        {"Blend SrcAlpha OneMinusSrcAlpha", &S::blendDstAlpha, 10},
        {"Blend One One, DstColor Zero", &S::blendSrcAlpha, 2},
        {"Blend One One Blend Off", &S::blendDst, 0},
        {"BlendOp Max", &S::blendOpAlpha, 4},
        {"BlendOp Max, RevSub", &S::blendOpAlpha, 2},
        {"ColorMask Off", &S::colorMask, 0},
        {"Cull Front", &S::cullMode, 1},
        {"Offset -1, 2", &S::offsetUnits, 2},
        {"Material { Shininess 0.25 }", &S::shininess, 0.25f},
        {"Fog { Range 1, 7 }", &S::fogEnd, 7},
        {"Stencil { Comp Equal }", &S::stencilComp, 3},
        {"Stencil { Comp Equal }", &S::stencilCompBack, 8},
        {"Stencil { ZFailBack DecrWrap Ref 2 }", &S::stencilZFailBack, 7},
    };
    for (const auto& [text, field, value] : cases)
        EXPECT_THAT(ParsePass(text).state.*field, FieldsAre(value, FastPropertyName())) << text;

    const ParserState& state = ParsePass("ZWrite [_Z] Color (1, [_G], 0) Material { Diffuse [_D] } Lighting On "
                                         "ColorMaterial AmbientAndDiffuse Fog { Mode Exp2 }")
                                   .state;
    EXPECT_THAT(state.zWrite, FieldsAre(0, FastPropertyName("_Z")));
    EXPECT_EQ(state.constantColor.y.name, FastPropertyName("_G"));
    EXPECT_EQ(state.constantColor.w.value, 1);
    EXPECT_EQ(state.diffuse.name, FastPropertyName("_D"));
    EXPECT_EQ(state.colorMaterial, kColorMaterialAmbientAndDiffuse);
    EXPECT_EQ(state.fogMode, kFogExp2);
    EXPECT_EQ(state.fogColor.name, FastPropertyName("ulmar_FogColor"));
}

TEST_F(Parser, EncodesCombiners) {
    // A byte each: the scale, the first argument, the operation, the second argument.
    std::tuple<std::string, uint32_t, uint32_t> cases[] = {
        {"", 0x01010000, 0x01050004},
        {"{ Combine texture * primary }", 0x01010103, 0x01010103},
        {"{ Combine previous + texture Double }", 0x02000201, 0x02000201},
        {"{ Combine texture * primary, texture * primary }", 0x01010103, 0x01050107},
        {"{ Combine one - texture alpha +- primary Quad, texture dot3 constant }", 0x040D0303, 0x01050606},
        {"{ Combine texture lerp(primary) previous, texture * constant - primary }", 0x01018300, 0x0105E207},
    };
    for (const auto& [text, color, alpha] : cases) {
        const ParserTextureStage& stage = ParsePass("SetTexture [_T] " + text).textureStages.at(0);
        EXPECT_EQ(stage.colorCombiner, color) << text;
        EXPECT_EQ(stage.alphaCombiner, alpha) << text;
    }

    uint32_t word = ParsePass("SetTexture [_T] { Combine texture * one - constant +- primary alpha Double }")
                        .textureStages[0]
                        .colorCombiner;
    EXPECT_THAT(DecodeTextureCombiner(word),
                FieldsAre(kCombinerMultiplyAddSigned, ElementsAre(1, 3, 2), ElementsAre(0, 1, 3), 2));
    EXPECT_EQ(DecodeTextureCombiner(word, false).operation, kCombinerLerp);
}

TEST_F(Parser, ChecksOnlyFixedFunctionChannelBindings) {
    auto bindings =
        ParsePass(R"(BindChannels { Bind "tangent", texcoord2 Bind "vertex", texcoord0 })").state.channelBindings;
    EXPECT_EQ(bindings.sources[7], kShaderChannelTangent);
    EXPECT_EQ(bindings.targetMask, 1u << 7);
    EXPECT_THAT(GetErrors(), ElementsAre(FieldsAre("Invalid channel binding (0 to 5)", 0, false)));

    bindings = ParsePass(R"(Program "vp" { SubProgram { Bind "normal" vertex Bind "what" attr0 } })")
                   .programs[kShaderStageVertex]
                   ->subPrograms[0]
                   .channelBindings;
    EXPECT_EQ(bindings.targetMask, 1u << 1 | 1u << 13);
    EXPECT_EQ(bindings.sourceMask, 1u << 1 | 1u << 31);
    EXPECT_FALSE(errors.HasErrors());
}

TEST_F(Parser, KeepsTheSubProgramsOfItsRenderer) {
    const std::string text = R"(Program "fp" {
        SubProgram "gles3 " { "three" }
        SubProgram "gles d3d9" {
            Keywords { "SPOT" "POINT" } "old" "two"
            Float 1 [_F] Vector 2 [_V] MatrixHalf 3 [_M] 3
            ConstBuffer "Frame" 100 VectorInt 16 [_I] 2 BindCB "Frame" 1 SetBuffer 5 [_B]
            SetTexture 4 [_A] 2D 6 SetTexture 5 [_C] Cube SetTexture [_D] 3D
        } })";
    EXPECT_EQ(ParsePass(text, kGfxRendererOpenGLES30).programs[kShaderStageFragment]->subPrograms.size(), 2u);

    const auto& kept = ParsePass(text).programs[kShaderStageFragment]->subPrograms;
    ASSERT_EQ(kept.size(), 1u);
    EXPECT_EQ(kept[0].text, "two");
    EXPECT_EQ(kept[0].keywordMask, 1u << ShaderKeyword::kSpot | 1u << ShaderKeyword::kPoint);
    EXPECT_THAT(kept[0].vectorParams, ElementsAre(FieldsAre("_F", 0, 1, 1), FieldsAre("_V", 0, 2, 4)));
    EXPECT_THAT(kept[0].matrixParams, ElementsAre(FieldsAre("_M", 3, 3, 3)));
    EXPECT_THAT(kept[0].constantBuffers.at(0).vectorParams, ElementsAre(FieldsAre("_I", 1, 16, 2)));
    EXPECT_THAT(kept[0].textureParams,
                ElementsAre(FieldsAre("_A", 4, 6, 2), FieldsAre("_C", 5, 5, 4), FieldsAre("_D", 2, 2, 3)));
}

TEST_F(Parser, GoesOnAfterABadProgram) {
    ParserPass& pass = ParsePass("Program \"vp\" {}\n Program \"vp\" { SubProgram {} }\n Program \"FP\" {}\n\n");
    EXPECT_EQ(pass.programs[kShaderStageVertex]->subPrograms.size(), 1u);
    EXPECT_THAT(GetErrors(), ElementsAre(FieldsAre("Shader program of type 'vp' already exists", 2, false),
                                         FieldsAre("Shader program had errors", 3, false)));

    ASSERT_TRUE(Parse(R"(Shader "S" { SubShader { Program "vp" {} Pass {} } })"));
    EXPECT_FALSE(GetPass(0, 0).programs[kShaderStageVertex]);
}

TEST_F(Parser, StopsAtTheLineOfASyntaxError) {
    for (const char* body : {
             "SubShader { Pass {} }\n Properties {}",
             "\nCull Off",
             "SubShader {\n}",
             "SubShader { Pass {} Cull Off\n}",
             "Category { Fallback Off\n Cull Off }",
             "SubShader { Pass { SetTexture [_T] {}\n Cull Off } }",
             "SubShader { Pass { BindChannels {\n} } }",
             "SubShader { Pass { Tags { A =\n \"B\" } } }",
             "Properties { _T (\"\", 2D) = \"\"\n _C (\"\", Color) = (1, 1, 1) }",
             "SubShader { Pass { Program \"vp\" { SubProgram \"other\" { Vector\n [_V] } } } }",
             "}\n",
         }) {
        EXPECT_FALSE(Parse(std::string("Shader \"S\" {") + body + "}\n\n")) << body;
        EXPECT_THAT(GetErrors(), ElementsAre(FieldsAre("Parse error: syntax error", 2, false))) << body;
    }
}

TEST_F(Parser, RefusesEndlessNesting) {
    auto nest = [](int depth) {
        std::string text = "Shader \"S\" {";
        for (int i = 0; i < depth; ++i) text += "Category {";
        return text + std::string(depth + 1, '}');
    };
    EXPECT_TRUE(Parse(nest(1000)));
    EXPECT_FALSE(Parse(nest(100000)));
    EXPECT_THAT(GetErrors(), ElementsAre(FieldsAre("Parse error: memory exhausted", 1, false)));
}

TEST_F(Parser, SaysWhyWheneverItFails) {
    for (size_t i = 0; i < kEverything.size(); ++i) {
        EXPECT_FALSE(Parse(kEverything.substr(0, i)));
        EXPECT_TRUE(errors.HasErrors());
        for (char damage : {'\0', '"', '{', '}', '#', '/'}) {
            std::string text = kEverything;
            text[i] = damage;
            EXPECT_TRUE(Parse(text) || errors.HasErrors());
        }
    }
}

TEST(ShaderErrors, ErrorsComeFirstAndEachOnce) {
    ShaderErrors errors;
    errors.AddError("odd", 1, true);
    EXPECT_FALSE(errors.HasErrors());
    for (int line : {40, 40, 12}) errors.AddError("wrong", line, false);
    EXPECT_TRUE(errors.HasErrors());
    std::string lines;
    for (const ShaderError& error : errors) lines += std::to_string(error.line) + ' ';
    EXPECT_EQ(lines, "12 40 1 ");
}
