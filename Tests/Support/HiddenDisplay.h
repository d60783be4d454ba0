#pragma once
#include <sys/types.h>

struct _XDisplay;

/// An X server without a screen, for as long as it lives: windows that are opened meanwhile appear there. It has a
/// mouse and a keyboard, which programs can't tell from real ones.
class HiddenDisplay {
public:
    HiddenDisplay();
    ~HiddenDisplay();
    HiddenDisplay(const HiddenDisplay&) = delete;

    void Crash(); // the server is gone when it returns

    void SetKeyboardLayout(const char* name); // such as "ru"

    // The server has sent its events when these return.
    void MovePointer(int x, int y); // in the one window that is open, from its upper left corner
    void MovePointerBy(int x, int y);
    void SetButton(int button, bool pressed);
    void SetKey(const char* keysym, bool pressed); // by its name in X: "a", "Return", "Control_L"
    void TypeCharacter(char character);            // with Shift where the keyboard needs that

private:
    _XDisplay* GetConnection();

    pid_t m_Server = -1;
    _XDisplay* m_Connection = nullptr;
};
