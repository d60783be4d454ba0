#pragma once
#include "ScriptApi/Graphics/CharacterInfo.h"
#include "ScriptApi/Graphics/Material.h"

namespace UlmarEngine {

/// A dynamic font rasterises characters into its texture on demand, in any size and style. Any other font has only the
/// characters that it was built with.
class Font : public Object {
public:
    static void Describe(Description<Font>& type);

    Ref<Material> material() const;
    Array<String> fontNames() const;
    bool dynamic() const;
    int32_t fontSize() const;
    bool HasCharacter(char16_t c) const;
    /// Rasterises the characters that the texture lacks. A full texture is replaced, and loses others.
    void RequestCharactersInTexture(const String& characters, int32_t size, FontStyle style) const;
    /// False when the texture lacks the character in that size and style.
    bool GetCharacterInfo(char16_t ch, CharacterInfo& info, int32_t size, FontStyle style) const;

    using FontTextureRebuildCallback = Delegate<void()>;
    const FontTextureRebuildCallback& textureRebuildCallback() const { return m_FontTextureRebuildCallback; }
    /// Called when there is a new texture: request your characters again. A new callback replaces the old.
    void SetTextureRebuildCallback(FontTextureRebuildCallback callback) {
        m_FontTextureRebuildCallback = std::move(callback);
    }

private:
    void InvokeTextureRebuilt_Internal() const; ///< the engine calls it by name
    FontTextureRebuildCallback m_FontTextureRebuildCallback;
};

} // namespace UlmarEngine
