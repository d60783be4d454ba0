#include "Platform/App/Desktop/WindowedMachine.h"
#include "Platform/App/Application.h"
#include "Platform/App/Desktop/DisplayConnection.h"
#include "Platform/App/Desktop/KeyNames.h"
#include "Platform/App/Desktop/WindowPainter.h"
#include "Platform/App/Input/TouchDispatcher.h"
#include "Platform/App/MainLoop.h"
#include "Platform/App/Notifications.h"
#include "Platform/App/Services/Alert.h"
#include "Platform/Gles/Context.h"
#include <SDL.h>
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <utility>

namespace App {
namespace {
template <auto function> struct Closer {
    template <class T> void operator()(T* object) const { function(object); }
};

/// Shrinks a size in proportion until it fits the display.
Size FitToDisplay(Size size) {
    constexpr int kTitleBar = 40;
    SDL_Rect room;
    if (SDL_GetDisplayUsableBounds(0, &room) != 0) return size;
    double scale = std::min({1.0, room.w / size.width, (room.h - kTitleBar) / size.height});
    return {std::floor(size.width * scale), std::floor(size.height * scale)};
}

/// The screen that the window stands for. Rotating its content resizes the window.
class WindowScreen : public Screen {
public:
    WindowScreen(SDL_Window* window, Size points) : Screen(points, 1), m_Window(window) { Measure(); }

    void Measure() {
        int width, height, pixels;
        SDL_GetWindowSize(m_Window, &width, &height);
        SDL_GL_GetDrawableSize(m_Window, &pixels, nullptr);
        if (width > 0 && height > 0) Resize({double(width), double(height)}, double(pixels) / width);
    }

protected:
    void ShapeChanged() override {
        Size size = FitToDisplay(GetBounds().GetSize());
        SDL_SetWindowSize(m_Window, int(size.width), int(size.height));
        Measure(); // the desktop may have granted another size
    }

private:
    SDL_Window* m_Window;
};

struct Pad {
    std::unique_ptr<SDL_GameController, Closer<SDL_GameControllerClose>> device;
    GameController* controller;
};

constexpr int64_t kFirstMouseFinger = -10; // below the numbers of SDL's own fingers

DeskEvent MakeDeskEvent(DeskEvent::Kind kind, int modifiers = SDL_GetModState()) {
    return {.kind = kind,
            .shift = bool(modifiers & KMOD_SHIFT),
            .control = bool(modifiers & KMOD_CTRL),
            .alt = bool(modifiers & KMOD_ALT),
            .command = bool(modifiers & KMOD_GUI),
            .capsLock = bool(modifiers & KMOD_CAPS)};
}

void Send(const DeskEvent& event) {
    if (GetDelegate()) GetDelegate()->DidReceiveDeskEvent(event);
}

void SendComposition(const char* text) {
    ComposeText(text);
    Send({.kind = DeskEvent::Composition, .text = text});
}

/// What a key types by itself: a letter, a digit or a sign.
std::string GetPlainText(const SDL_Keysym& key) {
    if (key.sym < ' ' || key.sym > '~' || key.mod & (KMOD_CTRL | KMOD_ALT | KMOD_GUI)) return "";
    const bool isLetter = key.sym >= 'a' && key.sym <= 'z';
    const bool isUpper = bool(key.mod & KMOD_SHIFT) != bool(key.mod & KMOD_CAPS);
    return std::string(1, char(isLetter && isUpper ? key.sym - 'a' + 'A' : key.sym));
}

/// Whether a key types or moves the caret. An input method leaves such a key to us once it has done with its text.
bool EditsText(const SDL_Keysym& key) {
    const bool movesCaret = key.scancode >= SDL_SCANCODE_HOME && key.scancode <= SDL_SCANCODE_UP;
    return key.sym < SDLK_DELETE || key.sym == SDLK_KP_ENTER || movesCaret;
}

bool IsShown(const View& view) { return !view.hidden && (!view.GetParent() || IsShown(*view.GetParent())); }

class DesktopMachine : public Machine {
public:
    bool Start(const std::string& title, Size points);
    ~DesktopMachine() override;

