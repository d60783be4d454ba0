#include "Runtime/GfxDevice/gles/Programs/TextureCombinerText.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/FixedFunction/TextureCombiner.h"

void WriteCombinerOperand(std::string& text, int stage, int channel, int modifier, int source) {
    static constexpr const char* kSources[] = {"prev", "texture", "_glesTextureEnvColor", "v_color"};
    static constexpr const char* kColors[] = {".rgba", ".rgb", ".a"};
    static constexpr const char* kAlphas[] = {".aaaa", ".aaa", ".a"};

    const bool isInverted = modifier == kCombinerOperandOneMinusColor || modifier == kCombinerOperandOneMinusAlpha;
    const bool isAlpha = modifier == kCombinerOperandAlpha || modifier == kCombinerOperandOneMinusAlpha;
    text += isInverted ? "(vec4(1.0) - " : "(";
    if (source >= kCombinerSourcePrevious && source <= kCombinerSourcePrimary) {
        text += kSources[source];
        if (source == kCombinerSourceConstant) text += std::to_string(stage);
    } else {
        PrintToConsole("Error: Unsupported combiner source %d\n", source);
        text += "vec4(1.0)";
    }
    text += ')';
    if (modifier <= kCombinerOperandOneMinusAlpha) text += (isAlpha ? kAlphas : kColors)[channel];
}

void WriteTextureCombiner(std::string& text, int stage, uint32_t combiner, int channel) {
    const DecodedCombiner decoded = DecodeTextureCombiner(combiner);
    CombinerOperation operation = decoded.operation;
    if (operation == kCombinerMultiplyAddSigned) {
        ReportError("Combiner function not supported by OpenGLES, defaulting to LERP!");
        operation = kCombinerLerp;
    }
    if (operation == kCombinerDot3 || operation == kCombinerDot3RGBA) { // writes alpha too, from the colours
        if (channel == kCombineAlpha) return;
        channel = kCombineAll;
    }

    static constexpr const char* kTypes[] = {"vec4", "vec3", "float"};
    static constexpr const char* kParts[] = {"", ".rgb", ".a"};
    const std::string type = kTypes[channel];
    auto write = [&](int argument, int operandChannel) {
        std::string name;
        WriteCombinerOperand(name, stage, operandChannel, decoded.operand[argument], decoded.source[argument]);
        return name;
    };
    std::string a = write(0, channel);
    auto b = [&] { return write(1, channel); };
    auto c = [&] { return write(2, channel); };
    auto dot = [&] {
        return "4.0 * dot(" + write(0, kCombineColor) + " - vec3(0.5), " + write(1, kCombineColor) + " - vec3(0.5))";
    };

    text += std::string("        color") + kParts[channel] + " = ";
    switch (operation) {
    case kCombinerReplace: text += a; break;
    case kCombinerModulate: text += a + " * " + b(); break;
    case kCombinerAdd: text += "(" + a + " + " + b() + ")"; break;
    case kCombinerAddSigned: text += "(" + a + " + " + b() + " - " + type + "(0.5))"; break;
    case kCombinerSubtract: text += "(" + a + " - " + b() + ")"; break;
    case kCombinerLerp: text += "mix(" + b() + ", " + a + ", " + write(2, kCombineAlpha) + ")"; break;
    case kCombinerDot3: text += type + "(vec3(" + dot() + "), " + write(0, kCombineAlpha) + ")"; break;
    case kCombinerDot3RGBA: text += type + "(" + dot() + ")"; break;
    case kCombinerMultiplyAdd: text += "(" + a + " * " + c() + " + " + b() + ")"; break;
    case kCombinerMultiplySubtract: text += "(" + a + " * " + c() + " - " + b() + ")"; break;
    default: ReportError("Error: Unsupported combiner operation %d\n", operation); text += type + "(1.0)";
    }
    if (decoded.scale != 1) text += " * float(" + std::to_string(decoded.scale) + ".0)";
    text += ";\n";
}
