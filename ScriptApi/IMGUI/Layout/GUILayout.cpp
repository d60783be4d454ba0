/*
 * Places controls without fixed positions: each call asks GUILayoutUtility for a rectangle and
 * hands it to the matching GUI function. Groups, areas, scroll views and windows take part in a
 * layout tree, whose settings for the last three are written only in the Layout event. Other
 * events use the rectangles of that tree, so a script has to make the same calls in the same order
 * in each event. Every Begin needs its End, since both the layout group and, for areas and scroll
 * views, the GUI group are closed there.
 */
#include "ScriptApi/IMGUI/Layout/GUILayout.h"
#include "ScriptApi/IMGUI/Layout/GUILayoutUtility.h"
#include "ScriptApi/IMGUI/Layout/GUIScrollGroup.h"
#include "ScriptApi/Input/Input.h"

namespace UlmarEngine {
namespace {
constexpr float kFlexibleStretch = 10000; // stretch factor of a flexible space; controls have 1

bool IsLayoutEvent() { return Event::current()->type() == EventType::Layout; }

/// Wraps a window's function, and makes the root of its layout tree one that resizes the window.
struct LayoutedWindow {
    GUI::WindowFunction func;
    Rect screenRect;
    // A copy, because the window's function may run after DoWindow has returned and the caller's
    // options are gone.
    std::vector<GUILayoutOption> options;
    Ref<GUIStyle> style;

