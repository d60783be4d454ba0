#include "Runtime/GfxDevice/gles/Programs/FixedFunctionText.h"
#include "Runtime/GfxDevice/gles/Programs/TextureCombinerText.h"

static void WriteFragmentDeclarations(std::string& text, const FixedFunctionState& state, bool modern) {
    const char* in = modern ? "in " : "varying ";
    Append(text, in, "lowp vec4 v_color;\n");
    if (state.HasAlphaTest()) text += "uniform lowp float _glesAlphaTestReference;\n";
    if (state.fogMode > 0) Append(text, in, "lowp vec4 _glesFogColorPreMul;\n", in, "lowp vec4 _glesFogVar;\n");
    for (int i = 0; i < state.stageCount; ++i) {
        Append(text, in, GetTexCoordVarying(state, i), i, ";\n");
        Append(text, state.IsCube(i) ? "uniform samplerCube u_sampler" : "uniform sampler2D u_sampler", i, ";\n");
        Append(text, "uniform lowp vec4 _glesTextureEnvColor", i, ";\n");
    }
    if (modern) text += "out lowp vec4 _glesFragColor;\n";
}

static void WriteStage(std::string& text, const FixedFunctionState& state, int i, bool modern) {
    const char* lookUp = modern ? "texture" : state.IsCube(i) ? "textureCube" : "texture2D";
    Append(text, "    {\n        /* Combiner ", i, " */\n");
    Append(text, "        lowp vec4 texture = ", lookUp, "(u_sampler", i, ", v_texCoord", i, ");\n");
    Append(text, "        lowp vec4 prev = ", i ? "color" : "v_color", ";\n");
    if (state.colorCombiners[i] == state.alphaCombiners[i]) {
        WriteTextureCombiner(text, i, state.colorCombiners[i], kCombineAll);
    } else {
        WriteTextureCombiner(text, i, state.colorCombiners[i], kCombineColor);
        WriteTextureCombiner(text, i, state.alphaCombiners[i], kCombineAlpha);
    }
    text += "    }\n";
}

static void WriteAlphaTest(std::string& text, CompareFunction function) {
    // For each compare function, the comparison under which a pixel fails. With Never all pixels do.
    static constexpr const char* kFailures[] = {"", "", ">=", "!=", ">", "<=", "==", "<"};
    if (function != CompareFunction::Never)
        Append(text, "    if (color.a ", kFailures[int(function)], "_glesAlphaTestReference)\n");
    text += "        discard;\n";
}

std::string GenerateFixedFunctionFragmentShader(const FixedFunctionState& state, int version) {
    std::string text;
    bool modern = version >= 300;
    if (modern) Append(text, "#version ", version, " es\n");
    WriteFragmentDeclarations(text, state, modern);

    text += "\nvoid main()\n{\n    lowp vec4 color = v_color;\n";
    for (int i = 0; i < state.stageCount; ++i)
        if (!state.IsCube(i) && state.texGenModes[i] == kTexGenObjectLinear)
            Append(text, "\thighp vec2 v_texCoord", i, " = v_texGenObjCoord", i, ".xy / v_texGenObjCoord", i, ".w;\n");
    for (int i = 0; i < state.stageCount; ++i) WriteStage(text, state, i, modern);

    Append(text, "    ", modern ? "_glesFragColor" : "gl_FragColor", " = color");
    text += state.fogMode > 0 ? " * _glesFogVar + _glesFogColorPreMul;\n" : ";\n";
    if (state.HasAlphaTest()) WriteAlphaTest(text, CompareFunction(state.alphaFunc));
    return text + "}\n";
}
