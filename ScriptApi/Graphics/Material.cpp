/*
 * Forwards material operations to the engine, which holds the shader and the property values. Most
 * property access comes in pairs: the overload that takes a name turns it into a number with IDOf
 * and calls the overload that takes the number, which makes the native call. Vectors travel as
 * colours and integers as floats, so those setters end in SetColor and SetFloat. Texture offset
 * and scale are the exception and pass the name itself to the engine.
 */
#include "ScriptApi/Graphics/Material.h"

namespace UlmarEngine {
namespace {
Native<void(Material*, const Ref<Shader>&)> createWithShader{"UlmarEngine.Material::Internal_CreateWithShader"};
Native<void(Material*, const Ref<Material>&)> createWithMaterial{"UlmarEngine.Material::Internal_CreateWithMaterial"};
Native<Ref<Shader>(const Material*)> getShader{"UlmarEngine.Material::get_shader"};
Native<void(Material*, const Ref<Shader>&)> setShader{"UlmarEngine.Material::set_shader"};
Native<int32_t(const Material*)> getRenderQueue{"UlmarEngine.Material::get_renderQueue"};
Native<void(Material*, int32_t)> setRenderQueue{"UlmarEngine.Material::set_renderQueue"};
Native<void(Material*, const String&)> enableKeyword{"UlmarEngine.Material::EnableKeyword"};
Native<Array<String>(const Material*)> getShaderKeywords{"UlmarEngine.Material::get_shaderKeywords"};

Native<bool(const Material*, int32_t nameID)> hasProperty{"UlmarEngine.Material::HasProperty"};
Native<Color(const Material*, int32_t nameID)> getMaterialColor{"UlmarEngine.Material::GetColor"};
Native<void(Material*, int32_t nameID, const Color&)> setMaterialColor{"UlmarEngine.Material::INTERNAL_CALL_SetColor"};
Native<void(Material*, int32_t nameID, float)> setFloat{"UlmarEngine.Material::SetFloat"};
Native<Ref<Texture>(const Material*, int32_t nameID)> getMaterialTexture{"UlmarEngine.Material::GetTexture"};
Native<void(Material*, int32_t nameID, const Ref<Texture>&)> setTexture{"UlmarEngine.Material::SetTexture"};

using TexturePlaceGetter = Native<Vector2(const Material*, const String& propertyName)>;
using TexturePlaceSetter = Native<void(Material*, const String& propertyName, const Vector2&)>;
TexturePlaceGetter getTextureOffset{"UlmarEngine.Material::Internal_GetTextureOffset"};
TexturePlaceSetter setTextureOffset{"UlmarEngine.Material::INTERNAL_CALL_SetTextureOffset"};
TexturePlaceGetter getTextureScale{"UlmarEngine.Material::Internal_GetTextureScale"};
TexturePlaceSetter setTextureScale{"UlmarEngine.Material::INTERNAL_CALL_SetTextureScale"};
Native<void(Material*, const Ref<Material>&)> copyProperties{"UlmarEngine.Material::CopyPropertiesFromMaterial"};

// Runs on each call by name. Code that sets the same property often can call Shader::PropertyToID
// once, keep the number and use the int32_t overloads, which skip this step.
int32_t IDOf(const String& propertyName) { return Shader::PropertyToID(propertyName); }
} // namespace

void Material::Describe(Description<Material>& type) {
    type.Class<Object>("UlmarEngine.Material");
    type.Property("shader", &Material::shader, &Material::SetShader);
    // SetColor has three overloads, so its address alone is ambiguous; the explicit signatures
    // pick the one that takes just a colour.
    type.Property<Color() const, void(const Color&)>("color", &Material::color, &Material::SetColor);
    type.Property("mainTexture", &Material::mainTexture, &Material::SetMainTexture);
    // The null getter makes the property write-only in the description. The same holds for the
    // scale below.
    type.Property("mainTextureOffset", nullptr, &Material::SetMainTextureOffset);
    type.Property("mainTextureScale", nullptr, &Material::SetMainTextureScale);
    type.Property("renderQueue", &Material::renderQueue, &Material::SetRenderQueue);
    type.Method("EnableKeyword", &Material::EnableKeyword);
    // Both overloads are registered under one name and differ only in signature, so a new overload
    // needs its own line with its type spelled out.
    type.Method<void(const String&, const Color&)>("SetColor", &Material::SetColor);
    type.Method<void(int32_t, const Color&)>("SetColor", &Material::SetColor);
    type.Method<void(const String&, const Vector4&)>("SetVector", &Material::SetVector);
    type.Method<void(int32_t, const Vector4&)>("SetVector", &Material::SetVector);
    type.Method<void(const String&, float)>("SetFloat", &Material::SetFloat);
    type.Method<void(int32_t, float)>("SetFloat", &Material::SetFloat);
    type.Method<void(const String&, const Ref<Texture>&)>("SetTexture", &Material::SetTexture);
    type.Method<void(int32_t, const Ref<Texture>&)>("SetTexture", &Material::SetTexture);
    type.Method("SetInt", &Material::SetInt);
    type.Method("SetTextureOffset", &Material::SetTextureOffset);
    type.Method("SetTextureScale", &Material::SetTextureScale);
    type.Method("CopyPropertiesFromMaterial", &Material::CopyPropertiesFromMaterial);
}

// Each of these constructors has the engine set up its side of this object, from a shader or from
// another material. The defaulted constructor in the header makes no such call.
Material::Material(const Ref<Shader>& shader) { createWithShader(this, shader); }
Material::Material(const Ref<Material>& source) { createWithMaterial(this, source); }

Ref<Shader> Material::shader() const { return getShader(this); }
void Material::SetShader(const Ref<Shader>& shader) { setShader(this, shader); }
int32_t Material::renderQueue() const { return getRenderQueue(this); }
void Material::SetRenderQueue(int32_t queue) { setRenderQueue(this, queue); }
void Material::EnableKeyword(const String& keyword) { enableKeyword(this, keyword); }
Array<String> Material::shaderKeywords() const { return getShaderKeywords(this); }

bool Material::HasProperty(const String& propertyName) const { return HasProperty(IDOf(propertyName)); }
// The lower-case name is the engine function. Writing HasProperty here would make the method call
// itself without end; the same goes for SetFloat and SetTexture below.
bool Material::HasProperty(int32_t nameID) const { return hasProperty(this, nameID); }
Color Material::GetColor(const String& propertyName) const { return GetColor(IDOf(propertyName)); }
Color Material::GetColor(int32_t nameID) const { return getMaterialColor(this, nameID); }
void Material::SetColor(const String& propertyName, const Color& color) { SetColor(IDOf(propertyName), color); }
void Material::SetColor(int32_t nameID, const Color& color) { setMaterialColor(this, nameID, color); }
void Material::SetVector(const String& propertyName, const Vector4& vector) { SetVector(IDOf(propertyName), vector); }
// The engine gets the four components in the order x, y, z, w as the four values of a Color. For
// example, (2, -1, 0, 0.5) is handed on as a colour with just those numbers; nothing here clamps
// them to the range of a visible colour. A change to SetColor(int32_t, const Color&) therefore
// affects vectors too.
void Material::SetVector(int32_t nameID, const Vector4& vector) {
    SetColor(nameID, {vector.x, vector.y, vector.z, vector.w});
}
void Material::SetFloat(const String& propertyName, float value) { SetFloat(IDOf(propertyName), value); }
void Material::SetFloat(int32_t nameID, float value) { setFloat(this, nameID, value); }
// A float holds whole numbers exactly only up to 16777216, so 16777217 arrives as 16777216. Small
// values such as modes and switches are not affected. There is no overload for a number in place
// of the name.
void Material::SetInt(const String& propertyName, int32_t value) { SetFloat(propertyName, float(value)); }
Ref<Texture> Material::GetTexture(const String& propertyName) const { return GetTexture(IDOf(propertyName)); }
Ref<Texture> Material::GetTexture(int32_t nameID) const { return getMaterialTexture(this, nameID); }
void Material::SetTexture(const String& propertyName, const Ref<Texture>& texture) {
    SetTexture(IDOf(propertyName), texture);
}
void Material::SetTexture(int32_t nameID, const Ref<Texture>& texture) { setTexture(this, nameID, texture); }

// The name is that of the texture property, not of a separate offset property: the header's main
// texture helpers pass the same name here as to SetTexture. With no overload by number, IDOf is
// not used.
Vector2 Material::GetTextureOffset(const String& propertyName) const { return getTextureOffset(this, propertyName); }
void Material::SetTextureOffset(const String& propertyName, const Vector2& offset) {
    setTextureOffset(this, propertyName, offset);
}
Vector2 Material::GetTextureScale(const String& propertyName) const { return getTextureScale(this, propertyName); }
void Material::SetTextureScale(const String& propertyName, const Vector2& scale) {
    setTextureScale(this, propertyName, scale);
}
// mat is the source and this material is the one written to. Unlike the copying constructor, it
// works on a material that already exists, so Refs to this one stay valid.
void Material::CopyPropertiesFromMaterial(const Ref<Material>& mat) { copyProperties(this, mat); }

} // namespace UlmarEngine
