/*
 * Runs one text input at a time, through the system's keyboard and a field that sits on top of it.
 * Show picks the field and ShowUI gives it the focus; the keyboard's notifications then lead to
 * PositionInput, which places the field and makes it visible. m_InputView and m_EditView change
 * together and must belong to the same kind of input. m_Active tells whether input is going on,
 * and m_Rotating keeps it alive while a rotation takes the keyboard away.
 */
#include "Classes/UI/Keyboard.h"
#include "Platform/App/Application.h"
#include "Platform/App/Machine.h"
#include "Platform/App/MainLoop.h"
#include "Platform/App/Notifications.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Screen/Shell.h"
#include "Runtime/System/DeviceModel.h"
#include <utility>

// The two buttons take 130 of the 154, which leaves 24 for the gaps.
static constexpr double kToolbarHeight = 48, kButtonWidth = 65, kWidthBesideField = 154; // both buttons, with gaps

KeyboardDelegate::KeyboardDelegate() : m_ViewToolbar({0, 0, 0, kToolbarHeight}), m_TextField({0, 0, 0, 30}) {
    installed = this;
    for (Buttons* buttons : {&m_ViewButtons, &m_FieldButtons}) {
        buttons->done.title = "Done";
        buttons->done.onTap = [this] { Hide(); };
        buttons->cancel.title = "Cancel";
        buttons->cancel.onTap = [this] { TextInputCancel(); };
        for (App::Button* button : {&buttons->done, &buttons->cancel})
            button->SetFrame({0, 0, kButtonWidth, kToolbarHeight});
    }
    m_ViewToolbar.SetItems({&m_ViewButtons.done, &m_ViewButtons.cancel});
    m_FieldToolbar.SetItems({&m_TextField, &m_FieldButtons.done, &m_FieldButtons.cancel});

    m_TextView.multiline = true;
    m_TextView.fontSize = 18;
    m_TextView.accessory = &m_ViewToolbar;
    m_TextField.fontSize = 20;
    m_TextField.onReturn = [this] { Hide(); };
    m_TextView.hidden = m_FieldToolbar.hidden = true;
    EngineRegisterTouchView(m_FieldToolbar, 0); // the game gets no touches on it

    App::Observe(App::kKeyboardDidShow, this, [this](const App::Notification&) { KeyboardDidShow(); });
    App::Observe(App::kKeyboardWillHide, this, [this](const App::Notification&) { SystemHideKeyboard(); });
    App::Observe(App::kKeyboardDidChangeFrame, this, [this](const App::Notification&) { KeyboardDidChangeFrame(); });
}

KeyboardDelegate::~KeyboardDelegate() {
    // The observers hold this object's address, so they must go before it does.
    App::StopObserving(this);
    EngineUnregisterTouchView(m_FieldToolbar);
}

void KeyboardDelegate::Show(const KeyboardOptions& options, const std::string& text) {
    // Ends the previous input while m_InputView and m_EditView still point to its views; after the
    // switch below, the wrong ones would be removed.
    if (m_Active) Hide();
    m_InitialText = text;
    m_KeyboardType = options.type;
    m_InputView = options.multiline ? &m_TextView : &m_TextField;
    m_EditView = options.multiline ? static_cast<App::View*>(&m_TextView) : &m_FieldToolbar;
    m_TextField.placeholder = options.placeholder;
    m_InputView->text = text;
    m_InputView->keyboardType = options.type;
    m_InputView->autocorrection =
        options.autocorrection ? App::TextInput::Autocorrection::Default : App::TextInput::Autocorrection::Off;
    m_InputView->secure = options.secure;
    m_InputView->appearance = options.alert ? App::TextInput::Appearance::Alert : App::TextInput::Appearance::Default;
    // Reset only here, because the Hide above sets m_Done.
    m_Done = m_Canceled = false;
    m_Active = true;
    if (!App::Machine::Current().inputDevices.screenKeyboard) return ShowUI(); // the next key may be on its way
    App::RunOnMainThread([this] {                                              // shown after the current frame
        if (m_Active) ShowUI();
    });
}

// Also ends an input during a rotation: FinishReorientation then finds m_Active false and doesn't
// bring the keyboard back.
void KeyboardDelegate::Hide() {
    HideUI();
    m_Active = false; // also cancels a keyboard that hasn't come up yet
    m_Done = true;
}

// Leaves the input both done and canceled, and GetText goes back to the initial text: after "Ann"
// was changed to "Anna", it returns "Ann".
void KeyboardDelegate::TextInputCancel() {
    m_Canceled = true;
    Hide();
}

