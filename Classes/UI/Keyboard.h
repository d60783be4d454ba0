#pragma once
#include "Platform/App/Input/Controls.h"
#include "Platform/App/Input/TextInput.h"
#include "Runtime/Device/Keyboard.h"

/// The system's keyboard for the game, with a text field above it and buttons that end the input. The application
/// controller owns the only one.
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

    /// The area of the game's view that the keyboard and its field cover; empty without a keyboard.
    App::Rect QueryArea() const;

    // Hide the keyboard while the screen rotates.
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
    App::Toolbar m_ViewToolbar, m_FieldToolbar; // for multi-line and for single-line input
    Buttons m_ViewButtons, m_FieldButtons;
    App::TextInput m_TextView, m_TextField;     // for multi-line and for single-line input
    App::TextInput* m_InputView = &m_TextField; // the text input in use
    App::View* m_EditView = &m_FieldToolbar;    // the view that shows the text input in use

    App::Rect m_Area; // the keyboard's frame in the game's view
    std::string m_InitialText;
    int m_KeyboardType = 0;
    bool m_Active = false, m_Done = false, m_Canceled = false, m_Rotating = false;
};
