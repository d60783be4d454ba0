#include "Tests/Support/PackedGame.h"
#include "Platform/App/SteppedMachine.h"
#include "Platform/Web/URLConnection.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "ScriptApi/Services/Application.h"
#include "Tests/Support/GLTesting.h"
#include <filesystem>
#include <optional>
#include <unistd.h>

struct PackedGame::Running {
    explicit Running(const Options& options) : screen(options.api, options.width, options.height) {}

    const std::string folder = std::filesystem::temp_directory_path() / ("ulmar-packed-" + std::to_string(getpid()));
    App::SteppedMachine machine;
    GLScreen screen;
    std::optional<ScopedDeviceGLES> device;
    const size_t areaCount = GetPlayerAreas().size();

    ~Running() {
        GetPlayerAreas().resize(areaCount);
        DeleteFileOrDirectory(folder);
    }
};

PackedGame::PackedGame(const std::vector<LevelSource>& levels, Options options) {
    m_Running = std::make_unique<Running>(options);
    if (options.registerScripts) GetPlayerAreas().push_back(options.registerScripts);
    if (!PackGame(m_Running->folder + "/Data", levels)) throw std::runtime_error("the game could not be packed");

    m_Running->device.emplace();
    EngineParseCommandLine(0, nullptr);
    EngineInitWithoutGraphics(m_Running->folder.c_str());
    EngineInitGraphics();
    EngineUpdateSurfaceSize(options.width, options.height, kPortrait);
    SetRenderingSize(options.width, options.height);
    EngineLoadFirstLevel();
}

PackedGame::~PackedGame() { EngineShutdown(); }

void PackedGame::RunFrames(int count, double secondsEach) {
    for (int i = 0; i < count; ++i) {
        GetMachine().time = GetMachine().time + secondsEach;
        Web::PollConnections();
        EngineUpdateInputBeforeFrame();
        EngineRunFrame();
    }
}

void PackedGame::LoadLevel(const char* name, bool additive) {
    UlmarEngine::Application::LoadLevelAsync(name, -1, additive, true);
    RunFrames();
}

uint32_t PackedGame::GetPixel(int x, int y) { return GetScreen().GetPixel(x, y); }
GLScreen& PackedGame::GetScreen() { return m_Running->screen; }
App::SteppedMachine& PackedGame::GetMachine() { return m_Running->machine; }
