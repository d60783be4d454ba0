// Whatever a shader's text is, a material can be made of it, and each of its passes can be set up.
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/RegisterShaders.h"
#include "Runtime/TextAssets/RegisterTextAssets.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/TestGfxDevice.h"
#include "Tests/Support/TestShaders.h"

// Makes a material of the input's shader text and sets up the passes of each subshader on a test
// device. The device, the object model and the programs are built anew for each input, next to a
// second shader named "Other". The seed refers to that shader for a pass and as its fallback, and
// "Other" falls back to "Seed" in turn, so the pair forms a cycle.
std::vector<FuzzSeed> MakeFuzzSeeds() {
    return {ToSeed(std::string_view(R"(Shader "Seed" {
        Properties { _R ("", Range(0, 1)) = 0 _C ("", Color) = (1, 1, 1, 1) _T ("", 2D) = "white" { Matrix [_M] } }
        SubShader {
            Tags { "Queue" = "Geometry+1" } LOD 100
            GrabPass { "_Behind" } UsePass "Other/BASE"
            Pass {
                Cull [_R] ZWrite [_Undeclared] Stencil { Ref [_R] Comp Equal } Tags { "LightMode" = "ShadowCaster" }
                Program "vp" { SubProgram { Keywords { "A" } "!!GLES uniform vec4 _C; uniform mat4 _M;"
                                            Vector 0 [_V] 3 Matrix 1 [_M] SetTexture 1 [_T] 2D SetBuffer 0 [_B] } }
                Program "fp" { SubProgram { "!!GLES" } }
            }
            Pass { BindChannels { Bind "texcoord1", texcoord } Lighting On SetTexture [_T] { ConstantColor [_C] } }
        }
        Fallback "Other" Dependency "A" = "Seed"
    })"))};
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    gGraphicsCaps.maxTexImageUnits = 4;
    gGraphicsCaps.hasRenderToTexture = true;
    gGraphicsCaps.npotRenderTextureSupport = NPOTSupport::Full;
    // Locals are destroyed in reverse order, so the programs and the model go before the device.
    TestGfxDevice device;
    device.isRecording = false;
    ObjectModel model({RegisterObjects, RegisterTextAssets, RegisterTextures, RegisterShaders});
    FakeGpuPrograms programs;
    // This has to exist before the input is parsed, because the seed takes the pass "Other/BASE"
    // from it.
    MakeShader(R"(Shader "Other" { SubShader { Pass { Name "Base" } } Fallback "Seed" })");
    Material* material = MakeMaterial({reinterpret_cast<const char*>(data), size});
    Shader::ReloadAllShaders(); // closes the cycle of fallbacks

    // Fetched after the reload, so the loops walk the shader in its reloaded state.
    const ShadeWork::RuntimeShader& shader = *material->GetShader()->GetRuntimeShader();
    for (int subShader = 0; subShader < int(shader.subShaders.size()); ++subShader) {
        for (int pass = 0; pass < shader.GetSubShader(subShader).passCount; ++pass) material->SetPass(pass, subShader);
        // Asked of each subshader, whether or not it has a shadow caster pass.
        material->SetShadowCasterPass(subShader);
    }
    material->GetShadowCasterHash();
    Shader::ReleaseQueuedShaderObjects();
    // Sets a pass once more after the release, so a pass that still leaned on a released object
    // would show it here.
    material->SetPass(0);
    return 0;
}
