#pragma once
#include "ScriptApi/Input/KeyCode.h"
#include "ScriptApi/Input/TouchScreenKeyboard.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Text/BrixText.h"

namespace UlmarEngine {
class Texture2D;
}

namespace UlmarEngine::Brix {

class UICamera;
class UILabel;
class UITexture;

/// Makes a label an editable field. While it is the selected object it takes text from the on-screen keyboard, or from
/// the keys where none opens, filters each character, and draws caret and selection over the label. While its value is
/// empty and it is not selected, it shows the label's first text. One field is edited at a time.
class UIInput : public ScriptBehaviour {
public:
    enum class InputType { Standard, AutoCorrect, Password };
    enum class Validation { None, Integer, Float, Alphanumeric, Username, Name, Filename };
    using KeyboardType = TouchScreenKeyboardType;
    /// What the Return key does in a field with several lines. With Ctrl held it does the opposite.
    enum class OnReturnKey { Default, Submit, NewLine };
    /// Returns the character to add to the text, or 0 for none.
    using OnValidate = Delegate<char16_t(const String& text, int charIndex, char16_t addedChar)>;

    static void Describe(Description<UIInput>& type);

    static inline Ref<UIInput> current;   ///< the field whose onSubmit or onChange is running
    static inline Ref<UIInput> selection; ///< the field that is being edited

    Ref<UILabel> label;
    InputType inputType = InputType::Standard;
    OnReturnKey onReturnKey = OnReturnKey::Default;
    KeyboardType keyboardType = KeyboardType::Default;
    bool hideInput = false; ///< the keyboard shows no text box of its own: for one line, and no password
    bool selectAllTextOnFocus = true;
    Validation validation = Validation::None;
    int characterLimit = 0; ///< in UTF-16 units; 0 means unlimited
    /// The key of the value in the preferences. What the user types is saved when it is submitted, not when another
    /// object is tapped. Passwords are not saved.
    String savedAs;
    Ref<GameObject> selectOnTab; ///< stored by older scenes; Start makes it a UIKeyNavigation
    Color activeTextColor = Color::white();
    Color caretColor{1, 1, 1, 0.8f};
    Color selectionColor{1, 223 / 255.0f, 141 / 255.0f, 0.5f};
    EventDelegateList onSubmit, onChange;
    OnValidate onValidate; ///< replaces `validation` if set

    // --- The value
    String value();
    void SetValue(const String& value);
    String text() { return value(); }
    void SetText(const String& text) { SetValue(text); }
    String defaultText();
    void SetDefaultText(const String& text);
    Color defaultColor();
    void SetDefaultColor(const Color& color);
    String Validate(const String& val);
    char16_t Validate(const String& text, int pos, char16_t ch) const;
    void Submit();
    void ExecuteOnChange();
    void SaveToPlayerPrefs(const String& val);
    void SaveValue() { SaveToPlayerPrefs(mValue); }
    void LoadValue();

    // --- Editing. Positions are indices into the value, and are kept within it and between characters.
    bool isSelected() const { return selection == Ref<UIInput>(const_cast<UIInput*>(this)); }
    void SetIsSelected(bool select);
    bool selected() const { return isSelected(); }
    void SetSelected(bool select) { SetIsSelected(select); }
    void RemoveFocus() { SetIsSelected(false); }
    bool inputShouldBeHidden() const;
    int cursorPosition();
    void SetCursorPosition(int position);
    int selectionStart();
    void SetSelectionStart(int position);
    int selectionEnd() { return cursorPosition(); }
    void SetSelectionEnd(int position) { SetCursorPosition(position); }
    String GetLeftText() const;
    String GetSelection() const;
    String GetRightText() const;
    virtual void Insert(const String& text); ///< replaces the selection
    void DoBackspace();
    int GetCharUnderMouse();

    // --- What is shown
    void Init();
    void UpdateLabel();
    const Ref<UITexture>& caret() const { return mCaret; }
    virtual void Cleanup(); ///< hides caret and highlight

    void OnKey(KeyCode key);

protected:
    void Start();
    void OnDisable(); ///< ends the editing
    virtual void Update();
    virtual void OnSelect(bool isSelected);
    virtual void OnPress(bool isPressed);
    virtual void OnDrag(Vector2 delta);
    /// May return null: then the field reads the keys itself.
    virtual Ref<TouchScreenKeyboard> OpenKeyboard(const String& text);
    void OnSelectEvent();
    void OnDeselectEvent();

    String mValue = "";
    int mSelectionStart = 0, mSelectionEnd = 0; ///< the anchor and the caret

private:
    static void ResetStatics();
    bool IsSaved();
    void AppendIfValid(std::u16string& text, char16_t ch) const;
    bool KeyboardShowsText() const { return mKeyboard && !inputShouldBeHidden(); }
    int ClampToValue(int position) const;
    void BeginEditing();
    void SelectText();
    static void CloseKeyboard();
    bool ReadKeyboard();
    void TakeKeyboardText(const String& text);
    void Blink();
    void MoveCaretToPointer(bool startsSelection);
    void ReadTypedText();
    void ShowComposition();
    void ReadSubmitKeys();
    String Mask(const String& text) const;
    void ResetScrolling() const;
    String ScrollToCaret(const String& shown, int caret);
    void UpdateOverlays();
    void PlaceComposition();
    void RefreshOverlay(Ref<UITexture>& overlay, const char* name);

    String mDefaultText = "";
    Color mDefaultColor = Color::white();
    BrixText::Alignment mAlignment = BrixText::Alignment::Left; ///< the label's setting when it isn't edited
    bool mEllipsis = false;
    bool mDoInit = true, mLoadSavedValue = true, mWarnedOfPassword = false;
    Ref<UITexture> mHighlight, mCaret;
    Ref<Texture2D> mBlankTex;
    float mNextBlink = 0;
    float mLastAlpha = 0; ///< the label's when it was updated last
    int mLastWidth = 0;
    String mCached = "";    ///< the keyboard's text in the last update
    bool mSelectMe = false; ///< from the selection until the next frame selects the text
    int mSelectTime = 0;    ///< the frame of the selection
    Ref<UICamera> mCam;

    static inline int mDrawStart; ///< the first visible character of a line that scrolls
    static inline String mLastIME;
    static inline Ref<TouchScreenKeyboard> mKeyboard;
    static inline bool mWaitForKeyboard;
    static inline int mIgnoreKey; ///< the frame in which a key has moved the selection already
};

} // namespace UlmarEngine::Brix
