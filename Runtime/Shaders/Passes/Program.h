#pragma once
#include "Runtime/Core/CountedRef.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Shaders/Passes/VariantCache.h"
#include "Runtime/Threads/ThreadSharedObject.h"
#include <memory>

class ShaderErrors;
struct PropertyUsage;

namespace ShadeWork {
struct ParserProgram;

/// One program of a pass, in all its variants: each is compiled for one set of keywords.
class Program : public ThreadSharedObject, public Labeled<MemLabel::Shader> {
public:
    struct Variant {
        CompiledPassProgram* compiled; // owned
        ShaderKeywordSet keywords;
    };
    int gpuProgramID = -1; // from the text; a program that has one may be without variants

    /// Compiles the sub-programs that are in the device's dialect. The program is unsupported when some set of keywords
    /// has no variant that the device can run. `usage` gains the properties that the variants read.
    /// Defined in Conversion/ProgramConversion.cpp.
    static CountedRef<Program> CreateFromParsed(const ParserProgram& parsed, int gpuProgramID, ShaderErrors& errors,
                                                PropertyUsage& usage);
    Program() = default;
    Program(const Program&) = delete;
    ~Program() override;

    /// A variant that the device can't run is destroyed, and makes the whole program unsupported.
    void AddVariant(std::unique_ptr<CompiledPassProgram> compiled, ShaderKeywordSet keywords);
    std::span<const Variant> GetVariants() const { return m_Variants; }

    bool IsSupported() const { return (!m_Variants.empty() || gpuProgramID != -1) && !m_HasRejectedVariants; }
    uint32_t GetChannelMask() const; // the vertex channels that any variant reads
    bool UsesShadowKeywords() const;

    /// The variant with most of the wanted keywords and fewest others. Null only when there are no variants.
    CompiledPassProgram* SelectVariant(ShaderKeywordSet wanted);

private:
    CompiledPassProgram* FindBestVariant(ShaderKeywordSet wanted) const;

    Vector<Variant, MemLabel::Shader> m_Variants;
    VariantCache m_SelectionCache;
    bool m_HasRejectedVariants = false;
};
} // namespace ShadeWork
