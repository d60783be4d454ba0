/*
 * Keeps one entry per font, with its texts and the callback that is installed on the font. When
 * the font calls back, RebuildForFont passes the news on to the entry's texts.
 */
#include "ScriptApi/UI/Text/FontUpdateTracker.h"
#include "ScriptApi/UI/Text/Text.h"

namespace UlmarEngine::UI {

void FontUpdateTracker::Describe(Description<FontUpdateTracker>& type) {
    type.Struct("UlmarEngine.UI.FontUpdateTracker");
    type.ResetStatics([] { m_Tracked.Clear(); });
}

// The pointer refers into m_Tracked, so it must not be kept across a change of that list.
FontUpdateTracker::TrackedFont* FontUpdateTracker::Find(const Ref<Font>& font) {
    const int index = m_Tracked.FindIndex([&](const TrackedFont& each) { return each.font == font; });
    return font && index >= 0 ? &m_Tracked[index] : nullptr;
}

void FontUpdateTracker::TrackText(const Ref<Text>& text) {
    const Ref<Font> font = text->font();
    if (!font) return;
    if (!Find(font)) {
        // Entries of destroyed fonts are dropped here, whenever a new font arrives.
        m_Tracked.RemoveAll([](const TrackedFont& each) { return !each.font; });
        m_Tracked.Add({font, [font] { RebuildForFont(font); }, {}});
    }
    TrackedFont& tracked = *Find(font);
    if (!tracked.texts.Contains(text)) tracked.texts.Add(text);

    // Set again for every text: the font has a single callback, which a script may have replaced.
    Font::FontTextureRebuildCallback callbacks = font->textureRebuildCallback();
    // Removing before adding leaves the callback in the list once, however many texts are tracked.
    callbacks -= tracked.callback;
    callbacks += tracked.callback;
    font->SetTextureRebuildCallback(callbacks);
}

void FontUpdateTracker::UntrackText(const Ref<Text>& text) {
    // The entry is looked up by the current font, so a text must be untracked before its font
    // changes.
    if (TrackedFont* tracked = Find(text->font())) tracked->texts.Remove(text);
}

void FontUpdateTracker::RebuildForFont(const Ref<Font>& font) {
    TrackedFont* tracked = Find(font);
    if (!tracked) return;
    tracked->texts.RemoveAll([](const Ref<Text>& text) { return !text; });
    const List<Ref<Text>> texts = tracked->texts; // a copy, as scripts may enable, disable and destroy texts
    for (const Ref<Text>& text : texts)
        if (text) text->FontTextureChanged();
}

} // namespace UlmarEngine::UI
