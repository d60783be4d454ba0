#pragma once
#include "ScriptApi/IMGUI/GUI.h"
#include "ScriptApi/IMGUI/Layout/GUILayoutOption.h"

namespace UlmarEngine {

/// The controls of GUI without rectangles: they stack from the top down, or as the groups around them say.
///     GUILayout::BeginHorizontal();
///     GUILayout::Label("Really quit?");
///     GUILayout::FlexibleSpace();
///     if (GUILayout::Button("Yes", {GUILayout::Width(80)})) Application::Quit();
///     GUILayout::EndHorizontal();
/// OnGUI must make the same calls in an event as in the Layout event before it.
class GUILayout {
public:
    using Options = GUILayoutOptions;
    static GUILayoutOption Width(float width) { return {GUILayoutOption::Type::fixedWidth, width}; }
    static GUILayoutOption Height(float height) { return {GUILayoutOption::Type::fixedHeight, height}; }
    static GUILayoutOption MinWidth(float minWidth) { return {GUILayoutOption::Type::minWidth, minWidth}; }
    static GUILayoutOption ExpandWidth(bool expand) { return {GUILayoutOption::Type::stretchWidth, float(expand)}; }
    static GUILayoutOption ExpandHeight(bool expand) { return {GUILayoutOption::Type::stretchHeight, float(expand)}; }

    // Controls
    static void Label(const String& text, Options options = {});
    static void Label(const Ref<Texture>& image, Options options = {});
    static void DoLabel(const Ref<GUIContent>& content, const Ref<GUIStyle>& style, Options options = {});
    static bool Button(const String& text, Options options = {});
    static bool DoButton(const Ref<GUIContent>& content, const Ref<GUIStyle>& style, Options options = {});
    /// Returns the edited text.
    static String TextField(const String& text, const Ref<GUIStyle>& style, Options options = {});
    static String DoTextField(const String& text, int32_t maxLength, bool multiline, const Ref<GUIStyle>& style,
                              Options options = {});
    static void Space(float pixels);
    static void FlexibleSpace(); ///< takes nearly all the room that is left

    // Groups
    static void BeginHorizontal(Options options = {}) { BeginHorizontal(GUIStyle::none(), options); }
    static void BeginHorizontal(const Ref<GUIStyle>& style, Options options = {}) {
        BeginHorizontal(GUIContent::none(), style, options);
    }
    static void BeginHorizontal(const Ref<GUIContent>& content, const Ref<GUIStyle>& style, Options options = {});
    static void EndHorizontal();
    static void BeginVertical(Options options = {}) { BeginVertical(GUIContent::none(), GUIStyle::none(), options); }
    static void BeginVertical(const Ref<GUIContent>& content, const Ref<GUIStyle>& style, Options options = {});
    static void EndVertical();

    /// A layout of its own inside a fixed rectangle.
    static void BeginArea(const Rect& screenRect) { BeginArea(screenRect, GUIContent::none(), GUIStyle::none()); }
    static void BeginArea(const Rect& screenRect, const Ref<GUIContent>& content, const Ref<GUIStyle>& style);
    static void EndArea();

    /// Returns the scroll position to pass next time.
    static Vector2 BeginScrollView(const Vector2& scrollPosition, Options options = {});
    static Vector2 BeginScrollView(const Vector2& scrollPosition, bool alwaysShowHorizontal, bool alwaysShowVertical,
                                   const Ref<GUIStyle>& horizontalScrollbar, const Ref<GUIStyle>& verticalScrollbar,
                                   const Ref<GUIStyle>& background, Options options = {});
    static void EndScrollView(bool handleScrollWheel = true);

    /// A window that grows to what its contents need. Returns the rectangle to pass next time.
    static Rect Window(int32_t id, const Rect& screenRect, const GUI::WindowFunction& func, const String& text,
                       Options options = {});
    static Rect DoWindow(int32_t id, const Rect& screenRect, const GUI::WindowFunction& func,
                         const Ref<GUIContent>& content, const Ref<GUIStyle>& style, Options options = {});
};

} // namespace UlmarEngine
