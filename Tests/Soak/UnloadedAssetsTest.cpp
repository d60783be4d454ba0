// Unloads assets while a level uses them, like a bundle that is unloaded with all its objects.
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Samples/Levels/SampleLevels.h"
#include "ScriptApi/Object/GameObject.h"
#include "Tests/Soak/SampleInShell.h"
#include "Tests/Soak/Soak.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

namespace Api = UlmarEngine;

static void UnloadAssetsOfAllLevels() {
    PersistentManager& files = GetPersistentManager();
    for (size_t level = 0; level < GetSampleLevels().size(); ++level) {
        const std::string path = "sharedassets" + std::to_string(level) + ".assets";
        for (InstanceID id : files.CollectLoadedObjectsOfFile(path))
            if (Object* asset = InstanceIDMap::Find(id)) DeleteObjectUnlocked(*asset);
        files.ForgetFileInstanceIDs(path);
    }
}

static void CloneEverything() {
    for (const Api::Ref<Api::Object>& object : Api::Object::FindObjectsOfType(&Script::TypeOf<Api::GameObject>()))
        if (object) Api::Object::Instantiate(object);
}

TEST(UnloadedAssets, LeaveTheGameRunning) {
    constexpr int kFramesToComeAlive = 5;
    for (const LevelSource& level : GetSampleLevels()) {
        if (level.name != "Office" && !ChooseLength(false, true)) continue;
        SCOPED_TRACE(level.name);
        PlayInChild([&] {
            SampleInShell game({.level = level.name});
            SkipDrawCalls();
            game.RunFrames(kFramesToComeAlive);
            UnloadAssetsOfAllLevels();
            game.RunFrames(kFramesToComeAlive);
            CloneEverything();
            game.RunFrames(kFramesToComeAlive);
            game.LoadLevel(level.name);
            TakeReports(); // from scripts whose assets are missing
            game.RunFrames(kFramesToComeAlive);
        });
    }
}
