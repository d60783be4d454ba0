/*
 * Keeps the layout trees between events and gives controls their rectangles. Begin and BeginWindow
 * select the cache of an ID and, during Layout, start a new tree in which GetRect records entries
 * and returns a placeholder. Layout or LayoutFromEditorWindow then sizes the tree, and in later
 * events the same GetRect calls read the rectangles back in order. The methods share current, the
 * selected cache, and s_TopLevel, its innermost open group, so groups must be closed before the
 * tree is laid out.
 */
#include "ScriptApi/IMGUI/Layout/GUILayoutUtility.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/IMGUI/Event.h"
#include "ScriptApi/IMGUI/GUIUtility.h"
#include "ScriptApi/IMGUI/Layout/GUIWordWrapSizer.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {
namespace {
Native<Rect(int32_t windowID)> getWindowRect{"UlmarEngine.GUILayoutUtility::Internal_GetWindowRect"};
Native<void(int32_t windowID, const Rect&)> moveWindow{
    "UlmarEngine.GUILayoutUtility::INTERNAL_CALL_Internal_MoveWindow"};

EventType GetEventType() { return Event::current()->type(); }
} // namespace

// Adding to an unordered_map leaves its other elements in place, so current stays valid while more
// IDs are added.
std::unordered_map<int32_t, GUILayoutUtility::LayoutCache> GUILayoutUtility::storedLayouts,
    GUILayoutUtility::storedWindows;

void GUILayoutUtility::Describe(Description<GUILayoutUtility>& type) {
    type.Struct("UlmarEngine.GUILayoutUtility");
    // current and s_TopLevel point into the maps, and the trees hold the space style that IsSpace
    // compares with, so they are dropped together.
    type.ResetStatics([] {
        current = nullptr;
        s_TopLevel = nullptr;
        storedLayouts.clear();
        storedWindows.clear();
        s_SpaceStyle = nullptr;
    });
}

const Ref<GUIStyle>& GUILayoutUtility::spaceStyle() {
    if (!s_SpaceStyle) s_SpaceStyle = New<GUIStyle>();
    s_SpaceStyle->SetStretchWidth(false);
    return s_SpaceStyle;
}

// ---- Trees

GUILayoutUtility::LayoutCache& GUILayoutUtility::SelectIDList(int32_t instanceID, bool isWindow) {
    current = &(isWindow ? storedWindows : storedLayouts)[instanceID];
    s_TopLevel = current->topLevel.get();
    return *current;
}

GUILayoutUtility::LayoutCache& GUILayoutUtility::GetCurrent() { return current ? *current : SelectIDList(0, false); }

GUILayoutGroup& GUILayoutUtility::topLevel() {
    GetCurrent();
    return *s_TopLevel;
}

// The cache must be the selected one, as Enter works on current. The list is cleared because its
// pointers lead into the tree just replaced.
void GUILayoutUtility::StartTree(LayoutCache& cache) {
    cache.topLevel = std::make_unique<GUILayoutGroup>();
    cache.windows = std::make_unique<GUILayoutGroup>();
    cache.layoutGroups.clear();
    Enter(*cache.topLevel);
}

void GUILayoutUtility::Begin(int32_t instanceID) {
    LayoutCache& cache = SelectIDList(instanceID, false);
    if (GetEventType() == EventType::Layout) StartTree(cache);
}

void GUILayoutUtility::Forget(int32_t instanceID) {
    const auto stored = storedLayouts.find(instanceID);
    if (stored == storedLayouts.end()) return;
    // Checked before the erase destroys the cache. GetCurrent then selects ID 0, which replaces
    // s_TopLevel too.
    if (current == &stored->second) current = nullptr;
    storedLayouts.erase(stored);
}

void GUILayoutUtility::BeginWindow(int32_t windowID, const Ref<GUIStyle>& style, GUILayoutOptions options) {
    LayoutCache& cache = SelectIDList(windowID, true);
    if (GetEventType() != EventType::Layout) return;
    StartTree(cache);
    // The style comes before the options, since SetStyle overwrites the stretch factors.
    cache.topLevel->SetStyle(style);
    cache.topLevel->windowID = windowID;
    cache.topLevel->ApplyOptions(options);
}

// ---- Groups and controls

/// During Used, controls take no entries, so the cursors can't be trusted: groups are made anew.
bool GUILayoutUtility::IsRecordingGroups() {
    return GetEventType() == EventType::Layout || GetEventType() == EventType::Used;
}

void GUILayoutUtility::Enter(GUILayoutGroup& group) {
    group.ResetCursor();
    current->layoutGroups.push_back(&group);
    s_TopLevel = &group;
}

