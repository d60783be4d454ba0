#pragma once
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionState.h"
#include "Runtime/GfxDevice/Programs/GpuProgramParameters.h"
#include "Runtime/GfxDevice/gles/Programs/BoundProgramGLES.h"
#include "Runtime/GfxDevice/gles/State/UniformValueCache.h"
#include <map>
#include <memory>

/// A program generated for fixed-function materials.
class FixedFunctionProgramGLES : public Labeled<MemLabel::GfxDevice> {
public:
    FixedFunctionProgramGLES(uint32_t vertexShader, uint32_t fragmentShader); // the caller goes on owning the shaders
    ~FixedFunctionProgramGLES();
    FixedFunctionProgramGLES(const FixedFunctionProgramGLES&) = delete;

    /// Makes the program current and sets its uniforms. constantBuffers is null on OpenGL ES 2.
    BoundProgramGLES Apply(const BuiltinShaderParamValues& values, ConstantBuffersGLES30* constantBuffers);

    void Forget() { m_Program = 0; }

private:
    UniformValueCache m_Uniforms;
    uint32_t m_Program = 0; // 0 if it failed to link: then nothing is drawn
    GpuProgramParameters m_Parameters;
};

/// Caches a device's generated programs, which are built on first use.
class FixedFunctionProgramsGLES {
public:
    explicit FixedFunctionProgramsGLES(int glslVersion) : m_GlslVersion(glslVersion) {} // 200 or 300
    ~FixedFunctionProgramsGLES() { Clear(); }
    FixedFunctionProgramsGLES(const FixedFunctionProgramsGLES&) = delete;

    FixedFunctionProgramGLES& Get(const FixedFunctionState& state);
    void Clear();
    void ForgetAll(); // after a context loss: drops the names without deleting them

    size_t GetProgramCount() const { return m_Programs.size(); }
    size_t GetVertexShaderCount() const { return m_VertexShaders.size(); }
    size_t GetFragmentShaderCount() const { return m_FragmentShaders.size(); }

private:
    template <class Value, class Less> using Map =
        std::map<FixedFunctionState, Value, Less,
                 LabelAllocator<std::pair<const FixedFunctionState, Value>, MemLabel::GfxDevice>>;

    int m_GlslVersion;
    Map<uint32_t, FixedFunctionVertexKeyLess> m_VertexShaders;
    Map<uint32_t, FixedFunctionFragmentKeyLess> m_FragmentShaders;
    Map<std::unique_ptr<FixedFunctionProgramGLES>, FixedFunctionProgramKeyLess> m_Programs;
};