    void Wake() override;
    void SetIdleTimerDisabled(bool disabled) override { disabled ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver(); }
    void ShowKeyboard(const TextInput* input) override;
    void PlaceCandidates(const Rect& text) override;
    void SetShowsComposition(bool shows) override;

protected:
    void WaitForEvents(double seconds) override;
    void ShowViews() override;

private:
    void Handle(const SDL_Event& event);
    void HandleWindow(const SDL_WindowEvent& event);
    void HandleKey(const SDL_KeyboardEvent& key);
    void HandleText(const std::string& text);
    void StartOrStopTextInput();
    void HandleComposition(const char* text);
    void EndComposition();
    void TypeComposition();
    void HandleWheel(const SDL_MouseWheelEvent& wheel);
    void SendPendingKey();
    void Touch(int64_t finger, TouchPhase phase, Point location);
    void CancelMouseButtons();
    void AddPad(int index);
    void ReadPads();
    void OpenSensors();
    void HandleSensor(const SDL_SensorEvent& event);

    std::unique_ptr<SDL_Window, Closer<SDL_DestroyWindow>> m_Window;
    SDL_GLContext m_Context = nullptr;
    DisplayConnection m_Display;
    WindowPainter m_Painter;
    std::vector<Pad> m_Pads;
    std::unordered_map<SDL_SensorID, SDL_Sensor*> m_Sensors;
    WindowScreen* m_Screen = nullptr;
    std::pair<int, int> m_PaintedSize;
    bool m_Exposed = true;
    std::optional<DeskEvent> m_PendingKey; // a key press that waits for the text that it may type
    SDL_Rect m_CandidatesPlace = {};
    std::string m_Composed;    // what the input method hasn't committed yet
    std::string m_SettledText; // composed text that was typed or dropped: the input method may still commit it
    bool m_ShowsComposition = false;
    bool m_MethodTakesKeys = false; // an input method composed what was pressed outside text fields
};

bool DesktopMachine::Start(const std::string& title, Size points) {
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1"); // contexts share their objects through EGL
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1"); // otherwise a long composition comes in pieces
    if (!getenv("WAYLAND_DISPLAY")) SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,KMSDRM"); // others print errors
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER) != 0) return false;
    std::string_view driver = SDL_GetCurrentVideoDriver();
    if (driver == "offscreen" || driver == "dummy") return false; // SDL's fallbacks, which show nothing
    SDL_InitSubSystem(SDL_INIT_SENSOR);                           // few desktops have sensors
    points = FitToDisplay(points);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    m_Window.reset(SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_UNDEFINED, SDL_WINDOWPOS_UNDEFINED, int(points.width),
                                    int(points.height),
                                    SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI));
    if (!m_Window) return false;
    m_Context = SDL_GL_CreateContext(m_Window.get());
    if (!m_Context) return false;
    SDL_GL_SetSwapInterval(0); // the main loop times the frames
    Gles::UseCurrentDisplay();
    SDL_GL_MakeCurrent(nullptr, nullptr);
    m_Display.Watch(m_Window.get());

    device = DescribeThisMachine();
    auto screen = std::make_unique<WindowScreen>(m_Window.get(), points);
    m_Screen = screen.get();
    screens.front() = std::move(screen);
    inputDevices = {.mouse = true,
                    .touchScreen = SDL_GetNumTouchDevices() > 0,
                    .screenKeyboard = SDL_HasScreenKeyboardSupport() == SDL_TRUE};
    ShowKeyboard(nullptr);
    OpenSensors();
    return true;
}

DesktopMachine::~DesktopMachine() {
    Gles::UseNoDisplay();
    for (auto [id, sensor] : m_Sensors) SDL_SensorClose(sensor);
    m_Pads.clear();
    if (m_Display.IsLost()) {
        static_cast<void>(m_Window.release()); // the window was lost with its display
        return;
    }
    if (m_Context) SDL_GL_DeleteContext(m_Context);
    m_Window.reset();
    SDL_Quit();
}

void DesktopMachine::ShowKeyboard(const TextInput*) { StartOrStopTextInput(); }

void DesktopMachine::SetShowsComposition(bool shows) {
    m_ShowsComposition = shows;
    StartOrStopTextInput();
}

/// A hardware keyboard always types: the text goes to the game while no text field has the focus. Only an input method
/// that would keep the game's keys to itself is left out there.
void DesktopMachine::StartOrStopTextInput() {
    const bool hasField = GetFocusedInput() || m_ShowsComposition;
    hasField || !(inputDevices.screenKeyboard || m_MethodTakesKeys) ? SDL_StartTextInput() : SDL_StopTextInput();
}

void DesktopMachine::PlaceCandidates(const Rect& text) {
    const SDL_Rect place = {int(text.x), int(text.y), int(text.width), int(text.height)};
    if (SDL_RectEquals(&place, &m_CandidatesPlace)) return;
    m_CandidatesPlace = place;
    SDL_SetTextInputRect(&place);
}

