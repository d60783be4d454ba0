#include "Runtime/Bindings/Fonts/BindFonts.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/SameOnBothSides.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Shaders/Material.h"
#include "ScriptApi/Graphics/Font.h"

namespace Api = UlmarEngine;

ASSERT_SAME_VALUE(kFontStyleBold, Api::FontStyle::Bold);
ASSERT_SAME_VALUE(kFontStyleItalic, Api::FontStyle::Italic);
ASSERT_SAME_VALUE(kFontStyleBold | kFontStyleItalic, Api::FontStyle::BoldAndItalic);

namespace {
using Self = Api::Font;

Script::Ref<Api::Material> GetMaterial(const Self* self) {
    return Wrap<Api::Material>(Unwrap<Font>(self).GetMaterial());
}

Script::Array<Script::String> GetFontNames(const Self* self) {
    const std::span<const std::string> names = Unwrap<Font>(self).GetFontNames();
    return Script::Array<Script::String>(names.begin(), names.end());
}

bool IsDynamic(const Self* self) { return Unwrap<Font>(self).IsDynamic(); }
int32_t GetFontSize(const Self* self) { return Unwrap<Font>(self).GetFontSize(); }
bool HasCharacter(const Self* self, char16_t code) { return Unwrap<Font>(self).HasCharacter(code); }

void RequestCharactersInTexture(const Self* self, const Script::String& text, int32_t size, int32_t style) {
    Unwrap<Font>(self).RequestCharactersInTexture(text.View(), size, style);
}

bool GetCharacterInfo(const Self* self, char16_t code, Api::CharacterInfo& info, int32_t size, int32_t style) {
    const Font& font = Unwrap<Font>(self);
    if (!font.HasCharacterInTexture(code, size, style)) return false;
    Rectf vert, uv;
    font.GetCharacterRenderInfo(code, size, style, vert, uv, info.flipped);
    info.index = code;
    info.uv = ToScript(uv);
    info.vert = ToScript(vert);
    info.width = font.GetCharacterWidth(code, size, style);
    info.size = size;
    info.style = Api::FontStyle(style);
    return true;
}

void BindFontNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Font::get_material", GetMaterial);
    binder.Bind("UlmarEngine.Font::get_fontNames", GetFontNames);
    binder.Bind("UlmarEngine.Font::get_dynamic", IsDynamic);
    binder.Bind("UlmarEngine.Font::get_fontSize", GetFontSize);
    binder.Bind("UlmarEngine.Font::HasCharacter", HasCharacter);
    binder.Bind("UlmarEngine.Font::RequestCharactersInTexture", RequestCharactersInTexture);
    binder.Bind("UlmarEngine.Font::GetCharacterInfo", GetCharacterInfo);
}
} // namespace

void BindFonts() {
    Script::RegisterTypes<Self, Api::CharacterInfo>();
    BindNatives(BindFontNatives);
}
