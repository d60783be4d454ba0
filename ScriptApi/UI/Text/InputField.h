#pragma once
#include "ScriptApi/Events/UlmarEvent.h"
#include "ScriptApi/IMGUI/Event.h"
#include "ScriptApi/Input/TouchScreenKeyboard.h"
#include "ScriptApi/UI/Controls/Selectable.h"
#include "ScriptApi/UI/Text/Text.h"

namespace UlmarEngine::UI {

/// Lets the user edit a string, which a Text, the label, shows. With an on-screen keyboard, the field mirrors that
/// one's text. Otherwise it is edited in place, by key events that the immediate-mode GUI didn't use. The label shows
/// as much of the text around the caret as fits. Positions count UTF-16 code units.
class InputField : public Selectable,
                   public EventSystems::IUpdateSelectedHandler,
                   public EventSystems::IBeginDragHandler,
                   public EventSystems::IDragHandler,
                   public EventSystems::IEndDragHandler,
                   public EventSystems::IPointerClickHandler,
                   public EventSystems::ISubmitHandler,
                   public ICanvasElement {
public:
    static void Describe(Description<InputField>& type);

    enum class ContentType {
        Standard,
        Autocorrected,
        IntegerNumber,
        DecimalNumber,
        Alphanumeric,
        Name,
        EmailAddress,
        Password,
        Pin,
        Custom
    };
    enum class InputType { Standard, AutoCorrect, Password };
    enum class CharacterValidation { None, Integer, Decimal, Alphanumeric, Name, EmailAddress };
    enum class LineType { SingleLine, MultiLineSubmit, MultiLineNewline }; ///< with the first two, Return ends editing
    class SubmitEvent : public Events::UlmarEvent<String> {
    public:
        static void Describe(Description<SubmitEvent>& type);
    };
    class OnChangeEvent : public Events::UlmarEvent<String> {
    public:
        static void Describe(Description<OnChangeEvent>& type);
    };
    /// Returns the character to insert, or 0 to reject it.
    using OnValidateInput = Delegate<char16_t(const String& text, int32_t charIndex, char16_t addedChar)>;

    // The text. SetText neither validates nor applies the character limit.
    String text() const;
    void SetText(const String& text);
    Ref<OnChangeEvent> onValueChange() const { return m_OnValueChange; }
    void SetOnValueChange(const Ref<OnChangeEvent>& event) { m_OnValueChange = event; }
    Ref<SubmitEvent> onEndEdit() const { return m_EndEdit; }
    void SetOnEndEdit(const Ref<SubmitEvent>& event) { m_EndEdit = event; }

    // Rules for typing. The content type sets line type, input type, keyboard and validation; changing one of them
    // makes the content type Custom.
    ContentType contentType() const { return m_ContentType; }
    void SetContentType(ContentType type);
    LineType lineType() const { return m_LineType; }
    void SetLineType(LineType type);
    InputType inputType() const { return m_InputType; }
    void SetInputType(InputType type);
    TouchScreenKeyboardType keyboardType() const { return m_KeyboardType; }
    void SetKeyboardType(TouchScreenKeyboardType type);
    CharacterValidation characterValidation() const { return m_CharacterValidation; }
    void SetCharacterValidation(CharacterValidation validation);
    OnValidateInput onValidateInput() const { return m_OnValidateInput; } ///< replaces characterValidation
    void SetOnValidateInput(const OnValidateInput& validate) { m_OnValidateInput = validate; }
    int32_t characterLimit() const { return m_CharacterLimit; } ///< 0 for no limit
    void SetCharacterLimit(int32_t limit) { m_CharacterLimit = limit; }
    bool multiLine() const {
        return m_LineType == LineType::MultiLineSubmit || m_LineType == LineType::MultiLineNewline;
    }

    // Appearance
    Ref<Text> textComponent() const { return m_TextComponent; }
    void SetTextComponent(const Ref<Text>& label);
    Ref<Graphic> placeholder() const { return m_Placeholder; } ///< enabled while the text is empty
    void SetPlaceholder(const Ref<Graphic>& placeholder);
    char16_t asteriskChar() const { return m_AsteriskChar; }
    void SetAsteriskChar(char16_t character) { m_AsteriskChar = character; }
    Color selectionColor() const { return m_SelectionColor; }
    void SetSelectionColor(const Color& color) { m_SelectionColor = color; }
    float caretBlinkRate() const { return m_CaretBlinkRate; } ///< blinks per second; 0 for a steady caret
    void SetCaretBlinkRate(float rate);
    bool shouldHideMobileInput() const; ///< whether the on-screen keyboard shows no text line
    void SetShouldHideMobileInput(bool hide) { m_HideMobileInput = hide; }

    // Focus
    bool isFocused() const { return m_AllowInput; }
    bool wasCanceled() const { return m_WasCanceled; } ///< if true, editing was cancelled and the old text restored
    void ActivateInputField();                         ///< takes effect in the next LateUpdate
    void DeactivateInputField();

    // The selection runs from its anchor to the caret. Setters do nothing while an input method is composing text.
    int32_t caretPosition() const { return caretSelectPositionInternal(); }
    void SetCaretPosition(int32_t position);
    int32_t selectionAnchorPosition() const { return caretPositionInternal(); }
    void SetSelectionAnchorPosition(int32_t position);
    int32_t selectionFocusPosition() const { return caretSelectPositionInternal(); }
    void SetSelectionFocusPosition(int32_t position);
    void SelectAll();
    void MoveTextStart(bool shift); ///< `shift` keeps the anchor, and so extends the selection
    void MoveTextEnd(bool shift);
    void ProcessEvent(const Ref<Event>& keyEvent) { KeyPressed(*keyEvent); }
    Vector2 ScreenToLocal(const Vector2& screen) const; ///< to the label's local space

    void OnPointerDown(const Ref<PointerEventData>& eventData) override;
    void OnPointerClick(const Ref<PointerEventData>& eventData) override;
    void OnBeginDrag(const Ref<PointerEventData>& eventData) override;
    void OnDrag(const Ref<PointerEventData>& eventData) override;
    void OnEndDrag(const Ref<PointerEventData>& eventData) override;
    void OnSelect(const Ref<BaseEventData>& eventData) override;
    void OnDeselect(const Ref<BaseEventData>& eventData) override;
    void OnSubmit(const Ref<BaseEventData>& eventData) override;
    void OnUpdateSelected(const Ref<BaseEventData>& eventData) override;

    void Rebuild(CanvasUpdate update) override;
    Ref<Transform> transform() const override { return Selectable::transform(); }
    bool IsDestroyed() const override { return Selectable::IsDestroyed(); }

protected:
    void OnEnable() override;
    void OnDisable() override;
    virtual void LateUpdate();
    void DoStateTransition(SelectionState state, bool instant) override;
    virtual void Append(const String& input); ///< leaves control characters out
    virtual void Append(char16_t input);
    char16_t Validate(const String& text, int32_t pos, char16_t character) const;

private:
    enum class EditState { Continue, Finish };

    // InputField.cpp
    static bool InPlaceEditing() { return !TouchScreenKeyboard::isSupported(); }
    bool OwnsKeyboard() const;
    void EnforceContentType();
    void ActivateInputFieldInternal();
    void MirrorKeyboard();
    bool TakeKeyboardText(const String& typed);
    void ListenToLabel(bool listen);
    void SendOnValueChanged();
    void SendOnValueChangedAndUpdateLabel();

    // InputFieldEditing.cpp. The internal positions lie after the text that an input method is composing.
    int32_t caretPositionInternal() const;
    int32_t caretSelectPositionInternal() const;
    int32_t ClampPos(int32_t position) const;
    int32_t GetSelectionStart() const;
    int32_t GetSelectionEnd() const;
    bool HasTextSelection() const { return m_CaretPosition != m_CaretSelectPosition; }
    void MoveCaret(int32_t position, bool keepAnchor);
    void MoveLeft(bool shift, bool ctrl);
    void MoveRight(bool shift, bool ctrl);
    void MoveUp(bool shift);
    void MoveDown(bool shift);
    int32_t FindtPrevWordBegin() const;
    int32_t FindtNextWordBegin() const;
    int32_t FindPositionInNeighbourLine(int32_t position, int32_t lineStep) const;
    EditState KeyPressed(const Event& event);
    bool HandleShortcut(KeyCode key);
    void TypeCharacter(char16_t character);
    bool IsValidChar(char16_t character) const;
    char16_t Filter(const String& text, int32_t pos, char16_t character) const;
    void Insert(char16_t character);
    void Delete();
    void Backspace();
    void ForwardSpace();
    void CopySelection() const;

    // InputFieldLabel.cpp
    const Ref<TextGenerator>& cachedInputTextGenerator() const;
    static int32_t GetLineStartPosition(TextGenerator& generator, int32_t line);
    static int32_t GetLineEndPosition(TextGenerator& generator, int32_t line);
    static int32_t GetLastPositionInLine(TextGenerator& generator, int32_t line);
    int32_t DetermineCharacterLine(int32_t position, TextGenerator& generator) const;
    void UpdateLabel();
    void SetDrawRangeToContainCaretPosition(TextGenerator& generator, int32_t caret);
    void FitCharactersAround(TextGenerator& generator, int32_t caret);
    void FitLinesAround(TextGenerator& generator, int32_t caret);
    int32_t GetUnclampedCharacterLineFromPosition(const Vector2& position, TextGenerator& generator) const;
    int32_t GetCharacterIndexFromPosition(const Vector2& position) const;
    bool MayDrag(const PointerEventData& eventData) const;
    Vector2 GetLocalPointer(const PointerEventData& eventData) const;
    Coroutine MouseDragOutsideRect(Ref<PointerEventData> eventData);

    // InputFieldCaret.cpp
    void MarkGeometryAsDirty();
    void UpdateGeometry();
    void CreateCaretObject();
    void AssignPositioningIfNeeded();
    void OnFillVBO(List<UIVertex>& vbo);
    Vector2 GetCaretTop() const;
    void PlaceComposition() const;
    void GenerateCursor(List<UIVertex>& vbo, const Vector2& roundingOffset);
    void GenerateHightlight(List<UIVertex>& vbo, const Vector2& roundingOffset);
    void SetCaretVisible();
    void SetCaretActive();
    Coroutine CaretBlink();

    // Stored
    Ref<Text> m_TextComponent;
    Ref<Graphic> m_Placeholder;
    ContentType m_ContentType = ContentType::Standard;
    InputType m_InputType = InputType::Standard;
    char16_t m_AsteriskChar = '*';
    TouchScreenKeyboardType m_KeyboardType = TouchScreenKeyboardType::Default;
    LineType m_LineType = LineType::SingleLine;
    bool m_HideMobileInput = false;
    CharacterValidation m_CharacterValidation = CharacterValidation::None;
    int32_t m_CharacterLimit = 0;
    Ref<SubmitEvent> m_EndEdit = New<SubmitEvent>();
    Ref<OnChangeEvent> m_OnValueChange = New<OnChangeEvent>();
    Color m_SelectionColor{168 / 255.f, 206 / 255.f, 1, 192 / 255.f};
    String m_Text = "";
    float m_CaretBlinkRate = 1.7f;

    // Editing
    OnValidateInput m_OnValidateInput;
    int32_t m_CaretPosition = 0;       ///< anchor of the selection
    int32_t m_CaretSelectPosition = 0; ///< moving end of the selection
    bool m_AllowInput = false, m_ShouldActivateNextUpdate = false, m_WasCanceled = false;
    bool m_HasDoneFocusTransition = false; ///< set once shown as pressed; from then on shown as highlighted
    String m_OriginalText = "";
    Ref<Event> m_ProcessingEvent;
    static inline Ref<TouchScreenKeyboard> m_Keyboard; ///< shared by all fields
    static inline Ref<InputField> s_KeyboardOwner;

    // The label, and dragging over it
    int32_t m_DrawStart = 0, m_DrawEnd = 0;      ///< range of the text that the label shows
    mutable Ref<TextGenerator> m_InputTextCache; ///< layout of the whole text
    bool m_PreventFontCallback = false;
    bool m_UpdateDrag = false, m_DragPositionOutOfBounds = false;
    Coroutine m_DragCoroutine;

    // The caret and the highlight, on a game object behind the label
    Ref<RectTransform> caretRectTrans;
    Ref<CanvasRenderer> m_CachedInputRenderer;
    List<UIVertex> m_Vbo;
    bool m_CaretVisible = false;
    float m_BlinkStartTime = 0;
    Coroutine m_BlinkCoroutine;
};

} // namespace UlmarEngine::UI
