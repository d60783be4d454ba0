/*
 * Gives scripts access to an engine font and carries the engine's news of a rebuilt texture back
 * to them. Requests and queries go straight to native functions; in the other direction the engine
 * calls InvokeTextureRebuilt_Internal, which runs the one stored callback.
 */
#include "ScriptApi/Graphics/Font.h"

namespace UlmarEngine {
namespace {
Native<Ref<Material>(const Font*)> getFontMaterial{"UlmarEngine.Font::get_material"};
Native<Array<String>(const Font*)> getFontNames{"UlmarEngine.Font::get_fontNames"};
Native<bool(const Font*)> getDynamic{"UlmarEngine.Font::get_dynamic"};
Native<int32_t(const Font*)> getFontSize{"UlmarEngine.Font::get_fontSize"};
Native<bool(const Font*, char16_t)> hasCharacter{"UlmarEngine.Font::HasCharacter"};
Native<void(const Font*, const String& characters, int32_t size, int32_t style)> requestCharactersInTexture{
    "UlmarEngine.Font::RequestCharactersInTexture"};
Native<bool(const Font*, char16_t, CharacterInfo&, int32_t size, int32_t style)> getCharacterInfo{
    "UlmarEngine.Font::GetCharacterInfo"};
} // namespace

void Font::Describe(Description<Font>& type) {
    type.Class<Object>("UlmarEngine.Font");
    type.Property("textureRebuildCallback", &Font::textureRebuildCallback, &Font::SetTextureRebuildCallback);
    type.Method("RequestCharactersInTexture", &Font::RequestCharactersInTexture);
    // The engine finds this private method by the string, so the two names must change together.
    type.Method("InvokeTextureRebuilt_Internal", &Font::InvokeTextureRebuilt_Internal);
}

Ref<Material> Font::material() const { return getFontMaterial(this); }
Array<String> Font::fontNames() const { return getFontNames(this); }
bool Font::dynamic() const { return getDynamic(this); }
int32_t Font::fontSize() const { return getFontSize(this); }
bool Font::HasCharacter(char16_t c) const { return hasCharacter(this, c); }
void Font::RequestCharactersInTexture(const String& characters, int32_t size, FontStyle style) const {
    requestCharactersInTexture(this, characters, size, int32_t(style));
}
bool Font::GetCharacterInfo(char16_t ch, CharacterInfo& info, int32_t size, FontStyle style) const {
    // Clears what the caller's struct held from an earlier character, so old values cannot pass
    // for this one's when the result is false.
    info = {};
    return getCharacterInfo(this, ch, info, size, int32_t(style));
}
// A font without a callback is normal, and the call then does nothing.
void Font::InvokeTextureRebuilt_Internal() const {
    if (m_FontTextureRebuildCallback != nullptr) m_FontTextureRebuildCallback();
}

} // namespace UlmarEngine
