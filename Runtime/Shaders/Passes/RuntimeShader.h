#pragma once
#include "Runtime/Shaders/Passes/SubShader.h"
#include <cassert>

namespace ShadeWork {
struct ParserShader;

/// A shader as it is drawn: the sub-shaders that the device can run, and the default values of its properties. Built
/// by CreateShaderFromText, owned by a Shader. One that a Shader gives out has at least one sub-shader.
class RuntimeShader : public Labeled<MemLabel::Shader> {
public:
    Vector<std::unique_ptr<SubShader>, MemLabel::Shader> subShaders; // the text's, then the fallback's
    CountedRef<PropertySheet> defaultProperties;
    PropertyNames usedProperties; // those that render states depend on: see PassState
    int maximumLOD = -1;          // -1 means the global limit
    std::string customEditorName;
    std::string fallbackName;
    std::vector<std::pair<std::string, std::string>> dependencies; // the dependency's name, the shader's name

    // Set by ChooseSubShaders.
    int pathSubShader[kShaderPathCount] = {-1, -1, -1, -1}; // an index for each ShaderRenderPath; -1 for none
    int activeSubShader = 0;
    int queue = kGeometryRenderQueue;
    bool ignoreProjector = false;

    // Defined in Conversion/ShaderConversion.cpp.
    static std::unique_ptr<RuntimeShader> CreateFromParsed(const ParserShader& parsed, ShaderLookup& lookup,
                                                           ShaderErrors& errors);
    RuntimeShader();
    ~RuntimeShader();

    SubShader& GetSubShader(int index) const {
        assert(size_t(index) < subShaders.size());
        return *subShaders[index];
    }
    SubShader& GetActiveSubShader() const { return GetSubShader(activeSubShader); }
    int GetSubShaderQueue(int index) const; // the sub-shader's own queue, or else the shader's
    /// The value's ID, or kNoTag: of the active sub-shader, or of the first that has the tag.
    int GetTag(int nameID, bool activeOnly) const;
    Pass* FindPassWithLightMode(LightMode mode) const;              // the first of any sub-shader, or null
    const std::string* FindDependency(std::string_view name) const; // the shader's name, or null

    CountedRef<PropertySheet> CreatePropertySheet() const; // a copy of the defaults
    void CreateStateObjects(uint32_t stateKey, const PropertySheet& sheet);

    // The steps of loading, in order.
    void AddFallbackSubShaders(ShaderLookup& lookup);
    void ResolveDependenciesAndValidate(ShaderLookup& lookup);
    void ChooseSubShaders();

    void ReleaseDeviceResources();

private:
    void ChoosePathSubShaders();
};
} // namespace ShadeWork
