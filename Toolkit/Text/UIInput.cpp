// An input field's value: validation, editing and saving.
#include "Toolkit/Text/UIInput.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "ScriptCore/Unicode.h"
#include "Toolkit/Buttons/UIKeyNavigation.h"
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Text/UILabel.h"

namespace UlmarEngine::Brix {

using Text = std::u16string_view;

void UIInput::Describe(Description<UIInput>& type) {
    type.Class<ScriptBehaviour>("UIInput", AddComponentMenu{"Brix/UI/Input Field"});
    type.Field("label", &UIInput::label);
    type.Field("inputType", &UIInput::inputType);
    type.Field("onReturnKey", &UIInput::onReturnKey);
    type.Field("keyboardType", &UIInput::keyboardType);
    type.Field("hideInput", &UIInput::hideInput);
    type.Field("selectAllTextOnFocus", &UIInput::selectAllTextOnFocus, NonSerialized());
    type.Field("validation", &UIInput::validation);
    type.Field("characterLimit", &UIInput::characterLimit);
    type.Field("savedAs", &UIInput::savedAs);
    type.Field("selectOnTab", &UIInput::selectOnTab);
    type.Field("activeTextColor", &UIInput::activeTextColor);
    type.Field("caretColor", &UIInput::caretColor);
    type.Field("selectionColor", &UIInput::selectionColor);
    type.Field("onSubmit", &UIInput::onSubmit);
    type.Field("onChange", &UIInput::onChange);
    type.Field("mValue", &UIInput::mValue, SerializeField());

    type.Property("value", &UIInput::value, &UIInput::SetValue);
    type.Property("text", &UIInput::text, &UIInput::SetText);
    type.Property("defaultText", &UIInput::defaultText, &UIInput::SetDefaultText);
    type.Property("defaultColor", &UIInput::defaultColor, &UIInput::SetDefaultColor);
    type.Property("cursorPosition", &UIInput::cursorPosition, &UIInput::SetCursorPosition);
    type.Property("isSelected", &UIInput::isSelected, &UIInput::SetIsSelected);
    type.Method("Submit", &UIInput::Submit);
    type.Method("RemoveFocus", &UIInput::RemoveFocus);
    type.Method("SaveValue", &UIInput::SaveValue);
    type.Method("LoadValue", &UIInput::LoadValue);
    type.Method("UpdateLabel", &UIInput::UpdateLabel);

    type.Method("Start", &UIInput::Start);
    type.Method("Update", &UIInput::Update);
    type.Method("OnDisable", &UIInput::OnDisable);
    type.Method("OnSelect", &UIInput::OnSelect);
    type.Method("OnPress", &UIInput::OnPress);
    type.Method("OnDrag", &UIInput::OnDrag);
    type.Method("OnKey", &UIInput::OnKey);
    type.ResetStatics(ResetStatics);
}

void UIInput::ResetStatics() {
    current = selection = nullptr;
    mDrawStart = mIgnoreKey = 0;
    mLastIME = nullptr;
    mKeyboard = nullptr;
    mWaitForKeyboard = false;
}

void UIInput::Init() {
    if (!mDoInit || !label) return;
    mDoInit = false;
    mDefaultText = label->text();
    mDefaultColor = label->color();
    mEllipsis = label->overflowEllipsis();
    label->SetSupportEncoding(false);
    if (label->alignment() == BrixText::Alignment::Justified) {
        label->SetAlignment(BrixText::Alignment::Left);
        Debug::LogWarning("The label of the input field '" + name() + "' can't be justified: it is aligned left.",
                          this);
    }
    mAlignment = label->alignment();
    UpdateLabel();
}

static String Unescape(const String& text) {
    return text == nullptr ? "" : text.Replace(FixedTexts::kEscapedLineBreak, FixedTexts::kLineBreak);
}

void UIInput::Start() {
    if (const Ref<GameObject> next = std::exchange(selectOnTab, nullptr); next && !GetComponent<UIKeyNavigation>())
        gameObject()->AddComponent<UIKeyNavigation>()->onDown = next;
    if (mLoadSavedValue && IsSaved())
        LoadValue();
    else
        SetValue(Unescape(mValue));
}

// ---- Validation

static bool IsDigit(char16_t ch) { return ch >= '0' && ch <= '9'; }
static bool IsLower(char16_t ch) { return ch >= 'a' && ch <= 'z'; }
static bool IsUpper(char16_t ch) { return ch >= 'A' && ch <= 'Z'; }
static char16_t ToLower(char16_t ch) { return IsUpper(ch) ? char16_t(ch - 'A' + 'a') : ch; }
static char16_t ToUpper(char16_t ch) { return IsLower(ch) ? char16_t(ch - 'a' + 'A') : ch; }
static bool Has(Text text, char16_t ch) { return text.find(ch) != Text::npos; }

/// Allows words that begin with a capital, single spaces between them, and one apostrophe.
static char16_t FilterName(Text text, int pos, char16_t ch) {
    const auto at = [&](int64_t index) { return text[size_t(std::clamp<int64_t>(index, 0, std::ssize(text) - 1))]; };
    const char16_t last = text.empty() ? u' ' : at(pos), next = text.empty() ? u'\n' : at(int64_t(pos) + 1);
    const bool beginsWord = last == ' ' || last == '\'';
    if (IsLower(ch)) return last == ' ' ? ToUpper(ch) : ch;
    if (IsUpper(ch)) return beginsWord ? ch : ToLower(ch);
    if (ch == ' ') return beginsWord || next == ' ' || next == '\'' ? 0 : ch;
    return ch == '\'' && !beginsWord && !Has(text, '\'') ? ch : 0;
}

static char16_t FilterByRule(UIInput::Validation rule, Text text, int pos, char16_t ch) {
    using Validation = UIInput::Validation;
    const bool isInteger = IsDigit(ch) || (ch == '-' && pos == 0 && !Has(text, '-'));
    const bool isAlphanumeric = IsDigit(ch) || IsLower(ch) || IsUpper(ch);
    switch (rule) {
    case Validation::None: return ch;
    case Validation::Integer: return isInteger ? ch : 0;
    case Validation::Float: return isInteger || (ch == '.' && !Has(text, '.')) ? ch : 0;
    case Validation::Alphanumeric: return isAlphanumeric ? ch : 0;
    case Validation::Username: return isAlphanumeric ? ToLower(ch) : 0;
    case Validation::Name: return FilterName(text, pos, ch);
    case Validation::Filename: return Has(u"\t\n\"*/:;<>\\^`|", ch) ? 0 : ch;
    }
    return 0;
}

char16_t UIInput::Validate(const String& text, int pos, char16_t ch) const {
    return enabled() ? FilterByRule(validation, text.View(), pos, ch) : ch;
}

void UIInput::AppendIfValid(std::u16string& text, char16_t ch) const {
    const int end = int(text.size());
    if (onValidate != nullptr)
        ch = onValidate(String(text), end, ch);
    else if (validation != Validation::None && enabled())
        ch = FilterByRule(validation, text, end, ch);
    if (ch != 0) text += ch;
}

String UIInput::Validate(const String& val) {
    std::u16string valid;
    for (char16_t ch : val.View()) AppendIfValid(valid, ch);
    return String(characterLimit > 0 ? Truncate(valid, size_t(characterLimit)) : valid);
}

// ---- The value

String UIInput::value() {
    Init();
    return mValue;
}

void UIInput::SetValue(const String& value) {
    Init();
    ResetScrolling();
    const String valid = Validate(value);
    if (isSelected() && KeyboardShowsText() && mCached != valid) {
        mKeyboard->SetText(valid);
        mCached = valid;
    }
    if (mValue == valid) return;

    mValue = valid;
    mLoadSavedValue = false;
    if (isSelected())
        mSelectionStart = mSelectionEnd = valid.Length();
    else
        SaveToPlayerPrefs(valid);
    UpdateLabel();
    ExecuteOnChange();
}

String UIInput::defaultText() {
    Init();
    return mDefaultText;
}

void UIInput::SetDefaultText(const String& text) {
    Init();
    mDefaultText = text;
    UpdateLabel();
}

Color UIInput::defaultColor() {
    Init();
    return mDefaultColor;
}

void UIInput::SetDefaultColor(const Color& color) {
    Init();
    mDefaultColor = color;
    if (label && !isSelected()) label->SetColor(color);
}

void UIInput::Submit() {
    if (!isActiveAndEnabled()) return;
    Init();
    if (!current) {
        const CurrentScope scope(current, this);
        EventDelegate::Execute(onSubmit);
    }
    SaveValue();
}

void UIInput::ExecuteOnChange() {
    if (current || !EventDelegate::IsValid(onChange)) return;
    const CurrentScope scope(current, this);
    EventDelegate::Execute(onChange);
}

// ---- The preferences

/// The preferences are a plain file, so passwords are never saved.
bool UIInput::IsSaved() {
    if (String::IsNullOrEmpty(savedAs)) return false;
    if (inputType != InputType::Password) return true;
    if (!std::exchange(mWarnedOfPassword, true))
        Debug::LogWarning("A password is never saved: 'savedAs' of the input field '" + name() + "' is ignored.", this);
    return false;
}

void UIInput::SaveToPlayerPrefs(const String& val) {
    if (!IsSaved()) return;
    if (String::IsNullOrEmpty(val))
        PlayerPrefs::DeleteKey(savedAs);
    else
        PlayerPrefs::SetString(savedAs, val);
}

void UIInput::LoadValue() {
    if (!IsSaved()) return;
    const String stored = Unescape(std::exchange(mValue, ""));
    SetValue(PlayerPrefs::HasKey(savedAs) ? PlayerPrefs::GetString(savedAs) : stored);
}

// ---- Editing

int UIInput::ClampToValue(int position) const {
    position = std::clamp(position, 0, mValue.Length());
    return Char::IsWithinPair(mValue.View(), position) ? position - 1 : position;
}

int UIInput::cursorPosition() {
    Init();
    return isSelected() && !KeyboardShowsText() ? mSelectionEnd : mValue.Length();
}

void UIInput::SetCursorPosition(int position) {
    if (!isSelected() || KeyboardShowsText()) return;
    mSelectionEnd = ClampToValue(position);
    UpdateLabel();
}

int UIInput::selectionStart() {
    Init();
    if (KeyboardShowsText()) return 0;
    return isSelected() ? mSelectionStart : mValue.Length();
}

void UIInput::SetSelectionStart(int position) {
    if (!isSelected() || KeyboardShowsText()) return;
    mSelectionStart = ClampToValue(position);
    UpdateLabel();
}

String UIInput::GetLeftText() const {
    return mValue.Substring(0, ClampToValue(std::min(mSelectionStart, mSelectionEnd)));
}

String UIInput::GetRightText() const {
    return mValue.Substring(ClampToValue(std::max(mSelectionStart, mSelectionEnd)));
}

String UIInput::GetSelection() const {
    const int start = ClampToValue(mSelectionStart), end = ClampToValue(mSelectionEnd);
    return mValue.Substring(std::min(start, end), std::abs(end - start));
}

static void RemoveLastCharacter(std::u16string& text) {
    if (text.empty()) return;
    const bool isPair = text.size() > 1 && Char::IsLowSurrogate(text.back());
    text.resize(text.size() - (isPair ? 2 : 1));
}

void UIInput::Insert(const String& text) {
    std::u16string built(GetLeftText().View());
    const String right = GetRightText();
    for (char16_t ch : text.View()) {
        if (ch == '\b') {
            RemoveLastCharacter(built);
            continue;
        }
        if (characterLimit > 0 && std::ssize(built) + right.Length() >= characterLimit) {
            built = Truncate(built + ch, built.size());
            break;
        }
        AppendIfValid(built, ch);
    }
    mSelectionStart = mSelectionEnd = int(built.size());
    for (char16_t ch : right.View()) AppendIfValid(built, ch);
    mValue = String(built);
    UpdateLabel();
    ExecuteOnChange();
}

void UIInput::DoBackspace() {
    if (String::IsNullOrEmpty(mValue)) return;
    if (mSelectionStart == mSelectionEnd) {
        mSelectionEnd = ClampToValue(mSelectionEnd);
        if (mSelectionEnd == 0) return;
        --mSelectionEnd;
        if (mSelectionEnd > 0 && Char::IsLowSurrogate(mValue[mSelectionEnd])) --mSelectionEnd;
    }
    Insert("");
}

} // namespace UlmarEngine::Brix
