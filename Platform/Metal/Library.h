#pragma once
#include "Platform/Metal/Translator/Translator.h"
#include <map>

namespace Mtl {
class Device;
class Program;

/// A vertex or fragment function of a library.
class Function {
public:
    /// Null, with the compiler's messages, when the driver doesn't take the shader.
    static std::shared_ptr<Function> Create(const std::shared_ptr<Device>& device, TranslatedShader shader,
                                            std::string& log);
    ~Function();

    // For the layer's own objects.
    const TranslatedShader& GetShader() const { return m_Shader; }
    unsigned GetName() const { return m_Name; }
    /// Pipelines that differ only in blending, layout or formats share one program.
    std::shared_ptr<Program> LinkWith(const Function& fragment, std::string& log);

private:
    Function(std::shared_ptr<Device> device, TranslatedShader shader);

    const std::shared_ptr<Device> m_Device;
    const uint64_t m_ID;
    TranslatedShader m_Shader;
    unsigned m_Name = 0;
    std::map<uint64_t, std::weak_ptr<Program>> m_Programs; // keyed by the fragment function's ID
};

/// Compiled source. Translator.h says how much of the language is understood.
class Library {
public:
    /// Null, with the error filled in, when the source doesn't compile.
    static std::shared_ptr<Library> Create(const std::shared_ptr<Device>& device, std::string_view source,
                                           Error& error);

    std::shared_ptr<Function> NewFunctionWithName(std::string_view name) const; // null when there is none

private:
    std::vector<std::shared_ptr<Function>> m_Functions;
};
} // namespace Mtl