void GUILayoutUtility::ThrowMismatch() {
    throw ArgumentException(
        Format("A group was begun where Layout recorded something else, during {0}", GetEventType()));
}

void GUILayoutUtility::EndLayoutGroup() {
    std::vector<GUILayoutGroup*>& open = GetCurrent().layoutGroups;
    // The first group on the list is the root that StartTree entered, and it must stay open.
    if (open.size() < 2) throw InvalidOperationException("A layout group was ended that had not been begun.");
    open.pop_back();
    s_TopLevel = open.back();
}

Rect GUILayoutUtility::GetRect(const Ref<GUIContent>& content, const Ref<GUIStyle>& style, GUILayoutOptions options) {
    GUIUtility::CheckOnGUI();
    if (GetEventType() != EventType::Layout) return GetRect(0, 0, style, options);
    if (!style->isHeightDependantOnWidth()) {
        const Vector2 size = style->CalcSize(content);
        return GetRect(size.x, size.y, style, options);
    }
    // Wrapped text has no known height until its width is placed, so a sizer is recorded instead
    // of fixed numbers.
    topLevel().Add(std::make_unique<GUIWordWrapSizer>(style, *content, options));
    return GUILayoutEntry::kDummyRect;
}

// Sizes and options count only during Layout. Later events take the next recorded entry, so a
// skipped call would shift the rectangles of the calls after it.
Rect GUILayoutUtility::DoGetRect(float minWidth, float maxWidth, float minHeight, float maxHeight,
                                 const Ref<GUIStyle>& style, GUILayoutOptions options) {
    switch (GetEventType()) {
    case EventType::Layout:
        topLevel().Add(std::make_unique<GUILayoutEntry>(minWidth, maxWidth, minHeight, maxHeight, style, options));
        return GUILayoutEntry::kDummyRect;
    case EventType::Used: return GUILayoutEntry::kDummyRect;
    default: return topLevel().GetNext().rect;
    }
}

// ---- Placing

void GUILayoutUtility::Layout() {
    GUILayoutGroup& root = topLevel();
    if (root.windowID == GUILayoutGroup::kNoWindow) {
        root.CalcWidth();
        // The root gets no more than its maximum: 300 on a screen 800 wide, if its contents take
        // at most 300.
        root.SetHorizontal(0, Mathf::Min(float(Screen::width()), root.maxWidth));
        root.CalcHeight();
        root.SetVertical(0, Mathf::Min(float(Screen::height()), root.maxHeight));
    } else {
        LayoutSingleGroup(root);
    }
    LayoutFreeGroup(*current->windows);
}

// Unlike Layout, this hands the root the whole screen, even past its maximum, so children that
// stretch can fill it.
void GUILayoutUtility::LayoutFromEditorWindow() {
    GUILayoutGroup& root = topLevel();
    root.CalcWidth();
    root.SetHorizontal(0, float(Screen::width()));
    root.CalcHeight();
    root.SetVertical(0, float(Screen::height()));
    LayoutFreeGroup(*current->windows);
}

void GUILayoutUtility::LayoutFreeGroup(GUILayoutGroup& areas) {
    // The cast is unchecked, so only groups may be added to areas.
    for (const auto& area : areas.entries) LayoutSingleGroup(static_cast<GUILayoutGroup&>(*area));
    areas.ResetCursor();
}

void GUILayoutUtility::LayoutSingleGroup(GUILayoutGroup& group) {
    if (group.isWindow) { // the layout may resize the window to its contents
        const Rect window = getWindowRect(group.windowID);
        group.CalcWidth();
        // A window 150 wide whose contents take 200 to 300 grows to 200; one 250 wide keeps its
        // width.
        group.SetHorizontal(window.x, Mathf::Clamp(window.width, group.minWidth, group.maxWidth));
        group.CalcHeight();
        group.SetVertical(window.y, Mathf::Clamp(window.height, group.minHeight, group.maxHeight));
        moveWindow(group.windowID, group.rect);
        return;
    }
    // Calc overwrites these members, so the limits set by the options are saved first. An area
    // fixed at 200 with contents of 300 leaves Calc as 300 to 300 and is clamped back to 200.
    const Vector2 min(group.minWidth, group.minHeight), max(group.maxWidth, group.maxHeight);
    group.CalcWidth();
    group.SetHorizontal(group.rect.x, Mathf::Clamp(group.maxWidth, min.x, max.x));
    group.CalcHeight();
    group.SetVertical(group.rect.y, Mathf::Clamp(group.maxHeight, min.y, max.y));
}

} // namespace UlmarEngine
