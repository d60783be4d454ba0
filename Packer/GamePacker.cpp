#include "Packer/GamePacker.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/GameManager.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Objects/ManagerSlots.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Settings/BuildSettings.h"
#include <algorithm>
#include <ranges>

static const char* const kSharedAssets = "sharedassets0.assets";

static std::string FileOf(const Object& object, const std::string& level) {
    if (ClassRegistry::IsDerivedFrom(object.GetClassID(), GlobalGameManager::kClassID)) return "mainData";
    const bool isOfLevel = object.GetClassID() == GameObject::kClassID ||
                           ClassRegistry::IsDerivedFrom(object.GetClassID(), Component::kClassID) ||
                           ClassRegistry::IsDerivedFrom(object.GetClassID(), LevelGameManager::kClassID);
    return isOfLevel ? level : kSharedAssets;
}

/// The scene is an inactive object, so that no script wakes here. It is in no file itself: what is below it has no
/// parent there.
static void MakeAsleep(const LevelSource& level, SerializedFileWriter& files, const std::string& file, bool isFirst) {
    const TempVector<InstanceID> before = FindInstanceIDsOfClass(Object::kClassID, true);
    GameObject* scene = GameObject::Create("scene");
    scene->SetActive(false);
    level.make(Wrap<UlmarEngine::Transform>(scene->GetTransform()));
    for (Object* object : FindObjectsOfClass(Object::kClassID, true) | std::views::reverse) { // as they were made
        const bool isOld = std::ranges::binary_search(before, object->GetInstanceID());
        if ((isOld && !isFirst) || object == scene || object == scene->GetTransform()) continue;
        files.Add(FileOf(*object, file), *object);
    }
}

bool PackGame(const std::string& folder, const std::vector<LevelSource>& levels) {
    ObjectModel model(GetPlayerAreas());
    PlayerLoadGlobalManagers(""); // all with their defaults
    GetBuildSettings().version = "4.6.7f1";
    GetBuildSettings().levels.clear();
    for (const LevelSource& level : levels)
        GetBuildSettings().levels.push_back("Assets/Scenes/" + level.name + ".scene");

    SerializedFileWriter files;
    std::vector<std::string> names;
    for (const LevelSource& level : levels) {
        names.push_back(names.empty() ? "mainData" : "level" + std::to_string(names.size() - 1));
        MakeAsleep(level, files, names.back(), names.size() == 1);
    }
    names.push_back(kSharedAssets);

    if (!CreateDirectoryRecursive(folder)) {
        ReportError("The folder %s could not be made", folder.c_str());
        return false;
    }
    return std::ranges::all_of(names, [&](const std::string& name) {
        const SerializedBytes bytes = files.Write(name);
        return WriteBytesToFile(bytes.data(), bytes.size(), folder + "/" + name);
    });
}
