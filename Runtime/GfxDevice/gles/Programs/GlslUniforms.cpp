#include "Runtime/GfxDevice/gles/Programs/GlslUniforms.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/ArrayUniformName.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/State/DeviceStateGLES.h"
#include <cassert>
#include <cstring>

static constexpr int kMaxNameLength = 1024;
static constexpr int kMaxArraySize = 99;

const char* LookupGlslBuiltinName(std::string_view glslName) {
    if (glslName == "_glesLightModel.ambient") return "glstate_lightmodel_ambient";
    static constexpr std::string_view kLights = "_glesLightSource[";
    if (!glslName.starts_with(kLights) || glslName.size() < kLights.size() + 2) return nullptr;
    int light = glslName[kLights.size()] - '0';
    if (light < 0 || light > 3) return nullptr;
    std::string_view field = glslName.substr(kLights.size() + 1);
    if (field == "].diffuse") return kBuiltinVectorNames[BuiltinVector("ulmar_LightColor0") + light];
    if (field == "].position") return kBuiltinVectorNames[BuiltinVector("ulmar_LightPosition0") + light];
    if (field == "].spotDirection") return kBuiltinVectorNames[BuiltinVector("ulmar_SpotDirection0") + light];
    if (field == "].atten") return kBuiltinVectorNames[BuiltinVector("ulmar_LightAtten0") + light];
    return nullptr;
}

namespace {
struct Uniform {
    std::string name; // without the "[0]" that the driver adds to arrays
    int location = -1;
    int constantBuffer = -1;
    int arraySize = 1;
    int arrayStride = 0; // bytes between elements in a constant buffer
    bool isArray = false;
};
struct VectorType {
    ShaderParamType type;
    int dimension; // number of components; 0 for other types
};
} // namespace

static VectorType GetVectorType(GLenum type) {
    switch (type) {
    case GL_FLOAT: return {kShaderParamFloat, 1};
    case GL_FLOAT_VEC2: return {kShaderParamFloat, 2};
    case GL_FLOAT_VEC3: return {kShaderParamFloat, 3};
    case GL_FLOAT_VEC4: return {kShaderParamFloat, 4};
    case GL_INT: return {kShaderParamInt, 1};
    case GL_INT_VEC2: return {kShaderParamInt, 2};
    case GL_INT_VEC3: return {kShaderParamInt, 3};
    case GL_INT_VEC4: return {kShaderParamInt, 4};
    case GL_BOOL: return {kShaderParamBool, 1};
    case GL_BOOL_VEC2: return {kShaderParamBool, 2};
    case GL_BOOL_VEC3: return {kShaderParamBool, 3};
    case GL_BOOL_VEC4: return {kShaderParamBool, 4};
    default: return {kShaderParamFloat, 0};
    }
}
static int GetMatrixRows(GLenum type) { return type == GL_FLOAT_MAT3 ? 3 : type == GL_FLOAT_MAT4 ? 4 : 0; }
static TextureDimension GetSamplerDimension(GLenum type) {
    switch (type) {
    case GL_SAMPLER_2D:
    case GL_SAMPLER_2D_SHADOW: return kTexDim2D;
    case GL_SAMPLER_3D: return kTexDim3D;
    case GL_SAMPLER_CUBE:
    case GL_SAMPLER_CUBE_SHADOW: return kTexDimCube;
    default: return kTexDimNone;
    }
}

static int GetUniformProperty(uint32_t program, GLuint index, GLenum property) {
    GLint value = -1;
    gl.GetActiveUniformsiv(program, 1, &index, property, &value);
    return value;
}

static void DiscoverBlocks(uint32_t program, GpuProgramParameters& parameters) {
    GLint count = 0;
    gl.GetProgramiv(program, GL_ACTIVE_UNIFORM_BLOCKS, &count);
    parameters.constantBuffers.clear();
    for (GLuint i = 0; i < GLuint(count); ++i) {
        char name[kMaxNameLength] = "";
        GLint size = 0;
        gl.GetActiveUniformBlockName(program, i, sizeof name, nullptr, name);
        gl.GetActiveUniformBlockiv(program, i, GL_UNIFORM_BLOCK_DATA_SIZE, &size);
        parameters.constantBuffers.push_back({FastPropertyName(name), {}, size, int(i)});
        gl.UniformBlockBinding(program, i, i);
    }
}