void DesktopMachine::Wake() {
    SDL_Event event{};
    event.type = SDL_USEREVENT;
    SDL_PushEvent(&event);
}

void DesktopMachine::WaitForEvents(double seconds) {
    if (m_Display.IsLost()) return End();
    SDL_Event event;
    int milliseconds = std::max(int(std::ceil(seconds * 1000)), 0);
    while (SDL_WaitEventTimeout(&event, milliseconds)) {
        Handle(event);
        milliseconds = 0; // only the first event is waited for
    }
    SendPendingKey();
    ReadPads();
}

void DesktopMachine::ShowViews() {
    Window* window = GetMainWindow();
    if (!window || m_Display.IsLost() || !(m_Exposed || m_Painter.IsDue(*window))) return;
    m_Exposed = false;
    Gles::Context* current = Gles::Context::GetCurrent();
    Gles::Context::SetCurrent(nullptr);
    SDL_GL_MakeCurrent(m_Window.get(), m_Context);
    int width, height;
    SDL_GL_GetDrawableSize(m_Window.get(), &width, &height);
    if (std::exchange(m_PaintedSize, {width, height}) != std::pair(width, height))
        SDL_GL_SwapWindow(m_Window.get()); // the back buffer takes the window's new size at a swap
    m_Painter.Paint(*window, width, height, m_Screen->GetScale());
    if (!m_Display.IsLost()) SDL_GL_SwapWindow(m_Window.get());
    SDL_GL_MakeCurrent(nullptr, nullptr); // SDL doesn't notice when others change the current context
    Gles::Context::SetCurrent(current);
}

void DesktopMachine::Touch(int64_t finger, TouchPhase phase, Point location) {
    FingerSample sample = {finger, phase, location};
    DispatchFingers(*m_Screen, {&sample, 1});
}

/// Cancels the fingers of held buttons: another window gets their release.
void DesktopMachine::CancelMouseButtons() {
    int x, y;
    const Uint32 held = SDL_GetMouseState(&x, &y);
    for (int button = SDL_BUTTON_LEFT; button <= SDL_BUTTON_X2; ++button)
        if (held & SDL_BUTTON(button)) Touch(kFirstMouseFinger + button, TouchPhase::Cancelled, {double(x), double(y)});
}

void DesktopMachine::Handle(const SDL_Event& event) {
    Size size = m_Screen->GetBounds().GetSize();
    if (event.type != SDL_TEXTINPUT) SendPendingKey();
    switch (event.type) {
    case SDL_QUIT: End(); break;
    case SDL_AUDIODEVICEREMOVED: PostNotification(kAudioRouteChanged); break;
    case SDL_WINDOWEVENT: HandleWindow(event.window); break;
    case SDL_MOUSEBUTTONDOWN: EndComposition(); [[fallthrough]];
    case SDL_MOUSEBUTTONUP:
        if (event.button.which == SDL_TOUCH_MOUSEID) break; // stands for a finger, which has events of its own
        Touch(kFirstMouseFinger + event.button.button, event.button.state ? TouchPhase::Began : TouchPhase::Ended,
              {double(event.button.x), double(event.button.y)});
        break;
    case SDL_MOUSEMOTION:
        if (event.motion.which == SDL_TOUCH_MOUSEID) break;
        if (!event.motion.state)
            Send({.kind = DeskEvent::PointerMoved, .location = {double(event.motion.x), double(event.motion.y)}});
        for (int button = SDL_BUTTON_LEFT; button <= SDL_BUTTON_X2; ++button)
            if (event.motion.state & SDL_BUTTON(button))
                Touch(kFirstMouseFinger + button, TouchPhase::Moved, {double(event.motion.x), double(event.motion.y)});
        break;
    case SDL_FINGERDOWN: EndComposition(); [[fallthrough]];
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
        Touch(event.tfinger.fingerId,
              event.type == SDL_FINGERDOWN ? TouchPhase::Began
              : event.type == SDL_FINGERUP ? TouchPhase::Ended
                                           : TouchPhase::Moved,
              {event.tfinger.x * size.width, event.tfinger.y * size.height});
        break;
    case SDL_KEYDOWN:
    case SDL_KEYUP: HandleKey(event.key); break;
    case SDL_TEXTINPUT: HandleText(event.text.text); break;
    case SDL_TEXTEDITING: HandleComposition(event.edit.text); break;
    case SDL_TEXTEDITING_EXT:
        HandleComposition(event.editExt.text);
        SDL_free(event.editExt.text);
        break;
    case SDL_MOUSEWHEEL: HandleWheel(event.wheel); break;
    case SDL_CONTROLLERDEVICEADDED: AddPad(event.cdevice.which); break;
    case SDL_CONTROLLERBUTTONDOWN:
        for (Pad& pad : m_Pads)
            if (event.cbutton.button == SDL_CONTROLLER_BUTTON_START && pad.controller->onPause &&
                SDL_GameControllerFromInstanceID(event.cbutton.which) == pad.device.get())
                pad.controller->onPause();
        break;
    case SDL_SENSORUPDATE: HandleSensor(event.sensor); break;
    }
}

