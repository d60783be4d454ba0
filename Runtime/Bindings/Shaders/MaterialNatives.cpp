#include "Runtime/Bindings/Shaders/BindShaders.h"
#include "Runtime/Bindings/Shaders/MissingShader.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/Programs/BuiltinShaderParams.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/Texture.h"
#include "ScriptApi/Graphics/Material.h"

namespace Api = UlmarEngine;

namespace {
using Self = Api::Material;
using Script::String;
using ShaderRef = Api::Ref<Api::Shader>;
using TextureRef = Api::Ref<Api::Texture>;
using MaterialRef = Api::Ref<Self>;

constexpr unsigned kNoHideFlags = 0;

Material& Get(const Self* self) { return Unwrap<Material>(self); }

/// Checks a property ID, since a script may pass any number, and those of built-in properties index the device's
/// tables.
FastPropertyName ToName(int32_t id) {
    const FastPropertyName name = FastPropertyName::FromIndex(id);
    switch (name.GetTag()) {
    case FastPropertyName::kBuiltinVector:
        return name.GetBuiltinIndex() < kBuiltinVectorCount ? name : FastPropertyName();
    case FastPropertyName::kBuiltinMatrix:
        return name.GetBuiltinIndex() < kBuiltinMatrixCount ? name : FastPropertyName();
    case FastPropertyName::kBuiltinTexture:
        return name.GetBuiltinIndex() < kBuiltinTextureCount ? name : FastPropertyName();
    default: return name;
    }
}

void CreateWithShader(Self* self, const ShaderRef& shader) {
    Shader* wanted = Unwrap<Shader>(shader);
    if (!wanted) throw Api::NullReferenceException(ExplainMissingShader());
    BindScriptHalf(*Material::CreateMaterial(wanted, kNoHideFlags), *self);
}
void CreateWithMaterial(Self* self, const MaterialRef& source) {
    BindScriptHalf(*Material::CreateMaterialCopy(Unwrap<Material>(&*source), kNoHideFlags), *self);
}
void CopyProperties(Self* self, const MaterialRef& other) {
    Material& material = Get(self);
    if (Material* source = Unwrap<Material>(other))
        material.CopyPropertiesFromMaterial(*source);
    else
        ReportErrorAbout(material.GetInstanceID(), "Trying to copy properties from null material.");
}

ShaderRef GetShader(const Self* self) { return Wrap<Api::Shader>(Get(self).GetShader()); }
void SetShader(Self* self, const ShaderRef& shader) { Get(self).SetShader(Unwrap<Shader>(shader)); }
int32_t GetRenderQueue(const Self* self) { return Get(self).GetActualRenderQueue(); }
void SetRenderQueue(Self* self, int32_t queue) { Get(self).SetCustomRenderQueue(queue); }

void EnableKeyword(Self* self, const String& keyword) {
    Get(self).EnableKeyword(keyword == nullptr ? "" : keyword.Utf8());
}
Script::Array<String> GetShaderKeywords(const Self* self) {
    const std::vector<std::string>& keywords = Get(self).GetShaderKeywords();
    return Script::Array<String>(keywords.begin(), keywords.end());
}

bool HasProperty(const Self* self, int32_t id) { return Get(self).HasProperty(ToName(id)); }
void SetFloat(Self* self, int32_t id, float value) {
    const FastPropertyName name = ToName(id);
    if (name.IsValid()) Get(self).SetFloat(name, value);
}
Api::Color GetColor(const Self* self, int32_t id) { return ToScript(Get(self).GetColor(ToName(id))); }
void SetColor(Self* self, int32_t id, const Api::Color& color) {
    const FastPropertyName name = ToName(id);
    if (name.IsValid()) Get(self).SetColor(name, ToEngine(color));
}
TextureRef GetTexture(const Self* self, int32_t id) { return Wrap<Api::Texture>(Get(self).GetTexture(ToName(id))); }
void SetTexture(Self* self, int32_t id, const TextureRef& texture) {
    const FastPropertyName name = ToName(id);
    if (name.IsValid()) Get(self).SetTexture(name, Unwrap<Texture>(texture));
}

template <auto getter> Api::Vector2 GetPlacement(const Self* self, const String& name) {
    return ToScript((Get(self).*getter)(ShaderPropertyIDFromScriptingString(name)));
}
template <auto setter> void SetPlacement(Self* self, const String& name, const Api::Vector2& value) {
    if (name != nullptr) (Get(self).*setter)(ShaderPropertyIDFromScriptingString(name), ToEngine(value));
}
} // namespace

void BindMaterialNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Material::Internal_CreateWithShader", CreateWithShader);
    binder.Bind("UlmarEngine.Material::Internal_CreateWithMaterial", CreateWithMaterial);
    binder.Bind("UlmarEngine.Material::CopyPropertiesFromMaterial", CopyProperties);
    binder.Bind("UlmarEngine.Material::get_shader", GetShader);
    binder.Bind("UlmarEngine.Material::set_shader", SetShader);
    binder.Bind("UlmarEngine.Material::get_renderQueue", GetRenderQueue);
    binder.Bind("UlmarEngine.Material::set_renderQueue", SetRenderQueue);
    binder.Bind("UlmarEngine.Material::EnableKeyword", EnableKeyword);
    binder.Bind("UlmarEngine.Material::get_shaderKeywords", GetShaderKeywords);
    binder.Bind("UlmarEngine.Material::HasProperty", HasProperty);
    binder.Bind("UlmarEngine.Material::SetFloat", SetFloat);
    binder.Bind("UlmarEngine.Material::GetColor", GetColor);
    binder.Bind("UlmarEngine.Material::INTERNAL_CALL_SetColor", SetColor);
    binder.Bind("UlmarEngine.Material::GetTexture", GetTexture);
    binder.Bind("UlmarEngine.Material::SetTexture", SetTexture);
    binder.Bind("UlmarEngine.Material::Internal_GetTextureOffset", GetPlacement<&Material::GetTextureOffset>);
    binder.Bind("UlmarEngine.Material::Internal_GetTextureScale", GetPlacement<&Material::GetTextureScale>);
    binder.Bind("UlmarEngine.Material::INTERNAL_CALL_SetTextureOffset", SetPlacement<&Material::SetTextureOffset>);
    binder.Bind("UlmarEngine.Material::INTERNAL_CALL_SetTextureScale", SetPlacement<&Material::SetTextureScale>);
}
