#include "Tests/Player/Game.h"
#include "Packer/GamePacker.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Player/PlayerAreas.h"
#include "ScriptApi/Services/Application.h"
#include "Tests/Player/Witness.h"
#include "Tests/Support/TemporaryFolder.h"
#include <gtest/gtest.h>

GameFolder::GameFolder(const std::vector<std::function<void()>>& levels) {
    std::vector<LevelSource> sources;
    for (const auto& makeLevel : levels)
        sources.push_back({"Scene" + std::to_string(sources.size()), [&](auto&) { makeLevel(); }});
    [[maybe_unused]] static const auto& s_Registered = GetPlayerAreas().emplace_back(Script::RegisterTypes<Witness>);
    PackGame(path + "/Data", sources);
}

PlayedGame::PlayedGame(const std::vector<std::function<void()>>& levels) : m_Folder(levels) {
    EngineParseCommandLine(0, nullptr);
    EngineInitWithoutGraphics(m_Folder.path.c_str());
    EngineInitGraphics();
    EngineLoadFirstLevel();
    EngineUpdateSurfaceSize(320, 480, 1);
    device.TakeCalls();
}

PlayedGame::~PlayedGame() { EngineShutdown(); }

void PlayedGame::Frame(double seconds) {
    machine.time = machine.time + seconds;
    EngineUpdateInputBeforeFrame();
    EngineRunFrame();
}

void PlayedGame::LoadLevel(const char* name, bool additive) {
    ASSERT_TRUE(UlmarEngine::Application::LoadLevelAsync(name, -1, additive, true));
    EXPECT_TRUE(UlmarEngine::Application::isLoadingLevel());
    Frame();
    EXPECT_FALSE(UlmarEngine::Application::isLoadingLevel());
}