/// Calls add(location, name) for the uniform, or for each element of an array.
template <class Add> static void AddElements(uint32_t program, const Uniform& uniform, Add add) {
    if (!uniform.isArray) return add(uniform.location, uniform.name.c_str());
    for (int i = 0; i < uniform.arraySize; ++i) {
        int location = uniform.location + i * uniform.arrayStride;
        if (uniform.constantBuffer < 0 && i > 0)
            location = gl.GetUniformLocation(program, (uniform.name + '[' + std::to_string(i) + ']').c_str());
        add(location, (uniform.name + std::to_string(i)).c_str());
    }
}

static void AddGlslVectorUniform(uint32_t program, const Uniform& uniform, VectorType type,
                                 GpuProgramParameters& parameters, PropertyUsage* usage) {
    AddElements(program, uniform, [&](int location, const char* name) {
        parameters.AddVectorParam(location, type.type, type.dimension, name, uniform.constantBuffer, usage);
    });
}
static void AddGlslMatrixUniform(uint32_t program, const Uniform& uniform, int rows, GpuProgramParameters& parameters,
                                 PropertyUsage* usage) {
    AddElements(program, uniform, [&](int location, const char* name) {
        parameters.AddMatrixParam(location, kShaderParamFloat, name, rows, rows, uniform.constantBuffer, usage);
    });
}

static Uniform DescribeUniform(uint32_t program, GLuint index, std::string_view glslName, int arraySize) {
    Uniform uniform;
    const char* builtinName = LookupGlslBuiltinName(glslName);
    uniform.name = builtinName ? builtinName : glslName;
    uniform.location = gl.GetUniformLocation(program, std::string(glslName).c_str());
    if (uniform.location == -1 && gGraphicsCaps.useUniformBuffers) { // uniforms in blocks have none
        uniform.location = GetUniformProperty(program, index, GL_UNIFORM_OFFSET);
        uniform.constantBuffer = GetUniformProperty(program, index, GL_UNIFORM_BLOCK_INDEX);
        uniform.arrayStride = GetUniformProperty(program, index, GL_UNIFORM_ARRAY_STRIDE);
    }
    bool endsWithIndex = false;
    uniform.isArray = IsArrayUniformName(glslName, arraySize, &endsWithIndex);
    if (endsWithIndex) uniform.name.resize(uniform.name.size() - strlen("[0]"));
    uniform.arraySize = arraySize;
    if (uniform.isArray && arraySize > kMaxArraySize) {
        ReportError("GLSL: array sizes larger than 99 not supported");
        uniform.arraySize = kMaxArraySize;
    }
    return uniform;
}

void DiscoverGlslUniforms(uint32_t program, GpuProgramParameters& parameters, PropertyUsage* usage,
                          bool registerSamplers) {
    assert(gDeviceStateGLES->known.program == int(program));
    if (gGraphicsCaps.useUniformBuffers) DiscoverBlocks(program, parameters);
    GLint count = 0;
    gl.GetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
    for (GLuint i = 0; i < GLuint(count); ++i) {
        char nameBuffer[kMaxNameLength] = "";
        GLint arraySize = 0;
        GLenum type = 0;
        gl.GetActiveUniform(program, i, sizeof nameBuffer, nullptr, &arraySize, &type, nameBuffer);
        std::string_view name = nameBuffer;
        if (name == "_ulmar_FogParams" || name == "_ulmar_FogColor" || name.starts_with("gl_")) continue;

        Uniform uniform = DescribeUniform(program, i, name, arraySize);
        if (VectorType vector = GetVectorType(type); vector.dimension)
            AddGlslVectorUniform(program, uniform, vector, parameters, usage);
        else if (int rows = GetMatrixRows(type))
            AddGlslMatrixUniform(program, uniform, rows, parameters, usage);
        else if (TextureDimension dimension = GetSamplerDimension(type); dimension && registerSamplers) {
            int unit = int(parameters.GetTextureParams().size());
            gl.Uniform1i(uniform.location, unit);
            if (uniform.isArray) uniform.name += '0';
            parameters.AddTextureParam(unit, -1, uniform.name.c_str(), dimension, usage);
        }
    }
}
