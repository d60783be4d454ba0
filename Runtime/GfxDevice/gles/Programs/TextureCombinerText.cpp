#include "Runtime/GfxDevice/gles/Programs/TextureCombinerText.h"
#include "Runtime/Core/Report.h"

namespace {
enum Operation : int {
    kReplace,
    kModulate,
    kAdd,
    kAddSigned,
    kSubtract,
    kLerp,
    kDot3,
    kDot3RGBA,
    kMultiplyAdd,
    kMultiplySubtract,
};
struct Operand {
    int source, modifier;
};
} // namespace

void WriteCombinerOperand(std::string& text, int stage, int channel, int modifier, int source) {
    static constexpr const char* kSources[] = {"prev", "texture", "_glesTextureEnvColor", "v_color"};
    static constexpr const char* kColors[] = {".rgba", ".rgb", ".a"};
    static constexpr const char* kAlphas[] = {".aaaa", ".aaa", ".a"};

    text += modifier == 2 || modifier == 3 ? "(vec4(1.0) - " : "(";
    if (source >= 0 && source <= 3) {
        text += kSources[source];
        if (source == 2) text += std::to_string(stage);
    } else {
        PrintToConsole("Error: Unsupported combiner source %d\n", source);
        text += "vec4(1.0)";
    }
    text += ')';
    if (modifier <= 3) text += (modifier & 1 ? kAlphas : kColors)[channel];
}

void WriteTextureCombiner(std::string& text, int stage, uint32_t combiner, int channel) {
    Operand first{int(combiner >> 16 & 3), int(combiner >> 18 & 63)};
    Operand second{int(combiner & 3), int(combiner >> 2 & 63)};
    Operand third{int(combiner >> 8 & 3), int((combiner >> 10 & 6) | 1)};
    int operation = int(combiner >> 8 & 255), scale = int(combiner >> 24);
    if (combiner & 0x8000) {
        static constexpr Operation kOperations[] = {kLerp, kMultiplyAdd, kLerp, kMultiplySubtract};
        int kind = int(combiner >> 13 & 3);
        if (kind == 2) ReportError("Combiner function not supported by OpenGLES, defaulting to LERP!");
        operation = kOperations[kind];
    }
    if (operation == kDot3 || operation == kDot3RGBA) { // writes alpha too, from the colours
        if (channel == kCombineAlpha) return;
        channel = kCombineAll;
    }

    static constexpr const char* kTypes[] = {"vec4", "vec3", "float"};
    static constexpr const char* kParts[] = {"", ".rgb", ".a"};
    const std::string type = kTypes[channel];
    auto write = [&](const Operand& operand, int operandChannel) {
        std::string name;
        WriteCombinerOperand(name, stage, operandChannel, operand.modifier, operand.source);
        return name;
    };
    std::string a = write(first, channel);
    auto b = [&] { return write(second, channel); };
    auto c = [&] { return write(third, channel); };
    auto dot = [&] {
        return "4.0 * dot(" + write(first, kCombineColor) + " - vec3(0.5), " + write(second, kCombineColor) +
               " - vec3(0.5))";
    };

    text += std::string("        color") + kParts[channel] + " = ";
    switch (operation) {
    case kReplace: text += a; break;
    case kModulate: text += a + " * " + b(); break;
    case kAdd: text += "(" + a + " + " + b() + ")"; break;
    case kAddSigned: text += "(" + a + " + " + b() + " - " + type + "(0.5))"; break;
    case kSubtract: text += "(" + a + " - " + b() + ")"; break;
    case kLerp: text += "mix(" + b() + ", " + a + ", " + write(third, kCombineAlpha) + ")"; break;
    case kDot3: text += type + "(vec3(" + dot() + "), " + write(first, kCombineAlpha) + ")"; break;
    case kDot3RGBA: text += type + "(" + dot() + ")"; break;
    case kMultiplyAdd: text += "(" + a + " * " + c() + " + " + b() + ")"; break;
    case kMultiplySubtract: text += "(" + a + " * " + c() + " - " + b() + ")"; break;
    default: ReportError("Error: Unsupported combiner operation %d\n", operation); text += type + "(1.0)";
    }
    if (scale != 1) text += " * float(" + std::to_string(scale) + ".0)";
    text += ";\n";
}
