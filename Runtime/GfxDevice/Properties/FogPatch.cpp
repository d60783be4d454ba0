#include "Runtime/GfxDevice/Properties/FogPatch.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/Core/Text/Numbers.h"
#include "Runtime/Core/Text/Replace.h"
#include "Runtime/GfxDevice/GfxTypes.h"
#include <algorithm>

static constexpr std::string_view kWhiteSpace = "\t\n\v\f\r ";

static size_t SkipWhiteSpace(std::string_view source, size_t start) {
    return std::min(source.find_first_not_of(kWhiteSpace, start), source.size());
}

bool CanUseVertexFogColor(std::string_view vertexSource, int maximumVaryings) {
    static constexpr std::string_view kVarying = "varying ";
    int count = 0;
    size_t position = vertexSource.find(kVarying);
    while (position != vertexSource.npos) {
        ++count;
        position = vertexSource.find(kVarying, position + kVarying.size());
    }
    return count + 2 <= maximumVaryings;
}

int GetGLSLVersion(std::string_view source, size_t start) {
    static constexpr std::string_view kVersion = "version";
    start = SkipWhiteSpace(source, start);
    if (!source.substr(start).starts_with('#')) return 0;
    start = SkipWhiteSpace(source, start + 1);
    if (!source.substr(start).starts_with(kVersion)) return 0;
    return StringToInt(std::string(source.substr(start + kVersion.size(), 32)).c_str());
}

size_t SkipGLSLDirectives(std::string_view source, size_t start) {
    while (true) {
        start = SkipWhiteSpace(source, start);
        if (!source.substr(start).starts_with('#')) return start;
        start = std::min(source.find_first_of("\r\n", start), source.size());
    }
}

bool SkipPastStatement(std::string_view source, size_t& position) {
    position = std::min(source.find(';', position), source.size());
    position = std::min(source.find_first_not_of("\r\n", position + 1), source.size());
    return position < source.size();
}

static std::string GetFogStatement(int fogMode, bool vertexFogColor) {
    std::string text;
    const char* factor = "exp2(-_patchFog)";
    if (fogMode == kFogLinear) factor = "_ulmar_FogParams.z * gl_Position.z + _ulmar_FogParams.w";
    if (fogMode == kFogExp) text = "  float _patchFog = _ulmar_FogParams.y * gl_Position.z;\n";
    if (fogMode == kFogExp2)
        text = "  float _patchFog = _ulmar_FogParams.x * gl_Position.z;\n  _patchFog = _patchFog * _patchFog;\n";
    if (!vertexFogColor) return text + FormatString("  _ulmar_FogVar = clamp (%s, 0.0, 1.0);\n", factor);
    return text + FormatString("  _ulmar_FogVar = vec4(clamp (%s, 0.0, 1.0)); _ulmar_FogVar.a = 1.0;\n"
                               "  _ulmar_FogColorPreMul = _ulmar_FogColor * (vec4(1.0)-_ulmar_FogVar);\n",
                               factor);
}

static void InsertDeclarations(std::string& vertex, std::string& fragment, bool vertexFogColor) {
    bool modern = GetGLSLVersion(vertexFogColor ? vertex : fragment) >= 150;
    const char *out = modern ? "out" : "varying", *in = modern ? "in" : "varying";
    std::string vertexText = "uniform highp vec4 _ulmar_FogParams;\n", fragmentText;
    if (vertexFogColor) {
        static constexpr char kVaryings[] = "%s lowp vec4 _ulmar_FogColorPreMul;\n%s lowp vec4 _ulmar_FogVar;\n";
        vertexText += "uniform lowp vec4 _ulmar_FogColor;\n" + FormatString(kVaryings, out, out);
        fragmentText = FormatString(kVaryings, in, in);
    } else {
        vertexText += FormatString("%s lowp float _ulmar_FogVar;\n", out);
        fragmentText = FormatString("uniform lowp vec4 _ulmar_FogColor;\n%s lowp float _ulmar_FogVar;\n", in);
    }
    vertex.insert(SkipGLSLDirectives(vertex), vertexText);
    fragment.insert(SkipGLSLDirectives(fragment), fragmentText);
}

/// Inserts the fog statement right after the first statement that mentions gl_Position.
static bool PatchVertexCode(std::string& vertex, int fogMode, bool vertexFogColor) {
    size_t position = vertex.find("gl_Position");
    if (position == vertex.npos || !SkipPastStatement(vertex, position)) return false;
    vertex.insert(position, GetFogStatement(fogMode, vertexFogColor));
    return true;
}

/// Finds "main" as a whole word, not as a part of names such as "mainColor" or "remainder".
static size_t FindMain(const std::string& source) {
    static constexpr std::string_view kMain = "main";
    auto isInName = [](char c) { return isalnum(uint8_t(c)) || c == '_'; };
    size_t start = source.find(kMain);
    while (start != source.npos &&
           ((start > 0 && isInName(source[start - 1])) || isInName(source[start + kMain.size()])))
        start = source.find(kMain, start + 1);
    return start;
}

/// Replaces the program's output by a local variable, which is blended with the fog at the end of main.
static bool PatchFragmentCode(std::string& fragment, bool vertexFogColor) {
    static constexpr const char* kOutputs[] = {"gl_FragData[0]", "gl_FragColor", "_glesFragData[0]", "_glesFragColor"};
    auto output = std::find_if(std::begin(kOutputs), std::end(kOutputs),
                               [&](const char* name) { return fragment.find(name) != fragment.npos; });
    if (output == std::end(kOutputs)) return false;

    size_t start = fragment.find('{', FindMain(fragment));
    start = start == fragment.npos ? 0 : start + 1;
    fragment.insert(start, "\nlowp vec4 _patchFragColor;\n");
    ReplaceAll(fragment, *output, "_patchFragColor", start);

    size_t end = fragment.rfind('}');
    if (end == fragment.npos) return false;
    if (end > 0 && fragment[end - 1] == '\n') end--;
    const char* blend = vertexFogColor ? "\n  %s = _patchFragColor * _ulmar_FogVar + _ulmar_FogColorPreMul;\n"
                                       : "\n  _patchFragColor.rgb = mix (_ulmar_FogColor.rgb, _patchFragColor.rgb, "
                                         "_ulmar_FogVar); %s = _patchFragColor;\n";
    fragment.insert(end, FormatString(blend, *output));
    return true;
}

bool PatchShaderFogGLES(std::string& vertexSource, std::string& fragmentSource, int fogMode, bool vertexFogColor) {
    InsertDeclarations(vertexSource, fragmentSource, vertexFogColor);
    return PatchVertexCode(vertexSource, fogMode, vertexFogColor) && PatchFragmentCode(fragmentSource, vertexFogColor);
}
