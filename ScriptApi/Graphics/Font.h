#pragma once
#include "ScriptApi/Graphics/CharacterInfo.h"
#include "ScriptApi/Graphics/Material.h"

namespace UlmarEngine {

/// A dynamic font draws characters into its texture as they are needed, in any size and style; others have what they
/// came with.
class Font : public Object {
public:
    static void Describe(Description<Font>& type);

    Ref<Material> material() const;
    Array<String> fontNames() const;
    bool dynamic() const;
    int32_t fontSize() const;
    bool HasCharacter(char16_t c) const;
    /// Draws what the texture lacks. When that makes a new texture, all characters have moved.
    void RequestCharactersInTexture(const String& characters, int32_t size, FontStyle style) const;
    /// False when the texture lacks the character in that size and style.
    bool GetCharacterInfo(char16_t ch, CharacterInfo& info, int32_t size, FontStyle style) const;

    using FontTextureRebuildCallback = Delegate<void()>;
    const FontTextureRebuildCallback& textureRebuildCallback() const { return m_FontTextureRebuildCallback; }
    /// Called when characters have moved. There is one: a new callback takes the old one's place.
    void SetTextureRebuildCallback(FontTextureRebuildCallback callback) {
        m_FontTextureRebuildCallback = std::move(callback);
    }

private:
    void InvokeTextureRebuilt_Internal() const; ///< the engine calls it by name
    FontTextureRebuildCallback m_FontTextureRebuildCallback;
};

} // namespace UlmarEngine
