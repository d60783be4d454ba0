#pragma once
#include "ScriptApi/Graphics/Font.h"

namespace UlmarEngine::UI {

class Text;

/// Knows which texts use which font, and tells them when a rebuild of its texture has moved the glyphs.
class FontUpdateTracker {
public:
    static void Describe(Description<FontUpdateTracker>& type);
    // Under the font that the text has at that moment; one without a font is ignored.
    static void TrackText(const Ref<Text>& text);
    static void UntrackText(const Ref<Text>& text);

private:
    struct TrackedFont {
        Ref<Font> font;
        Font::FontTextureRebuildCallback callback;
        List<Ref<Text>> texts; ///< in the order in which they came
    };
    static TrackedFont* Find(const Ref<Font>& font);
    static void RebuildForFont(const Ref<Font>& font);

    static inline List<TrackedFont> m_Tracked; ///< a font stays as long as it lives: it keeps the callback
};

} // namespace UlmarEngine::UI
