#pragma once
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionState.h"
#include "Runtime/GfxDevice/Programs/GpuProgramParameters.h"
#include <memory>

class GpuProgramMetal;

/// A program with the parameters that it is drawn with.
struct BoundProgramMTL {
    GpuProgramMetal* program = nullptr;
    const GpuProgramParameters* parameters = nullptr;
};
struct ProgramPairMTL {
    BoundProgramMTL vertex, fragment;

    bool IsComplete() const { return vertex.program && fragment.program; }
};

/// Caches the generated programs of fixed-function materials. Each stage has a key of its own: other lights need no new
/// fragment function, and another alpha test no new vertex function.
class FixedFunctionProgramsMTL {
public:
    FixedFunctionProgramsMTL();
    ~FixedFunctionProgramsMTL();

    ProgramPairMTL Get(const FixedFunctionState& state); // a program that doesn't compile stays null

private:
    std::map<FixedFunctionState, std::unique_ptr<GpuProgramMetal>, FixedFunctionVertexKeyLess> m_VertexPrograms;
    std::map<FixedFunctionState, std::unique_ptr<GpuProgramMetal>, FixedFunctionFragmentKeyLess> m_FragmentPrograms;
    GpuProgramParameters m_VertexParameters, m_FragmentParameters;
};
