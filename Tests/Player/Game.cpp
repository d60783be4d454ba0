#include "Tests/Player/Game.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Objects/GameManager.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Scripting/ScriptAsset.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Settings/BuildSettings.h"
#include "ScriptApi/Services/Application.h"
#include <gtest/gtest.h>
#include <ranges>
#include <unistd.h>

static std::string FileOf(const Object& object, const std::string& level) {
    if (object.GetClassID() == ScriptAsset::kClassID) return "sharedassets0.assets";
    return ClassRegistry::IsDerivedFrom(object.GetClassID(), GlobalGameManager::kClassID) ? "mainData" : level;
}

GameFolder::GameFolder(const std::vector<std::function<void()>>& levels)
    : path(testing::TempDir() + "ulmar-game-" + std::to_string(getpid())) {
    CreateDirectoryRecursive(path + "/Data");
    ObjectModel model(GetPlayerAreas());
    PlayerLoadGlobalManagers("");
    GetBuildSettings().levels.clear();
    GetBuildSettings().version = "4.6.7f1";
    SerializedFileWriter files;
    std::vector<std::string> names;
    for (const auto& makeLevel : levels) {
        const TempVector<InstanceID> before = FindInstanceIDsOfClass(Object::kClassID, true);
        makeLevel();
        names.push_back(names.empty() ? "mainData" : "level" + std::to_string(names.size() - 1));
        GetBuildSettings().levels.push_back("Assets/Scenes/Scene" + std::to_string(names.size() - 1) + ".scene");
        for (Object* object : FindObjectsOfClass(Object::kClassID, true) | std::views::reverse) // as they were made
            if (names.size() == 1 || !std::binary_search(before.begin(), before.end(), object->GetInstanceID()))
                files.Add(FileOf(*object, names.back()), *object);
    }
    names.push_back("sharedassets0.assets");
    for (const std::string& name : names) {
        const SerializedBytes bytes = files.Write(name);
        WriteBytesToFile(bytes.data(), bytes.size(), path + "/Data/" + name);
    }
}

GameFolder::~GameFolder() { DeleteFileOrDirectory(path); }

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
