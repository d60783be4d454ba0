#pragma once
#include "Runtime/GfxDevice/Properties/ShaderTags.h"
#include "Runtime/GfxDevice/Properties/TextureStage.h"
#include "Runtime/Shaders/Passes/LightMode.h"
#include "Runtime/Shaders/Passes/PassState.h"
#include <string>

namespace ShadeWork {
struct ParserGrabPass;
struct ParserPass;

/// One rendering pass of a sub-shader. Fallbacks and UsePass statements share passes between shaders, so they are
/// counted. Main thread only.
class Pass : public Labeled<MemLabel::Shader> {
public:
    /// A grab pass draws nothing: it copies the screen into a texture for the passes after it.
    enum Type : int { kNormal, kGrab };
    const Type type;

    PassState state;
    VertexChannelBindings channelBindings; // used when there is no vertex program
    uint32_t programChannelMask = 0;
    std::string name; // in upper case; may be empty
    Tags tags;
    Vector<TextureStage, MemLabel::Shader> stages; // used when there is no fragment program
    FastPropertyName grabTextureName;              // invalid for "_GrabTexture"
    PropertyNames referencedProperties;            // all that its programs, state and stages read

    // Set by ComputeLightMode.
    LightMode lightMode = kLightModeAlways;
    uint32_t requiredOptions = 0; // PassOptions

    // Defined in Conversion/ShaderConversion.cpp.
    static CountedRef<Pass> CreateFromParsed(const ParserPass& parsed, ShaderErrors& errors);
    static CountedRef<Pass> CreateGrabPassFromParsed(const ParserGrabPass& parsed);
    explicit Pass(Type passType) : type(passType) {}
    Pass(const Pass&) = delete;

    void AddRef() { ++m_ReferenceCount; }
    void Release();
    bool IsShared() const { return m_ReferenceCount > 1; }
    void ReleaseDeviceResources();

    /// Sets the device up for a draw. Returns the vertex channels to draw with, or null when nothing is to be drawn.
    const VertexChannelBindings* Apply(uint32_t stateKey, const PropertySheet& sheet, Shader* shader);
    /// Whether the current quality level lets it draw.
    bool IsEnabledByQuality() const;
    /// Equal for two materials when this pass draws the same with both.
    uint32_t ComputeParameterKey(ShaderKeywordSet keywords, const PropertySheet& sheet) const;

    // Called while a shader loads.
    bool HasLightModeTag(LightMode mode) const;
    LightMode ComputeLightMode();
    bool IsSupported(const PropertySheet& defaults);        // prints why not
    uint32_t GetChannelMask(const PropertySheet& defaults); // completes the channel bindings

private:
    ~Pass();
    bool CreateTextureCombiners(const PropertySheet& defaults);
    void CompleteChannelBindings(const PropertySheet& defaults);
    void DeriveChannelBindings(const PropertySheet& defaults);

    TextureCombiners* m_TextureCombiners = nullptr;
    int m_ReferenceCount = 1;
};
} // namespace ShadeWork
