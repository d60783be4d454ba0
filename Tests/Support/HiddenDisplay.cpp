/*
 * Runs Xvfb as a child process, learns its display number through a pipe and points DISPLAY at it,
 * so that windows opened later in this process go there. Input is then faked through the XTest
 * extension on a connection of its own. A failed start isn't reported by the constructor: the
 * connection stays null, and GetConnection throws once a test first needs it. The input methods
 * end with XSync, which waits until the server has handled their requests.
 */
#include "Tests/Support/HiddenDisplay.h"
#include <X11/XKBlib.h>
#include <X11/extensions/XTest.h>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <spawn.h>
#include <stdexcept>
#include <string>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

HiddenDisplay::HiddenDisplay() {
    int numbers[2];
    if (pipe(numbers) != 0) return;
    // The child inherits the pipe's writing end and is told its descriptor as text: if that is 4,
    // the arguments read "-displayfd 4".
    const std::string end = std::to_string(numbers[1]);
    const char* arguments[] = {"Xvfb", "-displayfd", end.c_str(), "-terminate", "-screen", "0", "1024x768x24", nullptr};
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    for (int stream : {STDOUT_FILENO, STDERR_FILENO})
        posix_spawn_file_actions_addopen(&actions, stream, "/dev/null", O_WRONLY, 0);
    if (posix_spawnp(&m_Server, "Xvfb", &actions, nullptr, const_cast<char**>(arguments), environ) != 0) m_Server = -1;
    posix_spawn_file_actions_destroy(&actions);
    // Only the server may hold the writing end now. If this copy stayed open, the read below would
    // wait forever for a server that ended without writing.
    close(numbers[1]);

    // The server writes its number and then a line feed, and ends if the pipe is closed in between.
    std::string name = ":";
    char digit;
    while (read(numbers[0], &digit, 1) == 1 && digit != '\n') name += digit;
    close(numbers[0]);
    // Only the colon is there, so no number came. With "99" and a line feed, the name would be
    // ":99".
    if (name.size() == 1) return;
    setenv("DISPLAY", name.c_str(), 1);
    m_Connection = XOpenDisplay(nullptr); // the server ends with its last client, and so also when a test crashes
}

HiddenDisplay::~HiddenDisplay() {
    if (m_Connection) XCloseDisplay(m_Connection);
    unsetenv("DISPLAY");
    // Without this check, kill would get -1, which means every process that we may signal.
    if (m_Server < 0) return;
    kill(m_Server, SIGTERM);
    waitpid(m_Server, nullptr, 0);
}

void HiddenDisplay::Crash() {
    kill(m_Server, SIGKILL);
    waitpid(m_Server, nullptr, 0);
}

Display* HiddenDisplay::GetConnection() {
    if (!m_Connection) throw std::runtime_error("no display: this test needs Xvfb");
    return m_Connection;
}

void HiddenDisplay::SetKeyboardLayout(const char* name) {
    if (system((std::string("setxkbmap ") + name).c_str()) != 0) throw std::runtime_error("no such layout");
    // The new connection is opened before the old one is closed. In the other order the server
    // could lose its last client for a moment and, because of -terminate, end.
    XCloseDisplay(std::exchange(m_Connection, XOpenDisplay(nullptr))); // a connection keeps the layout of its start
}

// Goes through the children of the root window and skips those that aren't on view. For a window
// at (100, 50), the point (10, 20) becomes (110, 70) on the screen. If several are on view, the
// last one, which is the topmost, keeps the focus and the pointer.
void HiddenDisplay::MovePointer(int x, int y) {
    Display* display = GetConnection();
    Window root, parent, *windows;
    unsigned count;
    XQueryTree(display, DefaultRootWindow(display), &root, &parent, &windows, &count);
    for (unsigned i = 0; i < count; ++i) {
        XWindowAttributes window;
        if (!XGetWindowAttributes(display, windows[i], &window) || window.map_state != IsViewable) continue;
        XSetInputFocus(display, windows[i], RevertToParent, CurrentTime); // there is no window manager to do it
        XTestFakeMotionEvent(display, -1, window.x + x, window.y + y, CurrentTime);
    }
    XFree(windows);
    XSync(display, False);
}

void HiddenDisplay::MovePointerBy(int x, int y) {
    XTestFakeRelativeMotionEvent(GetConnection(), x, y, CurrentTime);
    XSync(GetConnection(), False);
}

void HiddenDisplay::SetButton(int button, bool pressed) {
    XTestFakeButtonEvent(GetConnection(), unsigned(button), pressed, CurrentTime);
    XSync(GetConnection(), False);
}

void HiddenDisplay::SetKey(const char* keysym, bool pressed) {
    XTestFakeKeyEvent(GetConnection(), XKeysymToKeycode(GetConnection(), XStringToKeysym(keysym)), pressed,
                      CurrentTime);
    XSync(GetConnection(), False);
}

void HiddenDisplay::TypeCharacter(char character) {
    const auto keysym = KeySym(character); // the same numbers in ASCII
    const KeyCode key = XKeysymToKeycode(GetConnection(), keysym);
    // Compares with what the key gives without Shift in the first layout. On a US keyboard 'A' is
    // on the key that gives 'a', so Shift is held around it; 'a' itself needs none.
    const bool needsShift = XkbKeycodeToKeysym(GetConnection(), key, 0, 0) != keysym;
    if (needsShift) SetKey("Shift_L", true);
    for (bool pressed : {true, false}) XTestFakeKeyEvent(GetConnection(), key, pressed, CurrentTime);
    if (needsShift) SetKey("Shift_L", false);
    XSync(GetConnection(), False);
}