void DesktopMachine::HandleWindow(const SDL_WindowEvent& event) {
    switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED: m_Screen->Measure(); [[fallthrough]];
    case SDL_WINDOWEVENT_EXPOSED: m_Exposed = true; break;
    case SDL_WINDOWEVENT_FOCUS_GAINED:
    case SDL_WINDOWEVENT_RESTORED: Activate(); break;
    case SDL_WINDOWEVENT_FOCUS_LOST:
        CancelMouseButtons();
        Deactivate();
        break;
    case SDL_WINDOWEVENT_MINIMIZED: EnterBackground(); break;
    }
}

void DesktopMachine::HandleKey(const SDL_KeyboardEvent& key) {
    const bool pressed = key.type == SDL_KEYDOWN;
    const bool isReturn = key.keysym.sym == SDLK_RETURN || key.keysym.sym == SDLK_KP_ENTER;
    if (pressed && IsAlertShown()) {
        if (isReturn && !key.repeat) AcceptAlert();
        return;
    }
    if (pressed && SDL_IsTextInputActive()) m_SettledText.clear();
    if (pressed && EditsText(key.keysym)) TypeComposition();
    const bool isTyped = pressed && GetFocusedInput(); // the text input gets the key, not the game
    std::string name = GetKeyName(key.keysym);
    if (!GetFocusedInput()) {
        m_PendingKey = MakeDeskEvent(pressed ? DeskEvent::KeyDown : DeskEvent::KeyUp, key.keysym.mod);
        m_PendingKey->key = name;
        if (pressed && m_MethodTakesKeys && !m_ShowsComposition) m_PendingKey->text = GetPlainText(key.keysym);
        if (!pressed) SendPendingKey();
    }
    if (pressed && key.keysym.sym == SDLK_BACKSPACE) TypeBackspace();
    if (pressed && isReturn) TypeReturn();
    if (!key.repeat && !isTyped && !name.empty() && GetDelegate()) GetDelegate()->KeyChanged(name.c_str(), pressed);
}

void DesktopMachine::HandleComposition(const char* text) {
    if (*text) m_SettledText.clear();
    if (*text && !GetFocusedInput() && !m_ShowsComposition) {
        m_MethodTakesKeys = true;
        m_SettledText = text;
        return StartOrStopTextInput();
    }
    if (const TextInput* input = GetFocusedInput(); input && *text && IsShown(*input)) {
        const Point corner = input->ConvertToWindow({0, 0});
        PlaceCandidates({corner.x, corner.y, input->GetBounds().width, input->GetBounds().height});
    }
    if (std::exchange(m_Composed, text) != m_Composed) SendComposition(text);
}

/// A press may leave the text field, so what is being composed there is typed first.
void DesktopMachine::EndComposition() {
    if (m_Composed.empty()) return;
    SDL_StopTextInput(); // resets the input method
    SDL_StartTextInput();
    TypeComposition();
}

/// Some input methods commit the text too, but later.
void DesktopMachine::TypeComposition() {
    if (m_Composed.empty()) return;
    const std::string text = m_Composed;
    HandleText(text);
    m_SettledText = text;
}

void DesktopMachine::HandleText(const std::string& text) {
    HandleComposition("");
    if (!text.empty() && m_SettledText.starts_with(text)) {
        m_SettledText.erase(0, text.size());
        return;
    }
    if (IsAlertShown()) return;
    if (GetFocusedInput()) return TypeText(text);
    if (!m_PendingKey) m_PendingKey = MakeDeskEvent(DeskEvent::KeyDown);
    m_PendingKey->text = text;
    SendPendingKey();
}

void DesktopMachine::SendPendingKey() {
    if (std::optional<DeskEvent> key = std::exchange(m_PendingKey, {})) Send(*key);
}

