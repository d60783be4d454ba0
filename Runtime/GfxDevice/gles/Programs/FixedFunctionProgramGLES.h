#pragma once
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionState.h"
#include "Runtime/GfxDevice/Programs/GpuProgramParameters.h"
#include "Runtime/GfxDevice/gles/Programs/BoundProgramGLES.h"
#include "Runtime/GfxDevice/gles/State/UniformValueCache.h"
#include <map>
#include <memory>

/// A generated program, for materials without programs.
class FixedFunctionProgramGLES : public Labeled<MemLabel::GfxDevice> {
public:
    FixedFunctionProgramGLES(uint32_t vertexShader, uint32_t fragmentShader); // the caller keeps them
    ~FixedFunctionProgramGLES();
    FixedFunctionProgramGLES(const FixedFunctionProgramGLES&) = delete;

    /// Makes it current, and sets its values. constantBuffers: null on devices without.
    BoundProgramGLES Apply(const BuiltinShaderParamValues& values, ConstantBuffersGLES30* constantBuffers);

    void Forget() { m_Program = 0; }

private:
    UniformValueCache m_Uniforms;
    uint32_t m_Program = 0; // 0 when it didn't link: then nothing is drawn
    GpuProgramParameters m_Parameters;
};

/// A device's generated programs. They are made when something is first drawn with them.
class FixedFunctionProgramsGLES {
public:
    explicit FixedFunctionProgramsGLES(int glslVersion) : m_GlslVersion(glslVersion) {} // 200 or 300
    ~FixedFunctionProgramsGLES() { Clear(); }
    FixedFunctionProgramsGLES(const FixedFunctionProgramsGLES&) = delete;

    FixedFunctionProgramGLES& Get(const FixedFunctionState& state);
    void Clear();
    void ForgetAll(); // the context is lost, and with it the programs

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
