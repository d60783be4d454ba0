#pragma once
#include "ScriptApi/Graphics/Font.h"

namespace UlmarEngine::UI {

class Text;

/// Keeps track of which texts use which font, and notifies them when a rebuild of the font's texture has moved glyphs.
class FontUpdateTracker {
public:
    static void Describe(Description<FontUpdateTracker>& type);
    // Both use the text's current font, and ignore a text without a font.
    static void TrackText(const Ref<Text>& text);
    static void UntrackText(const Ref<Text>& text);

private:
    struct TrackedFont {
        Ref<Font> font;
        Font::FontTextureRebuildCallback callback;
        List<Ref<Text>> texts; ///< in the order in which they were added
    };
    static TrackedFont* Find(const Ref<Font>& font);
    static void RebuildForFont(const Ref<Font>& font);

    static inline List<TrackedFont> m_Tracked; ///< a font stays listed until it is destroyed, as it keeps the callback
};

} // namespace UlmarEngine::UI
