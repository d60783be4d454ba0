/*
 * Lays out text through an engine object and caches the results. Populate answers a repeated
 * request from the last one; otherwise PopulateAlways runs the engine and marks the cached lists
 * as stale, and verts(), characters() and lines() fetch theirs again when asked. The preferred
 * sizes take the same path, so they replace the current layout. The engine object lives from the
 * constructor to Dispose, after which GetRef throws.
 */
#include "ScriptApi/Graphics/TextGenerator.h"
#include "ScriptApi/Services/Debug.h"

namespace UlmarEngine {
namespace {
template <class T> using TextGeneratorGetter = Native<T(const void* generator)>;
template <class T> using ListGetter = Native<void(const void* generator, List<T>& results)>;

Native<void*()> initTextGenerator{"UlmarEngine.TextGenerator::Init"};
Native<void(void* generator)> dispose{"UlmarEngine.TextGenerator::Dispose_cpp"};
Native<bool(void* generator, const String&, const TextGenerationSettings&)> populate{
    "UlmarEngine.TextGenerator::INTERNAL_CALL_Populate_Internal_cpp"};

ListGetter<UIVertex> getTextGeneratorVertices{"UlmarEngine.TextGenerator::GetVerticesInternal"};
ListGetter<UICharInfo> getCharacters{"UlmarEngine.TextGenerator::GetCharactersInternal"};
ListGetter<UILineInfo> getLines{"UlmarEngine.TextGenerator::GetLinesInternal"};
TextGeneratorGetter<Array<UIVertex>> getVerticesArray{"UlmarEngine.TextGenerator::GetVerticesArray"};
TextGeneratorGetter<Array<UICharInfo>> getCharactersArray{"UlmarEngine.TextGenerator::GetCharactersArray"};
TextGeneratorGetter<Array<UILineInfo>> getLinesArray{"UlmarEngine.TextGenerator::GetLinesArray"};

TextGeneratorGetter<Rect> getRectExtents{"UlmarEngine.TextGenerator::get_rectExtents"};
TextGeneratorGetter<int32_t> getTextGeneratorVertexCount{"UlmarEngine.TextGenerator::get_vertexCount"};
TextGeneratorGetter<int32_t> getCharacterCount{"UlmarEngine.TextGenerator::get_characterCount"};
TextGeneratorGetter<int32_t> getLineCount{"UlmarEngine.TextGenerator::get_lineCount"};
TextGeneratorGetter<int32_t> getFontSizeUsedForBestFit{"UlmarEngine.TextGenerator::get_fontSizeUsedForBestFit"};

// Links vertex counts to characters in both directions: for the reservation in the constructor and
// in characterCountVisible().
constexpr int32_t kVerticesPerCharacter = 4;
constexpr size_t kUsualLines = 20;
} // namespace

void TextGenerator::Describe(Description<TextGenerator>& type) {
    type.Class<ScriptObject>("UlmarEngine.TextGenerator");
}

TextGenerator::TextGenerator(int32_t initialCapacity) : m_Ptr(initTextGenerator()) {
    // A negative capacity counts as 0, and one more is added for the text's end: 10 gives room for
    // 11 characters and 44 vertices. These are reservations, not limits.
    const size_t characters = size_t(Mathf::Max(initialCapacity, 0)) + 1;
    m_Verts.reserve(characters * kVerticesPerCharacter);
    m_Characters.reserve(characters);
    m_Lines.reserve(kUsualLines);
}
void TextGenerator::Dispose() {
    // m_Ptr is cleared before the engine call, so a second Dispose finds null and does nothing.
    if (void* generator = std::exchange(m_Ptr, nullptr)) dispose(generator);
}
void* TextGenerator::GetRef() const {
    if (!m_Ptr) throw NullReferenceException("GetRef");
    return m_Ptr;
}

bool TextGenerator::Populate(const String& str, const TextGenerationSettings& settings) {
    // A repeat returns the last result even if that was a failure, without another try.
    if (m_HasGenerated && str == m_LastString && settings.Equals(m_LastSettings)) return m_LastValid;
    return PopulateAlways(str, settings);
}
bool TextGenerator::PopulateAlways(const String& str, const TextGenerationSettings& settings) {
    // Fetched first, so that a disposed generator throws before any state changes.
    void* generator = GetRef();
    // The flags fall before the engine call, and m_HasGenerated rises after it. If the call
    // throws, the next Populate runs again instead of returning an old result.
    m_HasGenerated = m_CachedVerts = m_CachedCharacters = m_CachedLines = false;
    m_LastString = str;
    // The settings are kept as given, not as validated. Otherwise a size of 20 for a font that
    // isn't dynamic would be stored as 0, and the same request would never match and would warn
    // again.
    m_LastSettings = settings;
    m_LastValid = populate(generator, str, ValidatedSettings(settings));
    m_HasGenerated = true;
    return m_LastValid;
}
// Works on its own copy. A null font is treated like one that isn't dynamic: size 20 in bold
// becomes 0 and Normal, with one warning for both.
TextGenerationSettings TextGenerator::ValidatedSettings(TextGenerationSettings settings) {
    if (settings.font && settings.font->dynamic()) return settings;
    if (settings.fontSize != 0 || settings.fontStyle != FontStyle::Normal) {
        Debug::LogWarning("Only dynamic fonts can change their size and style.", settings.font);
        settings.fontSize = 0;
        settings.fontStyle = FontStyle::Normal;
    }
    if (settings.resizeTextForBestFit) {
        Debug::LogWarning("Only text in a dynamic font can be resized to fit.", settings.font);
        settings.resizeTextForBestFit = false;
    }
    return settings;
}

float TextGenerator::GetPreferredWidth(const String& str, TextGenerationSettings settings) {
    // Overflow in both directions together with updateBounds makes rectExtents() follow the text
    // instead of the rectangle.
    settings.horizontalOverflow = HorizontalWrapMode::Overflow;
    settings.verticalOverflow = VerticalWrapMode::Overflow;
    settings.updateBounds = true;
    Populate(str, settings);
    return rectExtents().width;
}
// Keeps the caller's horizontal mode, so wrapped lines count towards the height. With Wrap, this
// request differs from that of GetPreferredWidth, and asking for both runs two layouts.
float TextGenerator::GetPreferredHeight(const String& str, TextGenerationSettings settings) {
    settings.verticalOverflow = VerticalWrapMode::Overflow;
    settings.updateBounds = true;
    Populate(str, settings);
    return rectExtents().height;
}

const List<UIVertex>& TextGenerator::verts() {
    if (!m_CachedVerts) GetVertices(m_Verts);
    // Set after the fetch, so a fetch that throws is tried again. The returned list is the member
    // itself, which is refilled by the first call after a new layout.
    m_CachedVerts = true;
    return m_Verts;
}
const List<UICharInfo>& TextGenerator::characters() {
    if (!m_CachedCharacters) GetCharacters(m_Characters);
    m_CachedCharacters = true;
    return m_Characters;
}
const List<UILineInfo>& TextGenerator::lines() {
    if (!m_CachedLines) GetLines(m_Lines);
    m_CachedLines = true;
    return m_Lines;
}
// Goes past the cache: it fills the caller's list from the engine and leaves the cached flag
// alone.
void TextGenerator::GetVertices(List<UIVertex>& vertices) const { getTextGeneratorVertices(GetRef(), vertices); }
void TextGenerator::GetCharacters(List<UICharInfo>& characters) const { getCharacters(GetRef(), characters); }
void TextGenerator::GetLines(List<UILineInfo>& lines) const { getLines(GetRef(), lines); }
Array<UIVertex> TextGenerator::GetVerticesArray() const { return getVerticesArray(GetRef()); }
Array<UICharInfo> TextGenerator::GetCharactersArray() const { return getCharactersArray(GetRef()); }
Array<UILineInfo> TextGenerator::GetLinesArray() const { return getLinesArray(GetRef()); }

Rect TextGenerator::rectExtents() const { return getRectExtents(GetRef()); }
int32_t TextGenerator::vertexCount() const { return getTextGeneratorVertexCount(GetRef()); }
int32_t TextGenerator::characterCount() const { return getCharacterCount(GetRef()); }
int32_t TextGenerator::characterCountVisible() const {
    if (String::IsNullOrEmpty(m_LastString)) return 0;
    const int32_t drawn = vertexCount() / kVerticesPerCharacter - 1; // without the quad of the text's end
    // With 24 vertices there are 6 quads, so 5 characters are drawn. No vertices would give -1,
    // which becomes 0, and the result can't exceed the text's length.
    return Mathf::Clamp(drawn, 0, m_LastString.Length());
}
int32_t TextGenerator::lineCount() const { return getLineCount(GetRef()); }
int32_t TextGenerator::fontSizeUsedForBestFit() const { return getFontSizeUsedForBestFit(GetRef()); }

} // namespace UlmarEngine
