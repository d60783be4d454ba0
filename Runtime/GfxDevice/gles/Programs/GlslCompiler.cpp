#include "Runtime/GfxDevice/gles/Programs/GlslCompiler.h"
#include "Runtime/Core/Log/Console.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/CurrentShaderName.h"
#include "Runtime/GfxDevice/Properties/FogPatch.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include <algorithm>

std::string ExtractDefineBlock(std::string_view name, std::string& text) {
    static constexpr std::string_view kEnd = "#endif", kIf = "#if";
    std::string opening = "#ifdef ";
    opening += name;
    size_t start = text.find(opening);
    if (start == text.npos) return "";

    size_t position = start + opening.size(), end = 0;
    int depth = 1;
    while (depth > 0) {
        end = text.find(kEnd, position);
        if (end == text.npos) return "";
        const size_t nested = text.find(kIf, position);
        depth += nested < end ? 1 : -1;
        position = std::min(nested, end) + 1;
    }
    std::string block = text.substr(start + opening.size(), end - start - opening.size());
    text.erase(start, end + kEnd.size() + 1 - start); // including the line feed
    return block;
}

void InsertDefaultPrecision(std::string& fragmentText) {
    fragmentText.insert(SkipGLSLDirectives(fragmentText), gGraphicsCaps.useHighpFragmentPrecision
                                                              ? "precision highp float;\n"
                                                              : "precision mediump float;\n");
}

bool ReportGlslInfoLog(uint32_t object, GlslObjectKind kind, const std::string* text) {
    char log[4096] = "";
    (kind == kGlslProgram ? gl.GetProgramInfoLog : gl.GetShaderInfoLog)(object, sizeof log, nullptr, log);
    if (!*log) return false;
    if (text) {
        ReportError("-------- %s\n", CurrentShaderName.c_str());
        ReportError("-------- failed compiling %s:\n",
                    kind == kGlslVertexShader ? "vertex program" : "fragment shader");
        PrintLongText(text->c_str());
    }
    ReportError("-------- GLSL error: %s\n\n", log);
    return true;
}

bool CompileGlslShader(uint32_t shader, GlslObjectKind stage, const std::string& text) {
    const char* source = text.c_str();
    gl.ShaderSource(shader, 1, &source, nullptr);
    gl.CompileShader(shader);
    GLint isCompiled = GL_FALSE;
    gl.GetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
    if (!isCompiled) ReportGlslInfoLog(shader, stage, &text);
    return isCompiled;
}

bool LinkGlslProgram(uint32_t program, uint32_t vertexShader, uint32_t fragmentShader) {
    gl.AttachShader(program, vertexShader);
    gl.AttachShader(program, fragmentShader);
    gl.LinkProgram(program);
    GLint isLinked = GL_FALSE;
    gl.GetProgramiv(program, GL_LINK_STATUS, &isLinked);
    if (!isLinked) ReportGlslInfoLog(program, kGlslProgram);
    return isLinked;
}

bool LinkGlslProgram(uint32_t program, const std::string& vertexText, const std::string& fragmentText) {
    GLuint vertexShader = gl.CreateShader(GL_VERTEX_SHADER), fragmentShader = gl.CreateShader(GL_FRAGMENT_SHADER);
    bool isLinked = CompileGlslShader(vertexShader, kGlslVertexShader, vertexText) &&
                    CompileGlslShader(fragmentShader, kGlslFragmentShader, fragmentText) &&
                    LinkGlslProgram(program, vertexShader, fragmentShader);
    gl.DeleteShader(vertexShader); // takes effect once the program is deleted
    gl.DeleteShader(fragmentShader);
    return isLinked;
}
