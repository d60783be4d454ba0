#include "Platform/App/Desktop/WindowedMachine.h"
#include "Platform/App/Application.h"
#include "Platform/App/Desktop/DeskEvents.h"
#include "Platform/App/Desktop/DisplayConnection.h"
#include "Platform/App/Desktop/WindowKeyboard.h"
#include "Platform/App/Desktop/WindowMouse.h"
#include "Platform/App/Desktop/WindowPads.h"
#include "Platform/App/Desktop/WindowPainter.h"
#include "Platform/App/Input/TouchDispatcher.h"
#include "Platform/App/MainLoop.h"
#include "Platform/App/Notifications.h"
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

class DesktopMachine : public Machine {
public:
    bool Start(const std::string& title, Size points);
    ~DesktopMachine() override;

    void Wake() override;
    void SetIdleTimerDisabled(bool disabled) override { disabled ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver(); }
    void SetPointer(bool visible, bool locked) override { m_Mouse.SetPointer(visible, locked); }
    void SendPointer() override { m_Mouse.SendPointer(); }
    void ShowKeyboard(const TextInput*) override { m_Keyboard.StartOrStopTextInput(); }
    void PlaceCandidates(const Rect& text) override { m_Keyboard.PlaceCandidates(text); }
    void SetShowsComposition(bool shows) override { m_Keyboard.SetShowsComposition(shows); }

protected:
    void WaitForEvents(double seconds) override;
    void ShowViews() override;

private:
    void Handle(const SDL_Event& event);
    void HandleWindow(const SDL_WindowEvent& event);
    void Touch(int64_t finger, TouchPhase phase, Point location);
    void OpenSensors();
    void HandleSensor(const SDL_SensorEvent& event);

    std::unique_ptr<SDL_Window, Closer<SDL_DestroyWindow>> m_Window;
    SDL_GLContext m_Context = nullptr;
    DisplayConnection m_Display;
    WindowPainter m_Painter;
    WindowKeyboard m_Keyboard;
    WindowMouse m_Mouse;
    WindowPads m_Pads;
    std::unordered_map<SDL_SensorID, SDL_Sensor*> m_Sensors;
    WindowScreen* m_Screen = nullptr;
    std::pair<int, int> m_PaintedSize;
    bool m_Exposed = true;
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
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE); // for ReadKeyPress
    SDL_GL_SetSwapInterval(0);                  // the main loop times the frames
    Gles::UseCurrentDisplay();
    SDL_GL_MakeCurrent(nullptr, nullptr);
    m_Display.Watch(m_Window.get());

    device = DescribeThisMachine();
    auto screen = std::make_unique<WindowScreen>(m_Window.get(), points);
    m_Screen = screen.get();
    screens.front() = std::move(screen);
    m_Mouse.Open(m_Window.get(), *m_Screen);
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
    m_Pads.Close();
    if (m_Display.IsLost()) {
        static_cast<void>(m_Window.release()); // the window was lost with its display
        return;
    }
    if (m_Context) SDL_GL_DeleteContext(m_Context);
    m_Window.reset();
    SDL_Quit();
}

void DesktopMachine::Wake() {
    SDL_Event event{};
    event.type = SDL_USEREVENT;
    SDL_PushEvent(&event);
}

void DesktopMachine::WaitForEvents(double seconds) {
    if (m_Display.IsLost()) return End();
    m_Mouse.ShowOrLockPointer();
    SDL_Event event;
    int milliseconds = std::max(int(std::ceil(seconds * 1000)), 0);
    while (SDL_WaitEventTimeout(&event, milliseconds)) {
        Handle(event);
        milliseconds = 0; // only the first event is waited for
    }
    m_Keyboard.SendPendingKey();
    m_Pads.Read();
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

void DesktopMachine::Handle(const SDL_Event& event) {
    Size size = m_Screen->GetBounds().GetSize();
    if (event.type != SDL_TEXTINPUT) m_Keyboard.SendPendingKey();
    switch (event.type) {
    case SDL_QUIT: End(); break;
    case SDL_AUDIODEVICEREMOVED: PostNotification(kAudioRouteChanged); break;
    case SDL_WINDOWEVENT: HandleWindow(event.window); break;
    case SDL_MOUSEBUTTONDOWN: m_Keyboard.EndComposition(); [[fallthrough]];
    case SDL_MOUSEBUTTONUP:
        // Otherwise it stands for a finger, which has events of its own.
        if (event.button.which != SDL_TOUCH_MOUSEID) m_Mouse.TakeButton(event.button);
        break;
    case SDL_MOUSEMOTION:
        if (event.motion.which != SDL_TOUCH_MOUSEID) m_Mouse.TakeMotion(event.motion);
        break;
    case SDL_FINGERDOWN: m_Keyboard.EndComposition(); [[fallthrough]];
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
        Touch(event.tfinger.fingerId,
              event.type == SDL_FINGERDOWN ? TouchPhase::Began
              : event.type == SDL_FINGERUP ? TouchPhase::Ended
                                           : TouchPhase::Moved,
              {event.tfinger.x * size.width, event.tfinger.y * size.height});
        break;
    case SDL_SYSWMEVENT:
        if (const auto text = ReadKeyPress(*event.syswm.msg)) m_Keyboard.TakePlainText(*text);
        break;
    case SDL_KEYDOWN:
    case SDL_KEYUP: m_Keyboard.TakeKey(event.key); break;
    case SDL_TEXTINPUT: m_Keyboard.TakeText(event.text.text); break;
    case SDL_TEXTEDITING: m_Keyboard.TakeComposition(event.edit.text); break;
    case SDL_TEXTEDITING_EXT:
        m_Keyboard.TakeComposition(event.editExt.text);
        SDL_free(event.editExt.text);
        break;
    case SDL_MOUSEWHEEL: m_Mouse.TakeWheel(event.wheel); break;
    case SDL_CONTROLLERDEVICEADDED: m_Pads.Add(event.cdevice.which); break;
    case SDL_CONTROLLERBUTTONDOWN: m_Pads.Press(event.cbutton.which, event.cbutton.button); break;
    case SDL_SENSORUPDATE: HandleSensor(event.sensor); break;
    }
}

void DesktopMachine::HandleWindow(const SDL_WindowEvent& event) {
    switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED: m_Screen->Measure(); [[fallthrough]];
    case SDL_WINDOWEVENT_EXPOSED: m_Exposed = true; break;
    case SDL_WINDOWEVENT_FOCUS_GAINED:
    case SDL_WINDOWEVENT_RESTORED: Activate(); [[fallthrough]];
    case SDL_WINDOWEVENT_ENTER: m_Mouse.SendPointer(); break;
    case SDL_WINDOWEVENT_FOCUS_LOST:
        m_Mouse.ShowOrLockPointer(); // it isn't locked any more
        m_Mouse.ReleaseButtons();
        Deactivate();
        break;
    case SDL_WINDOWEVENT_MINIMIZED: EnterBackground(); break;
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
