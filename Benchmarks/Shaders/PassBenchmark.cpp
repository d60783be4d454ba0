// Setting a material's pass up for a draw, on a device that does nothing with it. The baseline hands the device the
// same states and values ready-made: the difference is what resolving properties and selecting variants costs.
#include "Benchmarks/Objects/Ratio.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/Pass.h"
#include "Runtime/Shaders/RegisterShaders.h"
#include "Runtime/TextAssets/RegisterTextAssets.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Tests/Support/TestGfxDevice.h"
#include "Tests/Support/TestShaders.h"

namespace {
/// A lit, textured surface. The scene enables the keywords of the last variant.
std::string MakeText(int variantCount) {
    std::string variants;
    for (int variant = 0; variant < variantCount; ++variant) {
        variants += "SubProgram { Keywords { ";
        // Writes a keyword for each bit set in the variant's number and stops when no higher bit
        // is left. Variant 5, binary 101, gets K0 and K2, and variant 0 gets none.
        for (int bit = 0; variant >> bit; ++bit)
            if (variant >> bit & 1) variants += "\"K" + std::to_string(bit) + "\" ";
        variants += R"(} "!!GLES uniform vec4 _Color; uniform vec4 _MainTex_ST; uniform float _Cutoff;
            uniform vec4 _LightColor0; uniform mat4 ulmar_MatrixVP; uniform sampler2D _MainTex;" })";
    }
    return R"(Shader "Lit" {
        Properties { _Color ("", Color) = (1, 1, 1, 1) _Cutoff ("", Float) = 0 _Cull ("", Float) = 2
                     _MainTex ("", 2D) = "white" {} }
        SubShader { Pass { Cull [_Cull] Program "vp" { )" +
           variants + R"( } Program "fp" { SubProgram { "!!GLES" } } } } })";
}

struct Scene {
    // The material is the last member, so the device, the engine and the programs already exist
    // when MakeMaterial runs. Moving it up would break that.
    explicit Scene(int variantCount) : material(MakeMaterial(MakeText(variantCount))) {
        // Recording the calls would add its own cost to what is measured.
        device.isRecording = false;
        // Enables K0 up to the highest bit below the count: K0 to K3 for 16, which is exactly
        // variant 15, and nothing for 1. The keywords match the last variant only if the count is
        // a power of two: with 5, K0 to K2 would stand for variant 7, while the last is 4.
        for (int bit = 0; 1 << bit < variantCount; ++bit) material->EnableKeyword("K" + std::to_string(bit));
        // Sets the pass once ahead, so that work done only at first use isn't measured.
        // Pass_Baseline also takes its values from this call.
        material->SetPass(0);
    }
    TestGfxDevice device;
    EngineForBenchmark engine{{RegisterObjects, RegisterTextAssets, RegisterTextures, RegisterShaders}};
    FakeGpuPrograms programs;
    Material* material;
};
} // namespace

/// The time stays level however many variants there are.
static void Pass_Apply(benchmark::State& state) {
    Scene scene(int(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(scene.material->SetPass(0));
}
BENCHMARK(Pass_Apply)->Arg(1)->Arg(16)->Arg(256);

static void Pass_ApplyAfterAChange(benchmark::State& state) {
    Scene scene(16);
    const FastPropertyName color("_Color");
    float alpha = 0;
    for (auto _ : state) {
        // The colour changes from round to round, so that SetPass can't go on using the values it
        // resolved before.
        scene.material->SetColor(color, {1, 1, 1, alpha += 0.01f});
        benchmark::DoNotOptimize(scene.material->SetPass(0));
    }
}
BENCHMARK(Pass_ApplyAfterAChange);

static void Pass_Baseline(benchmark::State& state) {
    Scene scene(1);
    GfxThreadableDevice& device = scene.device;
    auto& vertexProgram = scene.material->GetShader()->GetPass(0, 0)->state.programs[kShaderStageVertex];
    // The scene has one variant, without keywords, so an empty set selects it.
    CompiledPassProgram& variant = *vertexProgram->SelectVariant({});
    // A copy of what SetPass handed to the device when the scene was made. The loop passes these
    // bytes back to the same device, so they mustn't live in the device's own storage.
    const std::vector<uint8_t> prepared = scene.device.programValues[kShaderStageVertex];
    // This array and the next two are parallel, with one entry per shader stage. Only the vertex
    // program's entry is filled, and the others stay null.
    GpuProgram* const programs[kShaderStageCount] = {nullptr, variant.gpuProgram};
    const GpuProgramParameters* const parameters[kShaderStageCount] = {nullptr, &variant.GetParameters(kFogDisabled)};
    const uint8_t* const values[kShaderStageCount] = {nullptr, prepared.data()};
    // The four state objects are made once, before the loop, which then only sets them.
    const auto* blend = device.CreateBlendState({});
    const auto* depth = device.CreateDepthState({});
    const auto* raster = device.CreateRasterState({});
    const auto* stencil = device.CreateStencilState({});
    for (auto _ : state) {
        device.DisableFog();
        device.SetShadersThreadable(&variant.channels, programs, parameters, values);
        device.SetFFLighting(false, false, kColorMaterialNone);
        device.SetMaterial({}, {}, {}, {}, 0);
        device.SetColor({});
        device.SetBlendState(blend, 0);
        device.SetDepthState(depth);
        device.SetRasterState(raster);
        device.SetStencilState(stencil, 0);
    }
}
BENCHMARK(Pass_Baseline);
