/*
 * Turns Metal source into functions that each own a GL shader, finds them by name, and links a
 * vertex function with a fragment function into a program. Library::Create translates the whole
 * source and then compiles the resulting shaders one by one; a single failure rejects the library.
 * Programs are cached weakly in the vertex function, so the cache alone doesn't keep one alive.
 */
#include "Platform/Metal/Library.h"
#include "Platform/Metal/Device.h"
#include "Platform/Metal/Emulation/Program.h"
#include <GLES3/gl3.h>
#include <algorithm>

namespace Mtl {
// Needs the scope that Create opens. A failed compilation goes unnoticed here; Create asks for the
// status afterwards.
Function::Function(std::shared_ptr<Device> device, TranslatedShader shader)
    : m_Device(std::move(device)),
      m_ID(++m_Device->lastFunctionID),
      m_Shader(std::move(shader)),
      m_Name(glCreateShader(m_Shader.stage == Stage::Vertex ? GL_VERTEX_SHADER : GL_FRAGMENT_SHADER)) {
    const char* text = m_Shader.glsl.c_str();
    glShaderSource(m_Name, 1, &text, nullptr);
    glCompileShader(m_Name);
    m_Shader.glsl = std::string(); // the driver has its copy
}

Function::~Function() {
    const Device::Scope scope(*m_Device);
    glDeleteShader(m_Name);
}

std::shared_ptr<Function> Function::Create(const std::shared_ptr<Device>& device, TranslatedShader shader,
                                           std::string& log) {
    const Device::Scope scope(*device);
    std::shared_ptr<Function> function(new Function(device, std::move(shader)));
    GLint isCompiled = 0;
    glGetShaderiv(function->m_Name, GL_COMPILE_STATUS, &isCompiled);
    if (isCompiled) return function;
    char messages[1024] = "";
    glGetShaderInfoLog(function->m_Name, sizeof messages, nullptr, messages);
    log = messages;
    return nullptr;
}

std::shared_ptr<Program> Function::LinkWith(const Function& fragment, std::string& log) {
    // Keyed by a counter rather than an address, which a later function could get after this one's
    // deletion. A missing entry is added empty, and locking it gives null.
    std::weak_ptr<Program>& known = m_Programs[fragment.m_ID];
    std::shared_ptr<Program> program = known.lock();
    if (program) return program;
    program = Program::Link(m_Device, *this, fragment, log);
    known = program;
    return program;
}

std::shared_ptr<Library> Library::Create(const std::shared_ptr<Device>& device, std::string_view source, Error& error) {
    auto library = std::make_shared<Library>();
    std::string log;
    for (TranslatedShader& shader : TranslateToGlsl(source, log))
        library->m_Functions.push_back(Function::Create(device, std::move(shader), log));
    // The driver may fail without a message, so an empty log alone doesn't prove success.
    if (log.empty() && !std::ranges::count(library->m_Functions, nullptr)) return library;
    error = {"Compilation failed", log};
    return nullptr;
}

std::shared_ptr<Function> Library::NewFunctionWithName(std::string_view name) const {
    for (const std::shared_ptr<Function>& function : m_Functions)
        if (function->GetShader().name == name) return function;
    return nullptr;
}
} // namespace Mtl
