#pragma once
#include "Runtime/Shaders/Passes/Pass.h"
#include <memory>

struct ShaderLookup;

namespace ShadeWork {
struct ParserSubShader;

/// One way to draw a shader: passes, in order, that the device can run. Only read once its shader has loaded.
class SubShader : public Labeled<MemLabel::Shader> {
public:
    using Passes = Vector<CountedRef<Pass>, MemLabel::DynamicArray>;

    Passes passes;
    int passCount = 0; // those that are drawn; unsupported shadow passes lie behind them
    Tags tags;
    uint32_t channelMask = 0; // the vertex channels that any pass reads
    int lod = 0;
    bool onlyShadowPassesLeft = false; // the others were removed as unsupported

    // Set by PostLoad.
    uint32_t renderPaths = 0; // a bit for each ShaderRenderPath that it serves
    bool isLit = false;       // a pass of the forward or vertex-lit path reads lights
    bool hasForwardAdd = false;
    bool forwardAddShadows = false;
    bool castsShadows = true;
    int shadowCasterPass = -1, shadowCollectorPass = -1;
    int subShaderQueue = -1;            // -1 without a "QUEUE" tag
    PropertyNames referencedProperties; // those that any pass reads

    Pass& GetPass(int index) const { return *passes[index]; }
    bool ReferencesProperty(FastPropertyName name) const { return referencedProperties.Contains(name); }
    int FindPassWithLightMode(LightMode mode) const;                   // the first counted pass with that tag, or -1
    void FindPassesByName(std::string_view name, Passes& found) const; // appends; case matters

    /// Null when a UsePass statement finds nothing. Defined in Conversion/ShaderConversion.cpp.
    static std::unique_ptr<SubShader> CreateFromParsed(const ParserSubShader& parsed, ShaderLookup& lookup,
                                                       ShaderErrors& errors);
    std::unique_ptr<SubShader> Clone() const; // shares the passes
    void InsertPassAtFront(CountedRef<Pass> pass);
    bool RemoveUnsupportedPasses(const PropertySheet& defaults); // returns false if the sub-shader can't run
    void ComputeChannelMask(const PropertySheet& defaults);
    void PostLoad();
    void ReleaseDeviceResources(); // leaves out passes that other sub-shaders share

private:
    void ComputeRenderPaths();
};

/// The queue that the "QUEUE" tag names. Leaves it alone without a tag, and with a report for an undefined one.
void ReadQueueTag(const Tags& tags, int& queue);
bool IsTagTrue(const Tags& tags, int nameID);
} // namespace ShadeWork