void KeyboardDelegate::ShowUI() {
    App::View* view = GetAppUlmarView();
    if (!view) return;
    m_EditView->hidden = true; // hidden until the keyboard's position is known
    view->AddSubview(*m_EditView);
    m_InputView->TakeFocus();
}

void KeyboardDelegate::HideUI() {
    m_InputView->GiveUpFocus();
    m_EditView->RemoveFromParent();
    m_EditView->hidden = true;
}

// Input that keeps its focus stays active without a visible keyboard. With the field hidden and
// m_Area empty, QueryArea reports that nothing is covered.
void KeyboardDelegate::SystemHideKeyboard() {
    m_Active = m_InputView->HasFocus() || m_Rotating; // a rotation hides the keyboard only for a moment
    m_EditView->hidden = true;
    m_Area = {};
}

static App::Rect GetKeyboardInView() {
    App::View* view = GetAppUlmarView();
    return view ? view->ConvertFromWindow(App::GetKeyboardFrame()) : App::Rect();
}

void KeyboardDelegate::KeyboardDidShow() {
    if (!m_InputView->HasFocus()) return; // the keyboard belongs to another field
    PositionInput(GetKeyboardInView());
    m_Active = true;
}

void KeyboardDelegate::KeyboardDidChangeFrame() {
    if (!m_InputView->HasFocus()) return;
    m_Active = true;
    const App::Rect keyboard = GetKeyboardInView();
    // Without a game view the rectangle is empty, so the test of the height also keeps the null
    // view from being used. In a view 568 high, a keyboard at y 568 has left, and one at 352 is
    // still showing.
    if (keyboard.height > 0 && keyboard.y >= GetAppUlmarView()->GetBounds().height) // the keyboard has left the screen
        SystemHideKeyboard();
    else
        PositionInput(keyboard);
}

// Puts the field right above the keyboard. With a keyboard 320 wide at y 352 and a status bar of
// 20, the single-line toolbar goes to 352 - 48 - 20 = 284, and its text field becomes 320 - 154 =
// 166 wide.
void KeyboardDelegate::PositionInput(const App::Rect& keyboard) {
    if (m_InputView == &m_TextView) {
        const double height = ShellScreenDPI() > 300 ? 75 : 100;
        m_TextView.SetFrame({0, keyboard.y - height, keyboard.width, height});
    } else {
        const int statusBar = int(App::GetStatusBar().frame.height);
        m_FieldToolbar.SetFrame({0, keyboard.y - kToolbarHeight - statusBar, keyboard.width, kToolbarHeight});
        App::Rect field = m_TextField.GetFrame();
        field.width = keyboard.width - kWidthBesideField;
        m_TextField.SetFrame(field);
        m_FieldToolbar.SetNeedsLayout();
    }
    m_Area = keyboard;
    UpdateInputHidden();
}

void KeyboardDelegate::UpdateInputHidden() {
    constexpr int kNumberPad = 4, kNamePhonePad = 6; // pads without a return key always need the field and its buttons
    const bool hidden = IsKeyboardInputHidden() && !(m_KeyboardType >= kNumberPad && m_KeyboardType <= kNamePhonePad);
    // With the field and its buttons hidden, the return key is labeled as the way to finish.
    m_TextField.returnKey = hidden ? App::TextInput::ReturnKey::Done : App::TextInput::ReturnKey::Default;
    // StartReorientation has hidden the views, and they stay so until ShowUI runs again.
    if (m_Rotating) return;
    m_ViewToolbar.hidden = hidden;
    m_EditView->hidden = hidden;
}

// A keyboard {0, 352, 320, 216} and a toolbar {0, 284, 320, 48} together give {0, 284, 320, 284}.
App::Rect KeyboardDelegate::QueryArea() const {
    return m_EditView->hidden ? m_Area : m_Area.Union(m_EditView->GetFrame());
}

void KeyboardDelegate::StartReorientation() {
    if (!m_Active) return;
    // Set before HideUI, so that SystemHideKeyboard leaves m_Active true when the keyboard goes.
    // Hide would be wrong here, as it marks the input as done.
    m_Rotating = true;
    HideUI();
}

void KeyboardDelegate::FinishReorientation() {
    // The exchange stands first, so the flag is cleared even if the input ended meanwhile, and
    // ShowUI already runs without it.
    if (std::exchange(m_Rotating, false) && m_Active) ShowUI();
}
