#pragma once
#include "Platform/Metal/Translator/Translator.h"
#include <array>

namespace Mtl {
class Device;
class Function;

/// The texture unit of OpenGL ES behind a stage's texture index.
constexpr int GetTextureUnit(Stage stage, int index) { return (stage == Stage::Vertex ? kMaxTextures : 0) + index; }

/// A vertex and a fragment function, linked. What they read from buffers is sent as uniforms, member by member: GLSL's
/// blocks have no halves, shorts or one-byte booleans.
class Program {
public:
    static std::shared_ptr<Program> Link(const std::shared_ptr<Device>& device, const Function& vertex,
                                         const Function& fragment, std::string& log);
    ~Program();

    /// Makes the program current, and sends uniforms that changed. Needs a Device::Scope. buffers are indexed by stage
    /// and buffer index.
    void Use(const uint8_t* const (&buffers)[2][kMaxBuffers]);

private:
    explicit Program(std::shared_ptr<Device> device);
    void FindUniforms(const TranslatedShader& shader);

    struct Uniform {
        Stage stage;
        int buffer, offset;
        ValueType type;
        int location;
        std::array<uint8_t, 64> sent = {}; // uniforms start as zeros
    };
    const std::shared_ptr<Device> m_Device;
    const unsigned m_Name;
    std::vector<Uniform> m_Uniforms;
};
} // namespace Mtl
