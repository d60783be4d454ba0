// What the player could not load, or would load as something else, is reported while the game is packed.
#include "Packer/GamePacker.h"
#include "Packer/PackedFiles.h"
#include "Packer/ReferenceCollector.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/GameObjectOf.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/Managers/TagManager.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptClass.h"
#include "ScriptCore/StackTrace.h"
#include <algorithm>

/// Reports what a level's function has put where it isn't stored. `before` are the objects that were there already.
void PackedFiles::CheckScene(const GameObject& scene, const LevelSource& level, std::span<const InstanceID> before) {
    if (scene.GetComponents().size() > 1)
        ReportError("The scene of the level \"%s\" has a component of its own, which would be lost. "
                    "Give it a game object: Place(scene, \"Game\").",
                    level.name.c_str());
    for (size_t i = 0; i < scene.GetTransform()->GetChildCount(); ++i)
        if (GameObject& child = *scene.GetTransform()->GetChild(i)->GetGameObject();
            std::ranges::binary_search(before, child.GetInstanceID()))
            ReportError("\"%s\" was made for an earlier level, and would be missing in \"%s\". "
                        "Place a copy there: Instantiate(it).",
                        child.GetName(), level.name.c_str());
}

/// Objects keep the numbers of their tag and layer, and the last level to set the names sets them for all.
void PackedFiles::CheckTagsAndLayers(const LevelSource& level) {
    std::vector<std::string> names;
    for (int layer = 0; layer < TagManager::kLayerCount; ++layer) names.push_back(GetTagManager().NameOfLayer(layer));
    for (int tag = TagManager::kFirstOwnTag; !GetTagManager().NameOfTag(tag).empty(); ++tag)
        names.emplace_back(GetTagManager().NameOfTag(tag));
    for (size_t i = 0; i < m_TagsAndLayers.size(); ++i)
        if (const std::string& former = m_TagsAndLayers[i];
            !former.empty() && (i >= names.size() || names[i] != former))
            ReportError("The level \"%s\" takes away the tag or layer \"%s\", which an earlier level has named. "
                        "Name those of all levels in the first.",
                        level.name.c_str(), former.c_str());
    m_TagsAndLayers = std::move(names);
}

/// Warns of described fields that have no stored form: in the player, they have their first values again. Packing goes
/// on, since the level may have changed none of them.
void PackedFiles::CheckFields(const Script::Type& type, const SerializationCommandList& stored) {
    if (type.name.starts_with("UlmarEngine.") || !m_CheckedTypes.insert(&type).second) return;
    for (const Script::Field& field : type.fields) {
        if (field.Attribute<Script::NonSerialized>() || field.Attribute<Script::Private>()) continue;
        const auto command = std::ranges::find(stored.all, &field, &SerializationCommand::field);
        if (command == stored.all.end())
            ReportWarning(
                "The field \"%s\" of %s can't be stored: its type is %s. Docs/Concepts.md lists those that can. "
                "If the level needn't store it, describe it as NonSerialized().",
                std::string(field.name).c_str(), type.name.c_str(), Script::Demangled(field.type->id->name()).c_str());
        else if (command->form == SerializationCommand::Struct)
            CheckFields(*command->type, *command->fields);
    }
    if (type.base) CheckFields(*type.base, stored);
}

/// The player finds script classes by name, so it must know them before it reads a level.
void PackedFiles::CheckScript(Object& object) {
    auto* behaviour = DynamicCast<ScriptBehaviour>(&object);
    const Script::Type* type = behaviour ? behaviour->GetScriptClass() : nullptr;
    if (!type) return;
    CheckFields(*type, ScriptClassCache::Of(*type).fields.GetSerializationCommandList());
    if (!m_KnownScripts.insert(type).second) return;
    ReportError("The player won't know the script class %s. Tell it, and the packing tool too, before all else: "
                "GetPlayerAreas().push_back(RegisterTypes<%s>);",
                type->name.c_str(), std::string(type->ShortName()).c_str());
}

static std::string GetNameOf(Object& object) {
    const GameObject* owner = GameObjectOf(&object);
    return owner ? owner->GetName() : object.GetName();
}

/// Reports a reference that the player would read as null.
void PackedFiles::CheckIsStored(InstanceID referred, Object& from) const {
    if (!referred || m_Assets.contains(referred)) return;
    if (DynamicCast<Transform>(&from) || DynamicCast<GameObject>(&from)) return; // the roots' parent isn't stored
    Object* object = PPtrToObject(referred);
    if (object && DynamicCast<GameManager>(object)) return;
    const std::string referredText =
        object ? "the " + std::string(object->GetClassName()) + " \"" + GetNameOf(*object) + "\", which is never stored"
               : "an object that has been destroyed";
    ReportError("The %s of \"%s\" refers to %s.", from.GetClassName(), GetNameOf(from).c_str(), referredText.c_str());
}

/// Reports a reference to a level's object from outside that level: the player would load a second copy, which is never
/// shown.
void PackedFiles::CheckReference(InstanceID referred, Object& from) const {
    const auto other = m_LevelOf.find(referred), own = m_LevelOf.find(from.GetInstanceID());
    if (other == m_LevelOf.end()) return CheckIsStored(referred, from);
    const bool isInLevel = own != m_LevelOf.end();
    if (isInLevel && own->second == other->second) return;
    const std::string place = isInLevel ? "in the level \"" + own->second->name + "\"," : "which is in no level,";
    ReportError("\"%s\", %s refers to \"%s\" in the level \"%s\". Only that level can: let a script find it there.",
                GetNameOf(from).c_str(), place.c_str(), GetNameOf(*InstanceIDMap::Find(referred)).c_str(),
                other->second->name.c_str());
}

void PackedFiles::CheckReferences() {
    ReferenceCollector references;
    for (InstanceID id : FindInstanceIDsOfClass(Object::kClassID, true)) {
        if (!m_LevelOf.contains(id) && !m_Assets.contains(id)) continue;
        Object& object = *InstanceIDMap::Find(id);
        references.Visit(object);
        for (InstanceID referred : std::exchange(references.found, {})) CheckReference(referred, object);
    }
}
