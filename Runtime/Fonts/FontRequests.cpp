// A dynamic font's requests: which glyphs a text needs, when the texture is rebuilt, and who hears of it.
#include "Runtime/Fonts/Font.h"
#include "Runtime/Fonts/TextFormat.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include "Runtime/Textures/Texture2D.h"

struct Font::Request {
    struct Glyph {
        uint32_t code;
        int size, style;
    };
    std::u16string_view text;
    int size, style;
    std::span<const TextFormatChange> changes;

    TempVector<Glyph> glyphsInUse = {}; // added in this frame: a rebuild brings them back
    int largestSize = 0;
    bool hasAdded = false;
};

bool Font::RequestCharactersInTexture(std::u16string_view text, int size, int style,
                                      std::span<const TextFormatChange> changes) {
    if (!IsDynamic()) return true;

    // The last request may have failed, or a script may have changed or unloaded the texture.
    bool hasLostGlyphs = false;
    if (const Texture2D* texture = GetDynamicTexture(); !m_IsTextureReady || !texture || !HasWantedImage(*texture)) {
        hasLostGlyphs = !m_CharacterRects.empty();
        ResetDynamicTexture();
    }

    // A full texture is first rebuilt at its size, which drops the glyphs of earlier frames. Only then does it grow.
    Request request = {text, size, style, changes};
    bool isRebuilt = false;
    auto tryRequest = [&] { return m_IsTextureReady ? RequestText(request) : Placement::Impossible; };
    Placement placement = tryRequest();
    while (placement == Placement::TextureFull) {
        if (isRebuilt)
            GrowDynamicTexture(request.largestSize);
        else
            AppendCharactersInUse(request);
        isRebuilt = true;
        ResetDynamicTexture();
        placement = tryRequest();
    }

    if (request.hasAdded && m_IsTextureReady && gGraphicsCaps.updatesFontTexturesWhole)
        GetDynamicTexture()->UpdateImageData();
    const bool succeeded = placement == Placement::Done;
    if (isRebuilt || hasLostGlyphs) AnnounceRebuild(!succeeded || hasLostGlyphs);
    return succeeded;
}

void Font::RebuildAllTextures() {
    for (InstanceID id : FindInstanceIDsOfClass(kClassID)) { // callbacks may destroy fonts
        auto* font = static_cast<Font*>(InstanceIDMap::Find(id));
        Texture2D* texture = font && font->IsDynamic() ? font->GetDynamicTexture() : nullptr;
        if (!texture) continue;
        texture->UnloadFromGfxDevice(true);
        font->RequestCharactersInTexture({});
    }
}

Font::Placement Font::RequestText(Request& request) {
    TextFormatStack formats = MakeTextFormatStack(TextFormat().color, request.size, request.style);
    auto change = request.changes.begin();
    for (int64_t i = 0; i < std::ssize(request.text); ++i) {
        for (; change != request.changes.end() && i >= change->position; ++change) {
            ApplyTextFormatChange(formats, *change);
            i += std::max(change->tagLength, 0);
        }
        if (i >= std::ssize(request.text)) break;
        const TextFormat& format = formats.back();
        const Placement placement = RequestGlyph(request, request.text[size_t(i)], format.size, format.style);
        if (placement != Placement::Done) return placement;
    }
    for (auto [code, size, style] : request.glyphsInUse)
        if (const Placement placement = RequestGlyph(request, code, size, style); placement != Placement::Done)
            return placement;
    return Placement::Done;
}

Font::Placement Font::RequestGlyph(Request& request, uint32_t code, int size, int style) {
    if (size == 0) size = m_FontSize;
    request.largestSize = std::max(request.largestSize, size);
    if (code < kFirstPrintable || HasCharacterInTexture(code, size, style)) [[likely]]
        return Placement::Done;
    const Placement placement = AddCharacterToTexture(code, size, style);
    request.hasAdded |= placement == Placement::Done;
    return placement;
}

void Font::AppendCharactersInUse(Request& request) const {
    for (const CharacterInfo& glyph : m_CharacterRects)
        if (glyph.addedFrame == gPlayerFrameCounter)
            request.glyphsInUse.push_back({glyph.index + uint32_t(m_AsciiStartOffset), glyph.size, glyph.style});
}

// ---- Telling the users

// Flushing the generators may request text again, and so rebuild more fonts. Scripts hear of each when the outermost
// flush is over; the list is empty at any other time.
static int s_RebuildNestingCount;
static std::vector<InstanceID> s_RebuiltFonts;

/// Callbacks request their text again. If that could rebuild the texture once more, they would be called without end,
/// so this font's callback is muted until they return.
void Font::AnnounceRebuild(bool couldRepeat) {
    const bool wasMuted = m_MutesCallback;
    if (wasMuted && s_RebuildNestingCount) return;
    if (!wasMuted && std::ranges::count(s_RebuiltFonts, GetInstanceID()) == 0)
        s_RebuiltFonts.push_back(GetInstanceID());
    m_MutesCallback |= couldRepeat;

    ++s_RebuildNestingCount;
    if (flushTextMeshGeneratorCache) flushTextMeshGeneratorCache();
    if (--s_RebuildNestingCount == 0)
        for (InstanceID id : std::exchange(s_RebuiltFonts, {}))
            if (Font* font = PPtr<Font>(id)) font->InvokeTextureRebuilt();
    m_MutesCallback = wasMuted;
}

void Font::InvokeTextureRebuilt() {
    if (Script::ScriptObject* half = GetScriptingObject()) // a font that scripts haven't seen has no callback
        ScriptingInvocation("UlmarEngine.Font", "InvokeTextureRebuilt_Internal").InvokeDiscardingException(half);
}
