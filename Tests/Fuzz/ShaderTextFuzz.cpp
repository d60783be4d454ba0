// Whatever a shader's text is, the parser gives a tree or says why not.
#include "Packer/DefaultResources/BuiltinShaders.h"
#include "Runtime/GfxDevice/Properties/ShaderErrors.h"
#include "Runtime/GfxDevice/Properties/ShaderKeywords.h"
#include "Runtime/ShadeWork/ParseShaderText.h"
#include "Runtime/ShadeWork/ParserShader.h"
#include "Tests/Fuzz/Fuzz.h"
#include <cstdlib>

// Three shaders in real use give the common syntax, expanded first, so that the seeds hold what
// the parser would be given.
std::vector<FuzzSeed> MakeFuzzSeeds() {
    std::vector<FuzzSeed> seeds;
    for (const char* file : {"Internal-Clear.shader", "Sky-SixSided.shader", "Sprites-Default.shader"})
        seeds.push_back(ToSeed(ExpandBuiltinShader(file)));
    // Packs constructs into one short text, such as GrabPass, UsePass, SubProgram and combiners,
    // so that a small change of bytes reaches many branches of the parser.
    seeds.push_back(ToSeed(std::string_view(R"(Shader "Seed" {
        Properties { [Toggle] _R ("", Range(0, 1)) = 0 _T ("", Cube) = "" { TexGen CubeReflect Matrix [_M] } }
        #warning thin /* ice */
        Category { Lighting On ColorMaterial Emission Material { Diffuse (1, [_G], 0) } SubShader {
            GrabPass { "_Behind" } UsePass "Other/BASE" BlendOp Max, Min AlphaTest Greater [_R]
            Pass {
                Program "vp" { SubProgram { ConstBuffer "B" 16 Vector 0 [_V] 3 Matrix 1 [_M] SetTexture 0 [_T] 2D } }
                SetTexture [_T] { Combine one - texture lerp(primary) previous Quad, texture * constant +- primary }
            }
        } }
        Fallback "Diffuse" Dependency "A" = "B"
    })")));
    return seeds;
}

// Fails when there is neither a tree nor an error. A tree that comes with errors is accepted, and
// so is a refusal that gives its reason.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    ShaderErrors errors;
    std::string_view text(reinterpret_cast<const char*>(data), size);
    if (!ParseShaderText(text, kGfxRendererOpenGLES20, errors) && !errors.HasErrors()) abort();

    // These tables are static and would carry names from one run to the next. They are emptied
    // after the condition above, where the parser's result was a temporary and has already ended.
    ShaderKeyword::Cleanup();
    ShadeWork::TagMap::Cleanup();
    FastPropertyName::CleanupNames();
    return 0;
}