    void operator()(int32_t windowID) const {
        GUILayoutGroup& root = GUILayoutUtility::topLevel();
        if (IsLayoutEvent()) {
            // Positions inside the window count from its own corner, not from the screen's.
            root.resetCoords = true;
            root.rect = screenRect;
            root.ApplyOptions(GUILayoutOptions(options));
            root.isWindow = true;
            root.windowID = windowID;
            root.SetStyle(style);
        } else {
            // The entries were built in the Layout event; here they are handed out again from the
            // first.
            root.ResetCursor();
        }
        func(windowID);
    }
};
} // namespace

// ---- Controls

void GUILayout::Label(const String& text, Options options) {
    DoLabel(GUIContent::Temp(text), GUI::skin()->label(), options);
}
void GUILayout::Label(const Ref<Texture>& image, Options options) {
    DoLabel(GUIContent::Temp(image), GUI::skin()->label(), options);
}
void GUILayout::DoLabel(const Ref<GUIContent>& content, const Ref<GUIStyle>& style, Options options) {
    // The rectangle is measured with the same content and style that are then drawn, so the two
    // fit together.
    GUI::Label(GUILayoutUtility::GetRect(content, style, options), content, style);
}

bool GUILayout::Button(const String& text, Options options) {
    return DoButton(GUIContent::Temp(text), GUI::skin()->button(), options);
}
bool GUILayout::DoButton(const Ref<GUIContent>& content, const Ref<GUIStyle>& style, Options options) {
    return GUI::Button(GUILayoutUtility::GetRect(content, style, options), content, style);
}

String GUILayout::TextField(const String& text, const Ref<GUIStyle>& style, Options options) {
    return DoTextField(text, -1, false, style, options);
}
String GUILayout::DoTextField(const String& text, int32_t maxLength, bool multiline, const Ref<GUIStyle>& style,
                              Options options) {
    const int32_t id = GUIUtility::GetControlID(FocusType::Keyboard);
    // Text still being composed with an input method takes up room too. With "ab" in the field and
    // "c" in composition, "abc" is measured, but only for the field that has the keyboard.
    const String measured = GUIUtility::keyboardControl() == id ? text + Input::compositionString() : text;
    const Rect rect = GUILayoutUtility::GetRect(GUIContent::Temp(measured), style, options);
    // The composition served only for measuring. GUI::DoTextField gets the plain text and edits
    // this content in place, which is why the result is read from it afterwards.
    const Ref<GUIContent>& content = GUIContent::Temp(text);
    GUI::DoTextField(rect, id, content, multiline, maxLength, style);
    return content->text();
}

void GUILayout::Space(float pixels) {
    GUIUtility::CheckOnGUI();
    // The space runs along the direction of the enclosing group: Space(10) asks for 0 by 10 in a
    // vertical group and for 10 by 0 in a horizontal one. The option pins that length.
    if (GUILayoutUtility::topLevel().isVertical)
        GUILayoutUtility::GetRect(0, pixels, GUILayoutUtility::spaceStyle(), {Height(pixels)});
    else
        GUILayoutUtility::GetRect(pixels, 0, GUILayoutUtility::spaceStyle(), {Width(pixels)});
}

void GUILayout::FlexibleSpace() {
    GUIUtility::CheckOnGUI();
    GUILayoutOption stretch = GUILayoutUtility::topLevel().isVertical ? ExpandHeight(true) : ExpandWidth(true);
    // Keeps the kind of option and replaces only its factor. Next to one control with factor 1,
    // the space holds 10000 of 10001 parts, so nearly all spare room goes to it. Two flexible
    // spaces have equal factors and so centre what stands between them.
    stretch.value = kFlexibleStretch;
    GUILayoutUtility::GetRect(0, 0, GUILayoutUtility::spaceStyle(), {stretch});
}

// ---- Groups

void GUILayout::BeginHorizontal(const Ref<GUIContent>& content, const Ref<GUIStyle>& style, Options options) {
    GUILayoutGroup& group = GUILayoutUtility::BeginLayoutGroup(style, options);
    group.isVertical = false;
    // Compared by identity: a different style that merely looks empty still gets a box. A plain
    // group skips the call.
    if (style != GUIStyle::none() || content != GUIContent::none()) GUI::Box(group.rect, content, style);
}
void GUILayout::EndHorizontal() { GUILayoutUtility::EndLayoutGroup(); }

void GUILayout::BeginVertical(const Ref<GUIContent>& content, const Ref<GUIStyle>& style, Options options) {
    GUILayoutGroup& group = GUILayoutUtility::BeginLayoutGroup(style, options);
    group.isVertical = true;
    if (style != GUIStyle::none()) GUI::Box(group.rect, content, style);
}
void GUILayout::EndVertical() { GUILayoutUtility::EndLayoutGroup(); }

void GUILayout::BeginArea(const Rect& screenRect, const Ref<GUIContent>& content, const Ref<GUIStyle>& style) {
    GUIUtility::CheckOnGUI();
    GUILayoutGroup& group = GUILayoutUtility::BeginLayoutArea(style);
    if (IsLayoutEvent()) {
        group.resetCoords = true;
        // Equal limits fix the size: a screenRect 200 wide leaves the layout no other width.
        group.minWidth = group.maxWidth = screenRect.width;
        group.minHeight = group.maxHeight = screenRect.height;
        // Moves only the corner to screenRect and keeps the right and bottom edges for now; the
        // wanted size is carried by the limits above.
        group.rect = Rect::MinMaxRect(screenRect.x, screenRect.y, group.rect.xMax(), group.rect.yMax());
    }
    GUI::BeginGroup(group.rect, content, style);
}

void GUILayout::EndArea() {
    GUIUtility::CheckOnGUI();
    if (Event::current()->type() == EventType::Used) return;
    GUILayoutUtility::EndLayoutGroup();
    GUI::EndGroup();
}

Vector2 GUILayout::BeginScrollView(const Vector2& scrollPosition, Options options) {
    // A counted copy keeps the skin alive during the call, as its style fields are passed on by
    // reference.
    const Ref<GUISkin> skin = GUI::skin();
    return BeginScrollView(scrollPosition, false, false, skin->horizontalScrollbar(), skin->verticalScrollbar(),
                           skin->scrollView(), options);
}

Vector2 GUILayout::BeginScrollView(const Vector2& scrollPosition, bool alwaysShowHorizontal, bool alwaysShowVertical,
                                   const Ref<GUIStyle>& horizontalScrollbar, const Ref<GUIStyle>& verticalScrollbar,
                                   const Ref<GUIStyle>& background, Options options) {
    GUIUtility::CheckOnGUI();
    // The options are held back here and applied below, after the stretch defaults, so that a
    // caller's ExpandWidth(false) wins over the default of 1.
    auto& group = GUILayoutUtility::BeginLayoutGroup<GUIScrollGroup>(background, {});
    if (IsLayoutEvent()) {
        group.resetCoords = true;
        group.stretchWidth = group.stretchHeight = 1;
        group.horizontalScrollbar = horizontalScrollbar;
        group.verticalScrollbar = verticalScrollbar;
        group.needsHorizontalScrollbar = alwaysShowHorizontal;
        group.needsVerticalScrollbar = alwaysShowVertical;
        group.ApplyOptions(options);
    }
    // The second rectangle is the size of the content. If clientHeight is 500 and the group is 100
    // high, 400 pixels lie outside the view at a time. The position isn't stored here: the caller
    // keeps the returned value and passes it in again.
    return GUI::BeginScrollView(group.rect, scrollPosition, {0, 0, group.clientWidth, group.clientHeight},
                                alwaysShowHorizontal, alwaysShowVertical, horizontalScrollbar, verticalScrollbar,
                                background);
}

void GUILayout::EndScrollView(bool handleScrollWheel) {
    GUILayoutUtility::EndLayoutGroup();
    GUI::EndScrollView(handleScrollWheel);
}

// ---- Windows

Rect GUILayout::Window(int32_t id, const Rect& screenRect, const GUI::WindowFunction& func, const String& text,
                       Options options) {
    return DoWindow(id, screenRect, func, GUIContent::Temp(text), GUI::skin()->window(), options);
}

Rect GUILayout::DoWindow(int32_t id, const Rect& screenRect, const GUI::WindowFunction& func,
                         const Ref<GUIContent>& content, const Ref<GUIStyle>& style, Options options) {
    GUIUtility::CheckOnGUI();
    // screenRect is used twice: as the window's place for GUI::Window, and inside the wrapper as
    // the starting rectangle of the layout root.
    return GUI::Window(id, screenRect, LayoutedWindow{func, screenRect, {options.begin(), options.end()}, style},
                       content, style);
}

} // namespace UlmarEngine
