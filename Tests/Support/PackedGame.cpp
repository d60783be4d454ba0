/*
 * Packs levels into a temporary folder and plays them in one of two ways. Without the shell, it
 * makes a GL screen and a device and takes the engine through its start itself; in the shell,
 * GameShell does all that. Running owns everything that must outlive the engine, and its members
 * are destroyed in reverse order, so the folder and the machine go after the screen, the device
 * and the shell.
 */
#include "Tests/Support/PackedGame.h"
#include "Platform/App/SteppedMachine.h"
#include "Platform/Web/URLConnection.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "ScriptApi/Services/Application.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/GameShell.h"
#include "Tests/Support/TemporaryFolder.h"
#include <optional>

// An api of 3 plays without the shell; 4, 12 and 13 play in it.
static bool IsInShell(const PackedGame::Options& options) { return options.api >= kOnMetal; }

/// The shell takes its size from the machine's screen.
static App::SteppedMachine MakeMachine(const PackedGame::Options& options) {
    if (!IsInShell(options)) return App::SteppedMachine();
    return App::SteppedMachine({double(options.width), double(options.height)}, 1);
}

struct PackedGame::Running {
    explicit Running(const Options& options) : width(options.width), machine(MakeMachine(options)) {}

    const int width;
    const TemporaryFolder folder;
    App::SteppedMachine machine;
    std::optional<GLScreen> screen;
    std::optional<ScopedDeviceGLES> device;
    std::optional<GameShell> shell; // instead of those two
    // Counted before the test's area is added, so that the destructor cuts off just that one and
    // the next game doesn't register it.
    const size_t areaCount = GetPlayerAreas().size();

    ~Running() { GetPlayerAreas().resize(areaCount); }
};

PackedGame::PackedGame(const std::vector<LevelSource>& levels, Options options) {
    m_Running = std::make_unique<Running>(options);
    if (!IsInShell(options)) m_Running->screen.emplace(options.api, options.width, options.height);
    if (options.registerScripts) GetPlayerAreas().push_back(options.registerScripts);
    // If this throws, the destructor of PackedGame doesn't run and so no engine is shut down, but
    // m_Running is still destroyed and cleans up.
    if (!PackGame(m_Running->folder / "Data", levels)) throw std::runtime_error("the game could not be packed");

    if (IsInShell(options)) {
        // 14 splits into api 4 with a second thread, 13 into api 3 with one, and 4 stays 4
        // without.
        m_Running->shell.emplace(m_Running->folder.path, options.api % kOnTwoThreads, options.api > kOnTwoThreads);
        return;
    }
    m_Running->device.emplace();
    EngineParseCommandLine(0, nullptr);
    EngineInitWithoutGraphics(m_Running->folder.path.c_str());
    EngineInitGraphics();
    EngineUpdateSurfaceSize(options.width, options.height, kPortrait);
    SetRenderingSize(options.width, options.height);
    EngineLoadFirstLevel();
}

// Either way the engine ends here in the body, while the screen, the device and the folder in
// m_Running still exist.
PackedGame::~PackedGame() {
    if (m_Running->shell)
        m_Running->shell.reset();
    else
        EngineShutdown();
}

void PackedGame::RunFrames(int count, double secondsEach) {
    for (int i = 0; i < count; ++i) {
        // The clock moves before the frame, so the frame sees the new time: 50 frames of 0.02
        // seconds play one second.
        GetMachine().time = GetMachine().time + secondsEach;
        Web::PollConnections();
        EngineUpdateInputBeforeFrame();
        if (m_Running->shell)
            m_Running->shell->RunFrame();
        else
            EngineRunFrame();
    }
}

void PackedGame::LoadLevel(const char* name, bool additive) {
    UlmarEngine::Application::LoadLevelAsync(name, -1, additive, true);
    RunFrames();
}

// Reads the whole picture for one pixel; a test that needs many should call GetShownPixels once.
// In a width of 64, (32, 32) is at 32 * 64 + 32 = 2080. Both coordinates must lie within the
// picture.
uint32_t PackedGame::GetPixel(int x, int y) { return GetShownPixels(*this)[size_t(y * m_Running->width + x)]; }
// Throws std::bad_optional_access in the shell, where no GLScreen is made.
GLScreen& PackedGame::GetScreen() { return m_Running->screen.value(); }
App::SteppedMachine& PackedGame::GetMachine() { return m_Running->machine; }
