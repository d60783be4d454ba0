#pragma once
#include "ScriptApi/Graphics/TextGenerationSettings.h"
#include "ScriptApi/Graphics/UIVertex.h"

namespace UlmarEngine {

/// A character of a laid out text, in pixels.
struct UICharInfo {
    Vector2 cursorPos; ///< cursor position before the character
    float charWidth = 0;
};
/// A line of a laid out text.
struct UILineInfo {
    int32_t startCharIdx = 0; ///< index of its first character
    int32_t height = 0;       ///< in pixels
};

/// Lays out text. The result is in pixels from the rectangle's pivot, with y upwards. It is kept until the next layout,
/// which refills the lists that were returned. After Dispose, members that need the engine throw
/// NullReferenceException.
class TextGenerator : public ScriptObject {
public:
    static void Describe(Description<TextGenerator>& type);
    explicit TextGenerator(int32_t initialCapacity = 50); ///< capacity in characters
    TextGenerator(const TextGenerator&) = delete;
    ~TextGenerator() override { Dispose(); }
    void Dispose();

    /// Returns false if there is no result, for example without a font. The last text with equal settings isn't laid
    /// out again.
    bool Populate(const String& str, const TextGenerationSettings& settings);
    bool PopulateAlways(const String& str, const TextGenerationSettings& settings);
    void Invalidate() { m_HasGenerated = false; } ///< needed when the font's texture has changed, for example
    /// The width of the text without any limit, and its height within the width of the settings.
    float GetPreferredWidth(const String& str, TextGenerationSettings settings);
    float GetPreferredHeight(const String& str, TextGenerationSettings settings);

    const List<UIVertex>& verts(); ///< four vertices for each character
    const List<UICharInfo>& characters();
    const List<UILineInfo>& lines();
    void GetVertices(List<UIVertex>& vertices) const;
    void GetCharacters(List<UICharInfo>& characters) const;
    void GetLines(List<UILineInfo>& lines) const;
    Array<UIVertex> GetVerticesArray() const;
    Array<UICharInfo> GetCharactersArray() const;
    Array<UILineInfo> GetLinesArray() const;

    Rect rectExtents() const;
    int32_t vertexCount() const;
    int32_t characterCount() const;
    int32_t characterCountVisible() const; ///< excludes characters that were cut off
    int32_t lineCount() const;
    int32_t fontSizeUsedForBestFit() const;

private:
    void* GetRef() const; ///< throws NullReferenceException after Dispose
    static TextGenerationSettings ValidatedSettings(TextGenerationSettings settings);

    void* m_Ptr; ///< the engine object behind this one
    String m_LastString;
    TextGenerationSettings m_LastSettings;
    bool m_HasGenerated = false, m_LastValid = false;
    List<UIVertex> m_Verts;
    List<UICharInfo> m_Characters;
    List<UILineInfo> m_Lines;
    bool m_CachedVerts = false, m_CachedCharacters = false, m_CachedLines = false;
};

} // namespace UlmarEngine
