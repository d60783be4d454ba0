#pragma once
#include "ScriptApi/Graphics/TextGenerationSettings.h"
#include "ScriptApi/Graphics/UIVertex.h"

namespace UlmarEngine {

struct UICharInfo {
    Vector2 cursorPos; ///< before the character
    float charWidth = 0;
};
struct UILineInfo {
    int32_t startCharIdx = 0;
    int32_t height = 0;
};

/// Lays out text. It keeps the last result until another one is asked for; lists that it returned are filled anew then.
/// Once it is disposed of, whatever needs the engine throws NullReferenceException.
class TextGenerator : public ScriptObject {
public:
    static void Describe(Description<TextGenerator>& type);
    explicit TextGenerator(int32_t initialCapacity = 50); ///< in characters
    TextGenerator(const TextGenerator&) = delete;
    ~TextGenerator() override { Dispose(); }
    void Dispose();

    /// False when there is no result, as without a font. The same text with equal settings is laid out only once.
    bool Populate(const String& str, const TextGenerationSettings& settings);
    bool PopulateAlways(const String& str, const TextGenerationSettings& settings);
    void Invalidate() { m_HasGenerated = false; } ///< the font's texture has changed, for example
    /// Of the text when nothing limits it; the height, when the width does.
    float GetPreferredWidth(const String& str, TextGenerationSettings settings);
    float GetPreferredHeight(const String& str, TextGenerationSettings settings);

    const List<UIVertex>& verts(); ///< four for each character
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
    int32_t characterCountVisible() const; ///< without what was cut off
    int32_t lineCount() const;
    int32_t fontSizeUsedForBestFit() const;

private:
    void* GetRef() const; ///< or NullReferenceException
    static TextGenerationSettings ValidatedSettings(TextGenerationSettings settings);

    void* m_Ptr; ///< the engine's half
    String m_LastString;
    TextGenerationSettings m_LastSettings;
    bool m_HasGenerated = false, m_LastValid = false;
    List<UIVertex> m_Verts;
    List<UICharInfo> m_Characters;
    List<UILineInfo> m_Lines;
    bool m_CachedVerts = false, m_CachedCharacters = false, m_CachedLines = false;
};

} // namespace UlmarEngine
