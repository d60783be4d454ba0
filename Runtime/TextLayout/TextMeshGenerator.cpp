#include "Runtime/TextLayout/TextMeshGenerator.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Runtime/TextLayout/TextLayout.h"
#include <memory>
#include <unordered_map>

TextMeshGenerator::TextMeshGenerator(std::u16string_view text, Font& font, const TextMeshSettings& settings)
    : m_Text(text),
      m_Font(font.GetInstanceID()),
      m_Settings(settings),
      m_LastUsedFrame(gPlayerFrameCounter) {
    TextLayout layout(font, m_Text,
                      {.color = settings.color,
                       .markupAlpha = settings.markupAlpha,
                       .fontSize = settings.fontSize,
                       .fontStyle = settings.fontStyle,
                       .lineSpacing = settings.lineSpacing,
                       .tabSize = settings.tabSize,
                       .lineAlignment = settings.lineAlignment,
                       .extents = {settings.wrapWidth, TextLayoutSettings::kUnlimitedHeight},
                       .richText = settings.richText,
                       .pixelCorrect = settings.pixelCorrect},
                      m_Result);
    layout.Prepare();
    layout.Layout();
    m_TextRect = layout.GetBounds();
}

Vector2f TextMeshGenerator::GetOrigin(const Rectf& rect) const {
    const Vector2f origin = {rect.x + rect.width * GetAnchorFactorX(m_Settings.anchor),
                             rect.y + (rect.height - m_TextRect.height) * GetAnchorFactorY(m_Settings.anchor)};
    return m_Settings.pixelCorrect ? Vector2f{std::floor(origin.x + 0.5f), std::floor(origin.y + 0.5f)} : origin;
}

Vector2f TextMeshGenerator::GetCursorPosition(const Rectf& rect, int index) const {
    const int last = int(m_Result.characters.size()) - 1;
    return GetOrigin(rect) + m_Result.characters[size_t(std::clamp(index, 0, last))].cursorPos;
}

// ---- The cache

class TextMeshGeneratorCache {
public:
    static constexpr uint32_t kUnusedFramesKept = 5;

    TextMeshGenerator* Find(std::u16string_view text, const Font& font, const TextMeshSettings& settings) {
        auto [entry, end] = entries.equal_range(Hash(text));
        for (; entry != end; ++entry) {
            TextMeshGenerator& generator = *entry->second;
            if (generator.m_Font != font.GetInstanceID() || !Serves(generator.m_Settings, settings)) continue;
            if (generator.m_Text != text) continue;
            generator.m_LastUsedFrame = gPlayerFrameCounter;
            return &generator;
        }
        return nullptr;
    }

    TextMeshGenerator* Add(std::unique_ptr<TextMeshGenerator> generator) {
        const size_t hash = Hash(generator->m_Text);
        return entries.emplace(hash, std::move(generator))->second.get();
    }

    void DropUnused() {
        std::erase_if(entries, [](const auto& entry) {
            return gPlayerFrameCounter - entry.second->m_LastUsedFrame > kUnusedFramesKept;
        });
    }

    std::unordered_multimap<size_t, std::unique_ptr<TextMeshGenerator>> entries; // keyed by the hash of the text

private:
    static size_t Hash(std::u16string_view text) { return std::hash<std::u16string_view>()(text); }

    static bool Serves(const TextMeshSettings& kept, TextMeshSettings wanted) {
        if (wanted.anchor == TextAnchor::Any) {
            wanted.anchor = kept.anchor;
            wanted.lineAlignment = kept.lineAlignment;
        }
        return kept == wanted;
    }
};
static TextMeshGeneratorCache s_Cache;

Font* GetBuiltinFont() { return GetBuiltinResourceTable().GetResource<Font>("Arial.ttf"); }

TextMeshGenerator* GetTextMeshGenerator(std::u16string_view text, Font* font, TextMeshSettings settings) {
    if (!font && !(font = GetBuiltinFont())) return nullptr;
    const bool hasIgnoredOverrides = !font->IsDynamic() && (settings.fontSize != 0 || settings.fontStyle != 0);
    if (hasIgnoredOverrides) settings.fontSize = settings.fontStyle = 0;
    if (settings.lineAlignment == LineAlignment::FromAnchor) settings.lineAlignment = GetAnchorColumn(settings.anchor);
    if (!(settings.wrapWidth > 0)) settings.wrapWidth = 0; // a NaN equals nothing, so its entry would never be found
    if (TextMeshGenerator* found = s_Cache.Find(text, *font, settings)) return found;

    if (hasIgnoredOverrides) ReportWarning("Font size and style overrides are only supported for dynamic fonts.");
    if (settings.anchor == TextAnchor::Any) settings.anchor = TextAnchor::UpperLeft;
    // Laying the text out may flush the cache.
    return s_Cache.Add(std::make_unique<TextMeshGenerator>(text, *font, settings));
}

void UpdateTextMeshGeneratorCache() { s_Cache.DropUnused(); }
void FlushTextMeshGeneratorCache() { s_Cache.entries.clear(); }
size_t CountCachedTextMeshes() { return s_Cache.entries.size(); }
