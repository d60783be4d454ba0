#pragma once
#include "Runtime/Core/CountedRef.h"
#include "Runtime/ShadeWork/ParserState.h"
#include "Runtime/Shaders/Passes/Program.h"
#include "Runtime/Shaders/Passes/PropertyNames.h"
#include <array>

class GfxDevice;
class Shader;

namespace ShadeWork {
class PropertySheet;

constexpr uint32_t kShaderKeySeed = 0x9747B28C; // seeds the hashes of states and parameters

/// A hash of the floats that the sheet resolves these names to; 0 for no names.
uint32_t ComputeStateKey(const PropertyNames& names, const PropertySheet& sheet);

/// The render state and the programs of a pass.
///
/// Blend, depth, raster and stencil values may come from properties, while the device wants immutable state objects.
/// So there is a set of objects for each combination of values that is in use, found by its state key. A material works
/// out its key when a value changes, and not for each draw.
class PassState : public RenderStateValues {
public:
    CountedRef<Program> programs[kShaderStageCount]; // one for each ShaderStage, or null

    /// Also creates the state objects for key 0, with the values of the global sheet.
    void AssignParsed(const RenderStateValues& values);
    /// Returns the vertex channels that the program reads. An unsupported one makes the state unsupported.
    uint32_t SetProgram(int slot, CountedRef<Program> program);
    void ReleasePrograms();

    bool IsSupported() const;
    bool UsesShadowKeywords() const;

    /// Adds the properties that the state objects depend on to the shader's list. When the shader does not declare
    /// them all, materials can't know the key, and it is worked out for each draw.
    void CollectUsedProperties(const PropertySheet& defaults, PropertyNames& shaderProperties);
    /// Adds all properties that a draw reads, also those that the state objects don't depend on.
    void CollectReferencedProperties(PropertyNames& names) const;
    uint32_t ComputeStateKey(const PropertySheet& sheet) const;
    void CreateStateObjects(uint32_t key, const PropertySheet& sheet); // does nothing if the key has them already

    using ChosenPrograms = std::array<CompiledPassProgram*, kShaderStageCount>;
    /// The variants that fit gShaderKeywords. If they can't draw, returns the error shader's programs and queues the
    /// shader for release.
    ChosenPrograms ChoosePrograms(Shader* shader) const;
    /// Returns the channel bindings of the vertex program; null without one.
    const VertexChannelBindings* Apply(uint32_t key, const PropertySheet& sheet, Shader* shader);

private:
    struct StateObjects {
        uint32_t key;
        const DeviceBlendState* blend;
        const DeviceDepthState* depth;
        const DeviceRasterState* raster;
        const DeviceStencilState* stencil;
    };
    const StateObjects* FindStateObjects(uint32_t key) const;
    void DropUnusedStateObjects();
    void ApplyStateObjects(GfxDevice& device, uint32_t key, const PropertySheet& sheet);

    Vector<StateObjects, MemLabel::Shader> m_StateObjects; // those for key 0 first
    size_t m_DropThreshold = 64;                           // number of sets at which unused ones are dropped
    PropertyNames m_UsedProperties;
    bool m_NeedsPerDrawKey = false;
    bool m_HasUnsupportedProgram = false;
};
} // namespace ShadeWork
