/*
 * Checks that the built-in shaders compile on OpenGL ES 2 and 3, and that a game's own shader can
 * build on their includes and passes. The test's parameter is the API that a packed game starts
 * with. One test parses the expanded sources itself and holds the outcome against the shaders that
 * the running game finds by name. Both tests hand passes to one helper, which asks the GLSL
 * programs for a fog variant.
 */
#include "Packer/DefaultResources/BuiltinShaders.h"
#include "Packer/Shaders/PackShader.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/GfxDevice/Properties/ShaderErrors.h"
#include "Runtime/GfxDevice/gles/Programs/GlslGpuProgramGLES.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Runtime/ShadeWork/ParseShaderText.h"
#include "Runtime/ShadeWork/ParserShader.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

namespace {
class BuiltinShaders : public testing::TestWithParam<int> {};
} // namespace
INSTANTIATE_TEST_SUITE_P(GLES, BuiltinShaders, testing::Values(2, 3), testing::PrintToStringParamName());

static void ExpectFogCanBePatchedIn(const ShadeWork::Pass& pass) {
    const ShadeWork::Program* program = pass.state.programs[kShaderStageVertex].get();
    if (!program || pass.state.fogMode == kFogDisabled) return;
    for (const ShadeWork::Program::Variant& variant : program->GetVariants()) {
        // The cast relies on the suite's parameters, which are all OpenGL ES devices.
        auto* glsl = static_cast<GlslGpuProgramGLES*>(variant.compiled->gpuProgram);
        EXPECT_EQ(glsl->PrepareFogVariant(kFogExp2, variant.compiled->GetParameters(kFogDisabled)), kFogExp2);
    }
}

// One variant that does not compile costs its pass, so it is enough to count passes.
TEST_P(BuiltinShaders, CompileInEveryVariant) {
    PackedGame game({{"Empty", [](auto&) {}}}, {.api = GetParam()});
    for (const std::string& file : ListBuiltinShaders()) {
        SCOPED_TRACE(file);
        ShaderErrors errors;
        auto parsed = ParseShaderText(ExpandBuiltinShader(file), kGfxRendererNone, errors);
        ASSERT_TRUE(parsed) << "line " << errors.begin()->line;
        EXPECT_TRUE(parsed->fallbackName.empty()); // a built-in shader doesn't find its fallback

        // Throws away what was printed earlier, so that the text attached to a failure below
        // belongs to this shader.
        TakePrintedText();
        Shader* shader = Shader::Find(parsed->name);
        ASSERT_TRUE(shader);
        ASSERT_TRUE(shader->IsSupported() || shader == Shader::GetErrorShader()) << TakePrintedText();
        const auto& subShaders = shader->GetRuntimeShader()->subShaders;
        // Has to stop the test on a mismatch, because the loop indexes both lists with the same i.
        ASSERT_EQ(subShaders.size(), parsed->subShaders.size());
        for (size_t i = 0; i < subShaders.size(); ++i) {
            EXPECT_EQ(size_t(subShaders[i]->passCount), parsed->subShaders[i].passes.size()) << TakePrintedText();
            for (const auto& pass : subShaders[i]->passes) ExpectFogCanBePatchedIn(*pass);
        }
        EXPECT_THAT(TakeReports(), testing::IsEmpty());
    }
    EXPECT_EQ(GetBuiltinResourceTable().GetResource<Material>("Sprites-Default.mat")->GetShader(),
              Shader::Find("Sprites/Default"));
}

TEST_P(BuiltinShaders, LendTheirIncludesAndPassesToAGamesShader) {
    auto makeLevel = [](auto&) {
        PackShader(R"(Shader "Game/Stripes" {
            SubShader { Pass {
                Tags { "LightMode" = "ForwardBase" }
                #program
                vec4 Albedo(vec2 coord) { vec4 mainColor = vec4(step(0.5, fract(coord.x))); return mainColor; }
                #define TRANSPARENT
                #include "ForwardBase.glsl"
                #endprogram
            } }
            Fallback "Diffuse"
        })");
    };
    PackedGame game({{"Striped", makeLevel}}, {.api = GetParam()});
    Shader* shader = Shader::Find("Game/Stripes");
    ASSERT_TRUE(shader);
    // One SubShader is written above, and the other comes from the fallback: 1 + 1 = 2.
    EXPECT_EQ(shader->GetRuntimeShader()->subShaders.size(), 2u);
    // The shader declares no pass but ForwardBase, so its shadow pass has to be the very object
    // that "Diffuse" holds, not an equal copy.
    EXPECT_EQ(shader->GetShadowCasterPass(), Shader::Find("Diffuse")->GetShadowCasterPass());
    ExpectFogCanBePatchedIn(*shader->GetPass(0, 0));
}
