#include "Platform/App/Input/TextInput.h"
#include "Platform/App/Machine.h"
#include "Platform/App/MainLoop.h"
#include "Platform/App/Notifications.h"
#include "Platform/App/Window.h"

namespace App {
static TextInput* s_Focused;

TextInput* GetFocusedInput() { return s_Focused; }
bool TextInput::HasFocus() const { return s_Focused == this; }

TextInput::~TextInput() { GiveUpFocus(); }

static void PlaceAccessory(const TextInput& input) {
    if (!input.accessory) return;
    const Rect keyboard = GetKeyboardFrame();
    input.accessory->SetFrame({0, keyboard.y, keyboard.width, input.accessory->GetBounds().height});
}

void MoveKeyboard() {
    if (!s_Focused) return;
    PlaceAccessory(*s_Focused);
    PostNotification(kKeyboardDidChangeFrame);
}

void TextInput::TakeFocus() {
    if (HasFocus()) return;
    if (s_Focused) s_Focused->GiveUpFocus();
    s_Focused = this;
    Machine::Current().ShowKeyboard(this);
    if (Window* window = accessory ? GetWindow() : nullptr) window->AddSubview(*accessory);
    PlaceAccessory(*this);
    RunOnMainThread([] { // a keyboard takes a moment to appear
        if (s_Focused) PostNotification(kKeyboardDidShow);
    });
}

void TextInput::GiveUpFocus() {
    if (!HasFocus()) return;
    composedText.clear();
    s_Focused = nullptr;
    if (accessory) accessory->RemoveFromParent();
    Machine::Current().ShowKeyboard(nullptr);
    PostNotification(kKeyboardWillHide);
}

/// A cross at the end of a line that is being typed; else an empty rectangle.
Rect TextInput::GetClearButton() const {
    constexpr double kWidth = 24;
    if (!HasFocus() || multiline || (text.empty() && composedText.empty())) return {};
    return {GetBounds().width - kWidth, 0, kWidth, GetBounds().height};
}

void TextInput::TouchesChanged(TouchPhase phase, const TouchEvent& event) {
    const bool isOnButton = GetClearButton().Contains(event.touches.front()->GetLocation(*this));
    if (phase == TouchPhase::Began) m_PressesClearButton = isOnButton;
    if (phase != TouchPhase::Ended) return;
    if (m_PressesClearButton && isOnButton) text.clear();
    TakeFocus();
}

static bool IsContinuationByte(char utf8) { return (utf8 & 0xC0) == 0x80; }

void TextInput::Draw(Canvas& canvas) {
    constexpr double kMargin = 6;
    Rect bounds = GetBounds();
    canvas.Fill(bounds, kWhite);
    const double top = multiline ? kMargin : 0;
    Rect inside = {kMargin, top, bounds.width - 2 * kMargin, bounds.height - top};
    const std::string typed = text + composedText;
    if (typed.empty()) return canvas.DrawText(placeholder, inside, fontSize, kGray, Canvas::Align::LineStart);
    std::string shown = typed;
    if (secure) {
        shown.clear();
        for (char c : typed)
            if (!IsContinuationByte(c)) shown += "\u2022";
    }
    const Rect button = GetClearButton();
    inside.width -= button.width;
    canvas.DrawText("\u00D7", button, fontSize, kGray, Canvas::Align::Center);
    canvas.DrawText(HasFocus() ? shown + '|' : shown, inside, fontSize, kBlack,
                    multiline ? Canvas::Align::PageEnd : Canvas::Align::LineEnd);
}

void TypeText(std::string_view text) {
    if (s_Focused) s_Focused->text += text;
}

void ComposeText(std::string_view text) {
    if (s_Focused) s_Focused->composedText = text;
}

void TypeReturn() {
    if (!s_Focused) return;
    if (s_Focused->multiline)
        s_Focused->text += '\n';
    else if (s_Focused->onReturn)
        s_Focused->onReturn();
}

void TypeBackspace() {
    if (!s_Focused) return;
    std::string& text = s_Focused->text;
    while (!text.empty() && IsContinuationByte(text.back())) text.pop_back();
    if (!text.empty()) text.pop_back();
}

Rect GetKeyboardFrame() {
    if (!s_Focused) return {};
    Rect frame = Machine::Current().GetKeyboardFrame();
    if (const View* accessory = s_Focused->accessory) {
        frame.y -= accessory->GetBounds().height;
        frame.height += accessory->GetBounds().height;
    }
    return frame;
}
} // namespace App
