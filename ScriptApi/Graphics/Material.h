#pragma once
#include "ScriptApi/Graphics/Shader.h"
#include "ScriptApi/Graphics/Texture.h"
#include "ScriptApi/Math/Color.h"

namespace UlmarEngine {

/// A shader and the values of its properties. A property is addressed by name, or faster by the number that
/// Shader::PropertyToID returns.
class Material : public Object {
public:
    static void Describe(Description<Material>& type);

    /// Scripts make one with New<Material>(shader), or as a copy of another.
    Material() = default;
    explicit Material(const Ref<Shader>& shader);
    explicit Material(const Ref<Material>& source);

    Ref<Shader> shader() const;
    void SetShader(const Ref<Shader>& shader);
    int32_t renderQueue() const; ///< materials with a lower queue are drawn first
    void SetRenderQueue(int32_t queue);
    void EnableKeyword(const String& keyword);
    Array<String> shaderKeywords() const;

    // The properties that most shaders have.
    Color color() const { return GetColor(kMainColor); }
    void SetColor(const Color& color) { SetColor(kMainColor, color); }
    Ref<Texture> mainTexture() const { return GetTexture(kMainTexture); }
    void SetMainTexture(const Ref<Texture>& texture) { SetTexture(kMainTexture, texture); }
    void SetMainTextureOffset(const Vector2& offset) { SetTextureOffset(kMainTexture, offset); }
    void SetMainTextureScale(const Vector2& scale) { SetTextureScale(kMainTexture, scale); }

    bool HasProperty(const String& propertyName) const;
    bool HasProperty(int32_t nameID) const;
    Color GetColor(const String& propertyName) const;
    Color GetColor(int32_t nameID) const;
    void SetColor(const String& propertyName, const Color& color);
    void SetColor(int32_t nameID, const Color& color);
    void SetVector(const String& propertyName, const Vector4& vector); ///< GetColor returns it as a colour
    void SetVector(int32_t nameID, const Vector4& vector);
    void SetFloat(const String& propertyName, float value);
    void SetFloat(int32_t nameID, float value);
    void SetInt(const String& propertyName, int32_t value); ///< stored as a float
    Ref<Texture> GetTexture(const String& propertyName) const;
    Ref<Texture> GetTexture(int32_t nameID) const;
    void SetTexture(const String& propertyName, const Ref<Texture>& texture);
    void SetTexture(int32_t nameID, const Ref<Texture>& texture);
    Vector2 GetTextureOffset(const String& propertyName) const;
    void SetTextureOffset(const String& propertyName, const Vector2& offset);
    Vector2 GetTextureScale(const String& propertyName) const;
    void SetTextureScale(const String& propertyName, const Vector2& scale);
    void CopyPropertiesFromMaterial(const Ref<Material>& mat);

private:
    static constexpr const char *kMainColor = "_Color", *kMainTexture = "_MainTex";
};

} // namespace UlmarEngine