void DesktopMachine::HandleWheel(const SDL_MouseWheelEvent& wheel) {
    DeskEvent event = MakeDeskEvent(DeskEvent::Wheel);
    event.steps = {wheel.preciseX, wheel.preciseY};
    Send(event);
}

void DesktopMachine::AddPad(int index) {
    Pad pad;
    pad.device.reset(SDL_GameControllerOpen(index));
    if (!pad.device) return;
    controllers.push_back(std::make_unique<GameController>());
    pad.controller = controllers.back().get();
    pad.controller->extended = SDL_GameControllerHasAxis(pad.device.get(), SDL_CONTROLLER_AXIS_LEFTX);
    m_Pads.push_back(std::move(pad));
}

void DesktopMachine::ReadPads() {
    std::erase_if(m_Pads, [this](const Pad& pad) {
        if (SDL_GameControllerGetAttached(pad.device.get())) return false;
        std::erase_if(controllers, [&](const auto& controller) { return controller.get() == pad.controller; });
        return true;
    });
    for (const Pad& pad : m_Pads) {
        auto button = [&](SDL_GameControllerButton which) {
            return SDL_GameControllerGetButton(pad.device.get(), which) != 0;
        };
        auto axis = [&](SDL_GameControllerAxis which) {
            return std::max(SDL_GameControllerGetAxis(pad.device.get(), which) / 32767.0, -1.0);
        };
        GameController& to = *pad.controller;
        to.leftStick = {axis(SDL_CONTROLLER_AXIS_LEFTX), -axis(SDL_CONTROLLER_AXIS_LEFTY)};
        to.rightStick = {axis(SDL_CONTROLLER_AXIS_RIGHTX), -axis(SDL_CONTROLLER_AXIS_RIGHTY)};
        to.padUp = button(SDL_CONTROLLER_BUTTON_DPAD_UP);
        to.padRight = button(SDL_CONTROLLER_BUTTON_DPAD_RIGHT);
        to.padDown = button(SDL_CONTROLLER_BUTTON_DPAD_DOWN);
        to.padLeft = button(SDL_CONTROLLER_BUTTON_DPAD_LEFT);
        to.pad = {double(to.padRight) - to.padLeft, double(to.padUp) - to.padDown};
        to.a = button(SDL_CONTROLLER_BUTTON_A);
        to.b = button(SDL_CONTROLLER_BUTTON_B);
        to.x = button(SDL_CONTROLLER_BUTTON_X);
        to.y = button(SDL_CONTROLLER_BUTTON_Y);
        to.leftShoulder = button(SDL_CONTROLLER_BUTTON_LEFTSHOULDER);
        to.rightShoulder = button(SDL_CONTROLLER_BUTTON_RIGHTSHOULDER);
        to.leftTrigger = axis(SDL_CONTROLLER_AXIS_TRIGGERLEFT) > 0.1;
        to.rightTrigger = axis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT) > 0.1;
    }
}

void DesktopMachine::OpenSensors() {
    for (int i = 0; i < SDL_NumSensors(); ++i) {
        SDL_SensorType type = SDL_SensorGetDeviceType(i);
        if (type != SDL_SENSOR_ACCEL && type != SDL_SENSOR_GYRO) continue;
        if (SDL_Sensor* sensor = SDL_SensorOpen(i)) m_Sensors[SDL_SensorGetInstanceID(sensor)] = sensor;
        (type == SDL_SENSOR_ACCEL ? motion.hasAccelerometer : motion.hasGyroscope) = true;
    }
}

void DesktopMachine::HandleSensor(const SDL_SensorEvent& event) {
    auto sensor = m_Sensors.find(event.which);
    if (sensor == m_Sensors.end()) return;
    Vector value = {event.data[0], event.data[1], event.data[2]};
    if (SDL_SensorGetType(sensor->second) == SDL_SENSOR_GYRO) {
        if (motion.gyroscopeInterval > 0) motion.gyroscopeRate = value;
    } else { // SDL's accelerometer at rest points up, in m/s²; the engine's points down, in g
        constexpr double g = SDL_STANDARD_GRAVITY;
        motion.Sample({-value.x / g, -value.y / g, -value.z / g}, GetTime());
    }
}
} // namespace

std::unique_ptr<Machine> OpenWindowedMachine(const std::string& title, Size points) {
    auto machine = std::make_unique<DesktopMachine>();
    return machine->Start(title, points) ? std::move(machine) : nullptr;
}
} // namespace App
