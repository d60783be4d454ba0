#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionState.h"
#include "Runtime/GfxDevice/FixedFunction/TextureCombiner.h"
#include "Runtime/GfxDevice/metal/Programs/FixedFunctionSourceMTL.h"

namespace {
/// The channels that a combiner line writes.
enum Channels { kWholeColor, kRGB, kAlpha };
constexpr const char* kTargets[] = {"color", "color.rgb", "color.a"};
constexpr const char* kTypes[] = {"float4", "float3", "float"};
constexpr const char* kColorSwizzles[] = {".rgba", ".rgb", ".a"};
constexpr const char* kAlphaSwizzles[] = {".aaaa", ".aaa", ".a"};

std::string GetSourceName(CombinerSource source, int stage) {
    switch (source) {
    case kCombinerSourcePrevious: return "prev";
    case kCombinerSourceTexture: return "texture";
    case kCombinerSourceConstant: return FormatString("mtl_u.textureEnvColor%d", stage);
    case kCombinerSourcePrimary: return "mtl_i.v_color";
    }
    PrintToConsole("Error: Unsupported combiner source %d\n", source);
    return "float4(1.0)";
}

std::string WriteCombinerSourceMTL(int stage, Channels channels, CombinerOperand operand, CombinerSource source) {
    const bool isInverted = operand == kCombinerOperandOneMinusColor || operand == kCombinerOperandOneMinusAlpha;
    const bool isAlpha = operand == kCombinerOperandAlpha || operand == kCombinerOperandOneMinusAlpha;
    const std::string value = (isInverted ? "(float4(1.0) - " : "(") + GetSourceName(source, stage) + ")";
    return operand > kCombinerOperandOneMinusAlpha ? value
                                                   : value + (isAlpha ? kAlphaSwizzles : kColorSwizzles)[channels];
}

std::string GetExpression(const DecodedCombiner& combiner, int stage, Channels channels) {
    auto argument = [&](int index, Channels read) {
        return WriteCombinerSourceMTL(stage, read, combiner.operand[index], combiner.source[index]);
    };
    const std::string a = argument(0, channels), b = argument(1, channels), c = argument(2, channels);
    const std::string type = kTypes[channels];
    const std::string dot = "dot(" + argument(0, kRGB) + " - float3(0.5), " + argument(1, kRGB) + " - float3(0.5))";
    switch (combiner.operation) {
    case kCombinerReplace: return a;
    case kCombinerModulate: return a + " * " + b;
    case kCombinerAdd: return "(" + a + " + " + b + ")";
    case kCombinerAddSigned: return "(" + a + " + " + b + " - " + type + "(0.5))";
    case kCombinerSubtract: return "(" + a + " - " + b + ")";
    case kCombinerLerp: return "mix(" + b + ", " + a + ", " + argument(2, kAlpha) + ")";
    case kCombinerDot3:
        if (channels != kWholeColor) return type + "(4.0* " + dot + ")";
        return "float4(float3(4.0 * " + dot + "), " + argument(0, kAlpha) + ")";
    case kCombinerDot3RGBA: return type + "(4.0 * " + dot + ")";
    case kCombinerMultiplyAdd: return "(" + a + " * " + c + " + " + b + ")";
    case kCombinerMultiplySubtract: return "(" + a + " * " + c + " - " + b + ")";
    default: ReportError("Error: Unknown combiner operation %d\n", combiner.operation); return type + "(1.0)";
    }
}

void WriteCombinerLineMTL(std::string& out, int stage, uint32_t word, Channels channels) {
    const DecodedCombiner combiner = DecodeTextureCombiner(word);
    out += std::string("        ") + kTargets[channels] + " = " + GetExpression(combiner, stage, channels);
    if (combiner.scale != 1) out += FormatString(" * float(%d.0)", combiner.scale);
    out += ";\n";
}

void WriteStage(std::string& out, const FixedFunctionState& state, int stage) {
    auto write = [&](std::string_view text) { WriteNumberedMTL(out, text, stage); };
    write("    {\n        /* Combiner # */\n");
    if (StageUsesTextureMTL(state, stage)) {
        const bool isProjective = state.texGenModes[stage] == kTexGenObjectLinear && !state.IsCube(stage);
        if (isProjective) write("\tfloat2 texCoord# = mtl_i.texcoord#.xy / mtl_i.texcoord#.w;\n");
        write("\t\tfloat4 texture = tex#.sample(smp#, ");
        write(isProjective ? "texCoord#" : "mtl_i.texcoord#");
        out += state.IsCube(stage) ? ".xyz);\n" : ".xy);\n";
    }
    out += stage == 0 ? "\t\tfloat4 prev = mtl_i.v_color;\n" : "\t\tfloat4 prev = color;\n";
    out += "\t\t(void)prev;\n";
    if (state.colorCombiners[stage] == state.alphaCombiners[stage]) {
        WriteCombinerLineMTL(out, stage, state.colorCombiners[stage], kWholeColor);
    } else {
        WriteCombinerLineMTL(out, stage, state.colorCombiners[stage], kRGB);
        WriteCombinerLineMTL(out, stage, state.alphaCombiners[stage], kAlpha);
    }
    out += "    }\n";
}

void WriteAlphaTest(std::string& out, CompareFunction function) {
    static constexpr const char* kFailures[] = {" >= ", " != ", " > ", " <= ", " == ", " < "}; // indexed from Less on
    if (function < CompareFunction::Never || function >= CompareFunction::Always) return;
    if (function != CompareFunction::Never)
        out += FormatString("    if(color.a%smtl_u.alphaTestReference.a)\n",
                            kFailures[int(function) - int(CompareFunction::Less)]);
    out += "        discard_fragment();\n";
}
} // namespace

void WriteFixedFunctionFragmentShaderMTL(std::string& out, const FixedFunctionState& state) {
    out += "struct ffpMtlFShaderInput\n{\n\tfloat4 v_color;\n";
    WriteVaryingsMTL(out, state);
    out += "};\n"
           "struct ffpMtlFShaderOutput\n{\n\tfloat4 fragData0 [[color(0)]];\n};\n";
    WriteFragmentUniformsMTL(out);

    out += "fragment ffpMtlFShaderOutput ffpMtlFShaderMain(\n\tffpMtlFShaderInput mtl_i [[stage_in]],\n";
    for (int stage = 0; stage < state.stageCount; ++stage) {
        out += state.IsCube(stage) ? "\ttexturecube<float>" : "\ttexture2d<float>";
        WriteNumberedMTL(out, " tex# [[texture(#)]], sampler smp# [[sampler(#)]],\n", stage);
    }
    out += "\tconstant ffpMtlFShaderUniform& mtl_u [[buffer(0)]]\n)\n{\n"
           "\tffpMtlFShaderOutput mtl_o;\n"
           "    float4 color = mtl_i.v_color;\n";
    for (int stage = 0; stage < state.stageCount; ++stage) WriteStage(out, state, stage);
    if (state.fogMode > 0) out += "\tcolor = color * mtl_i.fogVar + mtl_i.fogColorPreMul;\n";
    WriteAlphaTest(out, CompareFunction(state.alphaFunc));
    out += "\tmtl_o.fragData0 = color;\n\treturn mtl_o;\n};\n";
}
