#include "Runtime/GfxDevice/metal/Programs/FixedFunctionProgramsMTL.h"
#include "Runtime/GfxDevice/metal/GfxDeviceMetal.h"
#include "Runtime/GfxDevice/metal/Programs/FixedFunctionSourceMTL.h"
#include "Runtime/GfxDevice/metal/Programs/GpuProgramMetal.h"

FixedFunctionProgramsMTL::FixedFunctionProgramsMTL() {
    BuildFixedFunctionParamsMTL(m_VertexParameters, m_FragmentParameters);
}
FixedFunctionProgramsMTL::~FixedFunctionProgramsMTL() = default;

ProgramPairMTL FixedFunctionProgramsMTL::Get(const FixedFunctionState& state) {
    const auto [vertex, isVertexNew] = m_VertexPrograms.try_emplace(state);
    const auto [fragment, isFragmentNew] = m_FragmentPrograms.try_emplace(state);
    if (isVertexNew && isFragmentNew) {
        const auto library =
            CompileMetalLibrary(GetMetalGfxDevice()->GetDevice(), GenerateFixedFunctionProgramMTL(state).c_str());
        vertex->second =
            GpuProgramMetal::CreateFromLibrary(kShaderStageVertex, library.get(), kFixedFunctionVertexEntryMTL);
        fragment->second =
            GpuProgramMetal::CreateFromLibrary(kShaderStageFragment, library.get(), kFixedFunctionFragmentEntryMTL);
    } else if (isVertexNew) {
        vertex->second = GpuProgramMetal::CreateFromSource(
            kShaderStageVertex, GenerateFixedFunctionVertexSourceMTL(state), kFixedFunctionVertexEntryMTL);
    } else if (isFragmentNew) {
        fragment->second = GpuProgramMetal::CreateFromSource(
            kShaderStageFragment, GenerateFixedFunctionFragmentSourceMTL(state), kFixedFunctionFragmentEntryMTL);
    }
    return {{vertex->second.get(), &m_VertexParameters}, {fragment->second.get(), &m_FragmentParameters}};
}
