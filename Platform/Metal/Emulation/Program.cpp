/*
 * Links a vertex and a fragment function into one OpenGL ES program and feeds it the values that
 * the functions read from buffers. Link builds the program and has FindUniforms record, for each
 * stage, where its values live in the buffers and in the program. Use then runs per draw: it
 * compares the bound bytes with those last sent and converts just the changed values to the floats
 * and ints that OpenGL takes. Link and the destructor open a Device::Scope themselves, while Use
 * relies on its caller's.
 */
#include "Platform/Metal/Emulation/Program.h"
#include "Platform/Metal/Device.h"
#include "Platform/Metal/Library.h"
#include <GLES3/gl3.h>
#include <cmath>
#include <cstring>

namespace Mtl {
// Creates the OpenGL program right in the initializer, so a scope must already be open, as it is
// in Link.
Program::Program(std::shared_ptr<Device> device) : m_Device(std::move(device)), m_Name(glCreateProgram()) {}

Program::~Program() {
    // The last owner may let go outside a scope. m_Device outlives this body, since members are
    // destroyed after it.
    const Device::Scope scope(*m_Device);
    glDeleteProgram(m_Name);
}

std::shared_ptr<Program> Program::Link(const std::shared_ptr<Device>& device, const Function& vertex,
                                       const Function& fragment, std::string& log) {
    const Device::Scope scope(*device);
    // On a failed link this is destroyed while the scope above is still open, so its destructor
    // opens a nested one.
    std::shared_ptr<Program> program(new Program(device));
    glAttachShader(program->m_Name, vertex.GetName());
    glAttachShader(program->m_Name, fragment.GetName());
    glLinkProgram(program->m_Name);
    GLint isLinked = 0;
    glGetProgramiv(program->m_Name, GL_LINK_STATUS, &isLinked);
    if (!isLinked) {
        char messages[1024] = "";
        glGetProgramInfoLog(program->m_Name, sizeof messages, nullptr, messages);
        log = messages;
        return nullptr;
    }
    // glUniform1i in FindUniforms acts on the current program, so this has to come first.
    glUseProgram(program->m_Name);
    program->FindUniforms(vertex.GetShader());
    program->FindUniforms(fragment.GetShader());
    return program;
}

void Program::FindUniforms(const TranslatedShader& shader) {
    // A uniform that the linker dropped has location -1 and is left out, so Use spends no time on
    // it. For textures no test is needed, as glUniform1i ignores -1.
    for (const TranslatedShader::Value& value : shader.values)
        if (const GLint location = glGetUniformLocation(m_Name, value.glslName.c_str()); location >= 0)
            m_Uniforms.push_back({shader.stage, value.buffer, value.offset, value.type, location});
    for (const TranslatedShader::TextureInput& texture : shader.textures)
        glUniform1i(glGetUniformLocation(m_Name, texture.glslName.c_str()),
                    GetTextureUnit(shader.stage, texture.index));
}

// Copies instead of casting the pointer, so the bytes need no alignment.
template <class Scalar> static Scalar Load(const uint8_t* bytes) {
    Scalar value;
    memcpy(&value, bytes, sizeof value);
    return value;
}

/// Infinities and NaNs become numbers from 65536 on.
static float DecodeHalf(uint16_t bits) {
    // The bits are a sign, 5 of exponent and 10 of fraction. 0x3C00 has exponent 15 and fraction
    // 0, so it gives 1024 * 2^(15 - 25) = 1. Exponent 0 marks subnormals, which lack the implied
    // 1024.
    const int exponent = bits >> 10 & 31, fraction = bits & 1023;
    const float magnitude =
        exponent ? std::ldexp(float(1024 + fraction), exponent - 25) : std::ldexp(float(fraction), -24);
    return bits & 0x8000 ? -magnitude : magnitude;
}

static void SendFloats(GLint location, const ValueType& type, const uint8_t* bytes) {
    GLfloat values[16];
    for (int column = 0; column < type.columns; ++column)
        for (int row = 0; row < type.rows; ++row) {
            // Columns start at multiples of the alignment, so padding is dropped. With columns 16
            // bytes apart and three rows of 4-byte scalars, column 1, row 2 is read at 16 + 8 = 24
            // and goes to values[5].
            const uint8_t* scalar = bytes + column * type.GetAlignment() + row * type.GetScalarSize();
            values[column * type.rows + row] =
                type.scalar == ValueType::kHalf ? DecodeHalf(Load<uint16_t>(scalar)) : Load<float>(scalar);
        }
    static constexpr decltype(&glUniform1fv) kVectors[] = {glUniform1fv, glUniform2fv, glUniform3fv, glUniform4fv};
    static constexpr decltype(&glUniformMatrix2fv) kMatrices[] = {glUniformMatrix2fv, glUniformMatrix3fv,
                                                                  glUniformMatrix4fv};
    // Scalars count as vectors of one row. Matrices are chosen by their columns alone, so they
    // must be square.
    if (type.columns == 1)
        kVectors[type.rows - 1](location, 1, values);
    else
        kMatrices[type.columns - 2](location, 1, GL_FALSE, values);
}

static void SendIntegers(GLint location, const ValueType& type, const uint8_t* bytes) {
    GLint values[4];
    // Booleans and shorts are widened to 32 bits, shorts with their sign.
    for (int row = 0; row < type.rows; ++row, bytes += type.GetScalarSize())
        values[row] = type.scalar == ValueType::kBool    ? *bytes
                      : type.scalar == ValueType::kShort ? Load<int16_t>(bytes)
                                                         : Load<int32_t>(bytes);
    static constexpr decltype(&glUniform1iv) kVectors[] = {glUniform1iv, glUniform2iv, glUniform3iv, glUniform4iv};
    kVectors[type.rows - 1](location, 1, values);
}

void Program::Use(const uint8_t* const (&buffers)[2][kMaxBuffers]) {
    glUseProgram(m_Name);
    for (Uniform& uniform : m_Uniforms) {
        const uint8_t* bytes = buffers[int(uniform.stage)][uniform.buffer] + uniform.offset;
        const auto size = size_t(uniform.type.GetSize());
        // The comparison holds only while nothing else sets this program's uniforms. A type may
        // take up to 64 bytes, the size of sent and of a 4 by 4 float matrix.
        if (memcmp(uniform.sent.data(), bytes, size) == 0) continue;
        memcpy(uniform.sent.data(), bytes, size);
        (uniform.type.IsFloatingPoint() ? SendFloats : SendIntegers)(uniform.location, uniform.type, bytes);
    }
}
} // namespace Mtl
