#pragma once
#include "Platform/App/Input/Controls.h"
#include "Platform/App/Input/TextInput.h"
#include "Runtime/Device/Keyboard.h"

/// Shows the system's keyboard to the game, with a field above it that has what is typed, and buttons that end it. The
/// application controller has the only one.
class KeyboardDelegate final : public IKeyboard {
public:
    KeyboardDelegate();
    ~KeyboardDelegate() override;

    void Show(const KeyboardOptions& options, const std::string& text) override;
    void Hide() override;
    void SetText(const std::string& text) override { m_InputView->text = text; }
    std::string GetText() override { return m_Canceled ? m_InitialText : m_InputView->text; }
    bool IsActive() override { return m_Active; }
    bool IsDone() override { return m_Done; }
    bool WasCanceled() override { return m_Canceled; }
    void UpdateInputHidden() override;

    /// What the keyboard and its field cover of the game's view; empty without a keyboard.
    App::Rect QueryArea() const;

    // It is away while the screen turns.
    void StartReorientation();
    void FinishReorientation();

private:
    void ShowUI();
    void HideUI();
    void KeyboardDidShow();
    void KeyboardDidChangeFrame();
    void SystemHideKeyboard();
    void PositionInput(const App::Rect& keyboard);
    void TextInputCancel();

    struct Buttons {
        App::Button done, cancel;
    };
    App::Toolbar m_ViewToolbar, m_FieldToolbar; // the one on top of the keyboard for many lines, the one for one line
    Buttons m_ViewButtons, m_FieldButtons;
    App::TextInput m_TextView, m_TextField;     // many lines, one line
    App::TextInput* m_InputView = &m_TextField; // the one in use
    App::View* m_EditView = &m_FieldToolbar;    // what shows it

    App::Rect m_Area; // of the keyboard, in the game's view
    std::string m_InitialText;
    int m_KeyboardType = 0;
    bool m_Active = false, m_Done = false, m_Canceled = false, m_Rotating = false;
};
