#pragma once
#include "ScriptApi/IMGUI/Event.h"
#include "ScriptApi/IMGUI/GUISkin.h"
#include "ScriptApi/IMGUI/GUIUtility.h"
#include "ScriptApi/IMGUI/ScrollViewState.h"
#include "ScriptCore/DateTime.h"

namespace UlmarEngine {

class TextEditor;

/// The immediate-mode GUI: controls at given rectangles, in pixels from the upper left corner. OnGUI runs once for each
/// event, and a control draws itself, handles input and answers in the same call:
///     void Menu::OnGUI() {
///         GUI::Label({10, 10, 200, 24}, "Paused");
///         if (GUI::Button({10, 40, 120, 30}, "Go on")) Resume();
///     }
/// GUILayout finds the rectangles by itself. Colours, skin and switches start afresh in every OnGUI and every window.
class GUI {
public:
    static void Describe(Description<GUI>& type);
    using WindowFunction = Delegate<void(int32_t windowID)>;

    // For the controls that follow
    static void SetColor(const Color& color); ///< tints backgrounds and contents alike
    static void SetBackgroundColor(const Color& color);
    static void SetContentColor(const Color& color);
    static void SetEnabled(bool enabled); ///< disabled controls are drawn faint and get no input
    static void SetChanged(bool changed); ///< controls set it when the user changes their value
    static Ref<GUISkin> skin();
    static void SetSkin(const Ref<GUISkin>& skin); ///< null selects the built-in skin

    // Labels, boxes and buttons. Each shows at most 16382 characters of its text: a long log needs several labels.
    static void Label(const Rect& position, const String& text);
    static void Label(const Rect& position, const Ref<GUIContent>& content, const Ref<GUIStyle>& style);
    static void Box(const Rect& position, const Ref<GUIContent>& content, const Ref<GUIStyle>& style);
    /// True when the pointer is released over the button that it pressed.
    static bool Button(const Rect& position, const String& text);
    static bool Button(const Rect& position, const Ref<GUIContent>& content);
    static bool Button(const Rect& position, const Ref<GUIContent>& content, const Ref<GUIStyle>& style);
    /// True in every Repaint while it is held under the pointer, and once more when it is released there.
    static bool DoRepeatButton(const Rect& position, const Ref<GUIContent>& content, const Ref<GUIStyle>& style,
                               FocusType focus);

    /// Edits the content's text in place, through the on-screen keyboard. A negative maxLength means no limit. A
    /// secureText makes it a password field.
    static void DoTextField(const Rect& position, int32_t id, const Ref<GUIContent>& content, bool multiline,
                            int32_t maxLength, const Ref<GUIStyle>& style, const String& secureText = nullptr,
                            char16_t maskChar = 0);
    static String PasswordFieldGetStrToShow(const String& password, char16_t maskChar);
    /// Closes the keyboard once its text field isn't drawn any more. The engine calls it after each Repaint.
    static void CloseForgottenKeyboard();
    /// Whether a text field has taken typed text since the last call. The engine then repeats the Layout pass.
    static bool TakeTextChange() { return std::exchange(s_HasTextChanged, false); }

    // Sliders and scroll bars return the new value. `size` is the thumb's extent in value units; start may be greater
    // than end.
    static float Slider(const Rect& position, float value, float size, float start, float end,
                        const Ref<GUIStyle>& slider, const Ref<GUIStyle>& thumb, bool horiz, int32_t id);
    static float Scroller(const Rect& position, float value, float size, float leftValue, float rightValue,
                          const Ref<GUIStyle>& slider, const Ref<GUIStyle>& thumb, const Ref<GUIStyle>& leftButton,
                          const Ref<GUIStyle>& rightButton, bool horiz);
    static float HorizontalScrollbar(const Rect& position, float value, float size, float leftValue, float rightValue,
                                     const Ref<GUIStyle>& style);
    static float VerticalScrollbar(const Rect& position, float value, float size, float topValue, float bottomValue,
                                   const Ref<GUIStyle>& style);

    // Containers clip what lies between their two calls, and move its origin.
    static void BeginGroup(const Rect& position, const Ref<GUIContent>& content, const Ref<GUIStyle>& style);
    static void EndGroup();
    /// Shows a part of viewRect, with scroll bars where they are needed. Returns the scroll position to pass next time.
    static Vector2 BeginScrollView(const Rect& position, Vector2 scrollPosition, const Rect& viewRect,
                                   bool alwaysShowHorizontal, bool alwaysShowVertical,
                                   const Ref<GUIStyle>& horizontalScrollbar, const Ref<GUIStyle>& verticalScrollbar,
                                   const Ref<GUIStyle>& background);
    static void EndScrollView(bool handleScrollWheel = true);

    // A window floats above other controls, and closes once OnGUI no longer declares it. Its function runs after OnGUI
    // has returned, when OnGUI's local variables are gone.
    static Rect Window(int32_t id, const Rect& clientRect, const WindowFunction& func, const String& text);
    static Rect Window(int32_t id, const Rect& clientRect, const WindowFunction& func, const Ref<GUIContent>& title,
                       const Ref<GUIStyle>& style);
    /// While a modal window is open, nothing else gets input. There is at most one.
    static Rect ModalWindow(int32_t id, const Rect& clientRect, const WindowFunction& func, const String& text);
    /// Called by the engine for each window.
    static void CallWindowDelegate(const WindowFunction& func, int32_t id, const Ref<GUISkin>& skin, bool forceRect,
                                   float width, float height, const Ref<GUIStyle>& style);

    // While the trough or an arrow is held, it scrolls at once, again after the delay, and from then on at the
    // interval.
    static constexpr double kScrollRepeatDelay = 0.25, kScrollRepeatInterval = 0.03; ///< seconds
    static constexpr float scrollStepSize = 10; ///< value change per step of an arrow
    static inline DateTime nextScrollStepTime;
    /// The side of the thumb on which the trough was pressed: -1 or 1; 0 for none.
    static inline int32_t scrollTroughSide = 0;

private:
    friend class GUIUtility;
    enum ControlHint : int32_t { boxHash = 1001, repeatButtonHash, sliderHash, beginGroupHash, scrollviewHash };
    static constexpr int32_t kNoTextField = -1;

    static void HandleTextFieldEventForTouchscreen(const Rect& position, int32_t id, const Ref<GUIContent>& content,
                                                   bool multiline, int32_t maxLength, const Ref<GUIStyle>& style,
                                                   const String& secureText, char16_t maskChar, TextEditor& editor);
    static bool IsTyping();
    static void OpenKeyboard(int32_t id, TextEditor& editor, const String& text, bool multiline, bool isSecure);
    static bool ScrollerRepeatButton(int32_t scrollerID, const Rect& position, const Ref<GUIStyle>& style);
    static void SkipScrollbarIDs();

    static inline int32_t scrollControlID = 0;         ///< the scroll bar whose arrow is held
    static inline int32_t hotTextField = kNoTextField; ///< the text field that last opened the keyboard
    static inline bool s_IsHotTextFieldDrawn = false;  ///< in this Repaint
    static inline bool s_HasTextChanged = false;       ///< by typing
    static inline Ref<GUISkin> s_Skin;
    static inline List<Ref<ScrollViewState>> s_ScrollViewStates; ///< open scroll views, the innermost last
};

} // namespace UlmarEngine
