/*
 * Plays a packed game through the application shell and works its mouse and keyboard by way of a
 * hidden display. The constructor packs the levels, opens the display and then the window, and
 * runs frames until the engine is ready. An action changes the state of the display's devices and
 * then runs enough frames for the game to handle it, so a test can check the outcome at once. At
 * the end the graphics device goes too, so that a later game in the same process makes its own.
 */
#include "Tests/Support/WindowedGame.h"
#include "Classes/UlmarAppController.h"
#include "Platform/App/Desktop/WindowedMachine.h"
#include "Platform/App/System/Folders.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Player/PlayerAreas.h"
#include "Tests/Support/HiddenDisplay.h"
#include "Tests/Support/TemporaryFolder.h"
#include <optional>

static constexpr int kFramesToSettle = 3; // one each for an event's arrival, its handling, and deferred work
static constexpr int kLeftButton = 1, kRightButton = 3, kWheelAway = 4, kWheelTowards = 5;

/// Leaks aren't searched for here: the search may crash over a driver's thread that ends meanwhile.
extern "C" int __lsan_is_turned_off() { return 1; }

// Exists before the constructor adds the test's area, so that areaCount is the number without it
// and the destructor can cut the list back. This also happens if the constructor throws, when
// ~WindowedGame does not run. Members go in reverse order: controller and machine before the
// display and the folder they use.
struct WindowedGame::Running {
    const TemporaryFolder folder;
    const size_t areaCount = GetPlayerAreas().size();
    std::optional<HiddenDisplay> display;
    std::unique_ptr<App::Machine> machine;
    std::unique_ptr<UlmarAppController> controller;

    ~Running() { GetPlayerAreas().resize(areaCount); }
};

WindowedGame::WindowedGame(const std::vector<LevelSource>& levels, Options options)
    : m_Running(std::make_unique<Running>()) {
    if (options.registerScripts) GetPlayerAreas().push_back(options.registerScripts);
    if (!PackGame(m_Running->folder / "Data", levels)) throw std::runtime_error("the game could not be packed");

    m_Running->display.emplace();
    m_Running->machine = App::OpenWindowedMachine("Test", {double(options.width), double(options.height)});
    if (!m_Running->machine) throw std::runtime_error("no window could be opened: this test needs Xvfb");
    SetBundleFolder(m_Running->folder.path);
    EngineParseCommandLine(0, nullptr);
    m_Running->controller = std::make_unique<UlmarAppController>();
    m_Running->machine->Begin(*m_Running->controller);
    while (!m_Running->controller->IsEngineReady()) RunFrames();
    MoveMouse({0, 0}); // which also gives the window the keyboard
}

WindowedGame::~WindowedGame() {
    App::Terminate();
    // The engine keeps its device for the next start, but the device's context ends with this window.
    delete &GetGfxDevice();
    // Without this the engine would keep a pointer to the deleted device, and capabilities that
    // describe it.
    SetGfxDevice(nullptr);
    gGraphicsCaps = {};
}

void WindowedGame::RunFrames(int count) {
    for (int i = 0; i < count; ++i) m_Running->machine->RunUntilRefreshed();
}

void WindowedGame::MoveMouse(Point point) {
    // Fractions of a pixel are cut off: 10.9 becomes 10.
    m_Running->display->MovePointer(int(point.x), int(point.y));
    RunFrames(kFramesToSettle);
}

void WindowedGame::MoveMouseBy(Point movement) {
    m_Running->display->MovePointerBy(int(movement.x), int(movement.y));
    RunFrames(kFramesToSettle);
}

// With equal ends Drag skips its movements, which leaves a press and a release in one place.
void WindowedGame::Click(Point point) { Drag(point, point); }

void WindowedGame::RightClick(Point point) {
    MoveMouse(point);
    for (bool pressed : {true, false}) {
        m_Running->display->SetButton(kRightButton, pressed);
        RunFrames(kFramesToSettle);
    }
}

void WindowedGame::Drag(Point from, Point to) {
    constexpr int kSteps = 4;
    MoveMouse(from);
    m_Running->display->SetButton(kLeftButton, true);
    RunFrames(kFramesToSettle);
    // From {0, 0} to {100, 40} the pointer stops at {25, 10}, {50, 20}, {75, 30} and the end. The
    // game has time to see each stop with the button held.
    for (int step = 1; step <= kSteps && from != to; ++step) MoveMouse(from + (to - from) * (float(step) / kSteps));
    m_Running->display->SetButton(kLeftButton, false);
    RunFrames(kFramesToSettle);
}

void WindowedGame::TurnWheel(int steps) {
    // In X a wheel is a pair of buttons, and each step is a press and a release. So -2 clicks
    // button 5 twice, and 0 only runs the frames.
    for (int i = 0; i < std::abs(steps); ++i)
        for (bool pressed : {true, false})
            m_Running->display->SetButton(steps > 0 ? kWheelAway : kWheelTowards, pressed);
    RunFrames(kFramesToSettle);
}

void WindowedGame::Type(std::string_view ascii) {
    for (char character : ascii) {
        m_Running->display->TypeCharacter(character);
        RunFrames(); // a release and a press of one key in the same instant would count as a key that is held
    }
    RunFrames(kFramesToSettle);
}

void WindowedGame::PressKey(const char* key, const char* modifier) {
    // The modifier goes down before the key and up after it, so that the key's press and release
    // both happen while it is held.
    if (modifier) m_Running->display->SetKey(modifier, true);
    for (bool pressed : {true, false}) m_Running->display->SetKey(key, pressed);
    if (modifier) m_Running->display->SetKey(modifier, false);
    RunFrames(kFramesToSettle);
}

void WindowedGame::SetKeyboardLayout(const char* name) {
    m_Running->display->SetKeyboardLayout(name);
    RunFrames(kFramesToSettle);
}

void WindowedGame::CrashDisplay() { m_Running->display->Crash(); }
