// Parsing grows linearly with the text: the bytes per second stay level, and the fitted complexity is N.
#include "Runtime/GfxDevice/Properties/ShaderErrors.h"
#include "Runtime/ShadeWork/ParseShaderText.h"
#include "Runtime/ShadeWork/ParserShader.h"
#include <benchmark/benchmark.h>

// Builds one shader with `state.range(0)` copies of the pass before the loop, so that only parsing
// is timed.
static void ParseRepeated(benchmark::State& state, const std::string& pass) {
    std::string text = "Shader \"Long\" { SubShader {\n";
    for (int i = 0; i < state.range(0); ++i) text += pass;
    text += "} }";

    for (auto _ : state) {
        // New for each round, so that messages can't pile up from one parse to the next.
        ShaderErrors errors;
        if (!ParseShaderText(text, kGfxRendererOpenGLES20, errors)) state.SkipWithError("not parsed");
    }
    state.SetBytesProcessed(int64_t(state.iterations() * text.size()));
    // The complexity is fitted to the length of the text, not to the number of passes, so the
    // fixed text around them doesn't distort it.
    state.SetComplexityN(int64_t(text.size()));
}

static void Parse_Statements(benchmark::State& state) {
    ParseRepeated(state, R"(Pass { // fixed function
        Tags { "LightMode" = "Vertex" }
        Blend SrcAlpha OneMinusSrcAlpha ZWrite Off ColorMask RGB Lighting On
        Material { Diffuse [_Color] Ambient (0.5, 0.5, 0.5, 1) } /* lit */
        SetTexture [_MainTex] { Combine texture * primary Double, texture * primary }
    })");
}
BENCHMARK(Parse_Statements)->Range(8, 4096)->Complexity();

static void Parse_Programs(benchmark::State& state) {
    std::string body;
    // A line has 38 characters, so a body has 3,800. With two of them per pass, 512 passes come to
    // about 3.9 MB.
    for (int line = 0; line < 100; ++line) body += "    color += texture2D(_MainTex, uv);\n";
    auto subProgram = [&](const char* platform) {
        return std::string("SubProgram \"") + platform + "\" { Keywords { \"SPOT\" } \"" + body + "\" }";
    };
    ParseRepeated(state, "Pass { Program \"vp\" {" + subProgram("gles ") + subProgram("gles3 ") + "} }");
}
BENCHMARK(Parse_Programs)->Range(8, 512)->Complexity(); // up to 4 MB: longer texts measure page faults
