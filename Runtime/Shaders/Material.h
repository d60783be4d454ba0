#pragma once
#include "Runtime/Core/CountedRef.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/ShaderKeywords.h"
#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Shaders/SavedProperties.h"
#include "Runtime/Shaders/Shader.h"

/// A shader with values for its properties, and keywords. To draw with one:
///     for (int pass = 0; pass < material.GetPassCount(); ++pass)
///         if (const VertexChannelBindings* channels = material.SetPass(pass)) ...draw with *channels...
///
/// Each value is kept twice: as it was authored, in the saved properties, and as the device gets it, in the property
/// sheet. Setters write both. A property that the shader doesn't declare lives in the sheet alone, until that is built
/// again. Main thread only.
class Material : public NamedObject, private ShadeWork::PropertySheetOwner {
    ENGINE_CLASS(Material, NamedObject, 21)
public:
    Material();

    /// Named after the shader. For null it draws as the error shader.
    static Material* CreateMaterial(Shader* shader, unsigned hideFlags);
    /// Has the source's name, shader and saved properties, but not its keywords or its queue.
    static Material* CreateMaterialCopy(const Material& source, unsigned hideFlags);
    /// A copy that is the renderer's alone; the material itself when it is that already. Null stands for the default
    /// diffuse material.
    static Material* GetInstantiated(Material* material, const Object* renderer);
    static Material* GetDefaultMaterial(); // a material without a shader
    static Material* GetDefaultDiffuseMaterial();
    static void ForgetDefaultMaterials();             // called when the engine ends
    void CopyPropertiesFromMaterial(Material& other); // keeps its shader, keywords and queue

    Shader* GetShader() const; // the error shader when it has none; null only when that is missing too
    InstanceID GetShaderID() const { return m_Shader.GetInstanceID(); }
    void SetShader(Shader* shader);                                  // null keeps the property sheet
    void SetStoredShader(PPtr<Shader> shader) { m_Shader = shader; } // for tools: doesn't load or parse the shader
    int GetPassCount() const;                                        // passes of the active sub-shader
    std::string GetTag(std::string_view name, bool activeSubShaderOnly, std::string_view defaultValue) const;

    static constexpr int kQueueFromShader = -1;
    int GetCustomRenderQueue() const { return m_CustomRenderQueue; }
    void SetCustomRenderQueue(int queue) { m_CustomRenderQueue = queue; }
    int GetActualRenderQueue() const;

    // Properties. Colours go in and come out in gamma space; vectors are colours too. Missing properties read as 0.
    bool HasProperty(FastPropertyName name);
    float GetFloat(FastPropertyName name);
    ColorRGBAf GetColor(FastPropertyName name);
    Texture* GetTexture(FastPropertyName name) const; // reads the saved properties, not the sheet
    Vector2f GetTextureOffset(FastPropertyName name);
    Vector2f GetTextureScale(FastPropertyName name); // (1, 1) when absent
    void SetFloat(FastPropertyName name, float value);
    void SetColor(FastPropertyName name, const ColorRGBAf& color);
    void SetMatrix(FastPropertyName name, const Matrix4x4f& matrix); // never saved
    void SetTexture(FastPropertyName name, Texture* texture);
    void SetTextureOffset(FastPropertyName name, Vector2f offset);
    void SetTextureScale(FastPropertyName name, Vector2f scale);
    // For animations. Components run from 0 to 3; those of a texture are scale x and y, then offset x and y.
    void SetColorComponent(FastPropertyName name, int component, float value);
    void SetTextureScaleOffsetComponent(FastPropertyName name, int component, float value);

    void EnableKeyword(std::string_view name);
    void SetShaderKeywords(std::vector<std::string> names);
    const std::vector<std::string>& GetShaderKeywords() const { return m_ShaderKeywords; }
    ShaderKeywordSet GetKeywordSet() const { return m_KeywordSet; }

    // These set the device up, with the material's keywords added to the global ones. They return the vertex channels
    // to draw with, or null when nothing is to be drawn: after a grab pass, or when there is no such pass.
    const VertexChannelBindings* SetPass(int passIndex); // a pass of the active sub-shader
    const VertexChannelBindings* SetPass(int passIndex, int subShaderIndex);
    const VertexChannelBindings* SetPassWithShader(int passIndex, Shader* shader, int subShaderIndex);
    const VertexChannelBindings* SetShadowCasterPass(int subShaderIndex);
    const VertexChannelBindings* SetShadowCasterPassWithShader(Shader* shader, int subShaderIndex);
    const VertexChannelBindings* SetShadowCollectorPass(int subShaderIndex);
    const VertexChannelBindings* SetShadowCollectorPassWithShader(Shader* shader, int subShaderIndex);

    /// Materials with one hash draw the same in that pass, so they may be batched. 0 when the shader has no such pass.
    uint32_t GetShadowCasterHash();
    uint32_t GetShadowCollectorHash();
    uint32_t GetStateKey() const { return m_StateKey; } // see ShadeWork::PassState

    /// The property sheet, built when needed. Null while there is no run-time shader.
    ShadeWork::PropertySheet* GetProperties();
    ShadeWork::PropertySheet* EditProperties(); // like GetProperties, for changes that are not saved
    /// After changing them, call BuildProperties.
    SavedProperties& GetSavedProperties() { return m_SavedProperties; }
    void BuildProperties(); // makes a new sheet: the shader's defaults, overlaid with the saved ones
    void InvalidateProperties();
    void UpdateCachedShaderState();
    void ClearCachedDisplayLists();
    static void ClearAllCachedDisplayLists();
    static void UpdateAllCachedShaderStates();

    void ResetToDefaults() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;
    size_t GetExtraMemoryUsed() const override;

protected:
    ~Material() override;
    /// A new material of the same class. GetInstantiated copies Material's own fields into it.
    virtual Material* CloneForInstance() const;

private:
    void OnPropertiesChanged() override;
    void AdoptProperties(CountedRef<ShadeWork::PropertySheet> sheet);
    void AddMissingDefaults(const ShadeWork::PropertySheet& defaults);
    void ApplySavedProperties(ShadeWork::PropertySheet& sheet) const;
    SavedProperties::TextureSlot GetTexturePlacement(FastPropertyName name);
    void RebuildKeywordMask();
    ShadeWork::RuntimeShader* GetOwnRuntimeShader() const;
    void UpdateStateKey(ShadeWork::RuntimeShader& shader);
    void UpdateCachedStateForProperty(FastPropertyName name);
    void RefreshShadowHashes();
    const VertexChannelBindings* ApplyPass(ShadeWork::Pass* pass, Shader* shader);

    PPtr<Shader> m_Shader;
    std::vector<std::string> m_ShaderKeywords;
    int m_CustomRenderQueue = kQueueFromShader;
    SavedProperties m_SavedProperties;

    CountedRef<ShadeWork::PropertySheet> m_Properties;
    ShaderKeywordSet m_KeywordSet;
    InstanceID m_InstanceOwner = 0; // the renderer that GetInstantiated made it for
    uint32_t m_StateKey = 0;
    uint32_t m_ShadowCasterHash = 0, m_ShadowCollectorHash = 0;
    bool m_ShadowHashesAreStale = true;
    bool m_PropertiesChanged = true;                                  // since m_CachedDisplayLists was last cleared
    std::vector<CountedRef<ThreadSharedObject>> m_CachedDisplayLists; // recorded pass set-ups; no device records any
};
