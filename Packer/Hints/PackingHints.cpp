#include "Packer/PackingHints.h"
#include "Packer/DescriptionHints.h"
#include "Packer/ReferenceCollector.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animation/Legacy/Animation.h"
#include "Runtime/Animator/Animator.h"
#include "Runtime/Animator/Assets/RuntimeAnimatorController.h"
#include "Runtime/Audio/AudioListener.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/GUI/GUIElement.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/GameObjectOf.h"
#include "Runtime/Physics/CharacterController.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/UI/Canvas.h"
#include "ScriptApi/EventSystems/EventHandlers.h"
#include "ScriptApi/EventSystems/EventSystem.h"
#include "ScriptApi/UI/Controls/Selectable.h"
#include "ScriptApi/UI/Text/Text.h"
#include "ScriptCore/TypeList.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Text/UILabel.h"
#include <algorithm>
#include <ranges>
#include <utility>

namespace Api = UlmarEngine;
namespace Brix = UlmarEngine::Brix;
using namespace UlmarEngine::EventSystems;

template <class... T> static bool Is(Object& object) { return (DynamicCast<T>(&object) || ...); }
template <class T> static bool IsScript(Object& object) {
    return DynamicCast<ScriptBehaviour>(&object) && dynamic_cast<T*>(GetManagedWrapperForObject(&object));
}

/// What some objects need from another one, which may lie in any level, since objects can live on.
struct Need {
    std::string_view hint;
    bool (*isAnsweredBy)(Object&);
};
constexpr Need kCamera{"No camera in the game, so these objects aren't seen", Is<Camera>};
constexpr Need kListener{"No \"AudioListener\" in the game, so these sounds aren't heard", Is<AudioListener>};
constexpr Need kCanvas{"No canvas in the game, so these texts and images aren't shown", Is<::UI::Canvas>};
constexpr Need kEventSystem{"No event system in the game, so these objects answer to no press", IsScript<EventSystem>};
constexpr Need kUICamera{"No UICamera in the game, so these buttons answer to no press", IsScript<Brix::UICamera>};
constexpr Need kBody{"No \"Rigidbody\" in the game, so these scripts hear of no contact",
                     Is<Rigidbody, CharacterController>};
constexpr Need kBody2D{"No \"Rigidbody2D\" in the game, so these scripts hear of no contact", Is<Rigidbody2D>};

/// An empty name stands for the atlas's first picture.
static bool HasPicture(const Brix::UISprite& sprite) {
    return sprite.atlas() && (sprite.spriteName() == "" || sprite.atlas()->GetSprite(sprite.spriteName()));
}

/// On the object or below it, where a body has its colliders.
template <class T> static bool HasBelow(const GameObject& gameObject) {
    Vector<Component*> found;
    gameObject.CollectComponentsInHierarchy(true, T::kClassID, found);
    return !found.empty();
}

static bool HearsAny(const Script::Type& type, std::initializer_list<const char*> messages) {
    return std::ranges::any_of(messages, [&](const char* name) { return type.FindMethod(name); });
}

/// The paths of all objects below one, as clips have them.
static void CollectPaths(const Transform& from, const std::string& path, std::unordered_set<uint32_t>& paths) {
    paths.insert(CRC32Name(path));
    for (size_t i = 0; i < from.GetChildCount(); ++i) {
        const Transform& child = *from.GetChild(i);
        CollectPaths(child, (path.empty() ? "" : path + "/") + child.GetGameObject()->GetName(), paths);
    }
}

static bool MovesOnly(const std::unordered_set<uint32_t>& paths, const AnimationClip& clip) {
    const auto isThere = [&](const auto& curve) { return paths.contains(CRC32Name(curve.path)); };
    const ClipCurves& curves = clip.curves;
    return std::ranges::all_of(curves.positions, isThere) && std::ranges::all_of(curves.rotations, isThere) &&
           std::ranges::all_of(curves.scales, isThere) && std::ranges::all_of(curves.floats, isThere) &&
           std::ranges::all_of(clip.bindingConstant.genericBindings,
                               [&](const GenericBinding& binding) { return paths.contains(binding.path); });
}

void PackingHints::Add(std::string_view hint, std::string name) { m_Names[hint].insert(std::move(name)); }

void PackingHints::Print() {
    for (const auto& [clip, name] : m_ClipsWithoutObject)
        if (!name.empty()) Add("No object at some path that these clips animate, so it doesn't move", name);
    constexpr size_t kShownNames = 4;
    for (const auto& [hint, names] : m_Names) {
        if (m_Answered.contains(hint)) continue;
        std::string list;
        for (const std::string& name : names | std::views::take(kShownNames)) list += (list.empty() ? "" : ", ") + name;
        if (names.size() > kShownNames) list += " and " + std::to_string(names.size() - kShownNames) + " more";
        PrintToConsole("Hint: %s: %s\n", std::string(hint).c_str(), list.c_str());
    }
}

void PackingHints::Examine(Object& object) {
    for (const Need& need : {kCamera, kListener, kCanvas, kEventSystem, kUICamera, kBody, kBody2D})
        if (need.isAnsweredBy(object)) m_Answered.insert(need.hint);
    if (Is<Renderer>(object)) Add(kCamera.hint, object.GetName());
    if (Is<AudioSource>(object)) Add(kListener.hint, object.GetName());
    if (const auto* clip = DynamicCast<AnimationClip>(&object)) ExamineClip(*clip);
    if (Is<Animation, Animator>(object)) ExamineAnimated(static_cast<Component&>(object));
    if (auto* script = DynamicCast<ScriptBehaviour>(&object)) ExamineScript(*script);
}

void PackingHints::ExamineClip(const AnimationClip& clip) {
    if (clip.events.empty()) return;
    const std::vector<const Script::Type*> types = Script::GetAllTypes();
    for (const AnimationEvent& event : clip.events)
        if (std::ranges::none_of(types, [&](auto* type) { return type->FindMethod(event.functionName); }))
            Add("No script describes the method that these clips' events call",
                std::string(clip.GetName()) + " (" + event.functionName.c_str() + ")");
}

void PackingHints::ExamineAnimated(Component& player) {
    ReferenceCollector references;
    references.Visit(player);
    if (auto* animator = DynamicCast<Animator>(&player))
        if (RuntimeAnimatorController* controller = animator->GetRuntimeAnimatorController())
            references.Visit(*controller);
    std::unordered_set<uint32_t> paths;
    CollectPaths(*player.GetGameObject()->GetTransform(), "", paths);
    for (const InstanceID id : references.found)
        if (const auto* clip = DynamicCast<AnimationClip>(PPtrToObject(id))) {
            const std::string name = std::string(clip->GetName()) + " (on " + player.GetGameObject()->GetName() + ")";
            std::string& misfit = m_ClipsWithoutObject.try_emplace(id, name).first->second;
            if (MovesOnly(paths, *clip)) misfit = ""; // the others may lack it on purpose, such as a monk the sword
        }
}

void PackingHints::ExamineScript(ScriptBehaviour& behaviour) {
    Api::Object* script = GetManagedWrapperForObject(&behaviour);
    if (!script) return;
    const Script::Type& type = script->GetType();
    if (m_ExaminedTypes.insert(&type).second) ExamineDescription(*script, *this);

    const GameObject* owner = behaviour.GetGameObject();
    if (!owner) return;
    const std::string name = owner->GetName();
    if (const auto* text = dynamic_cast<Api::UI::Text*>(script); text && !text->font())
        Add("No font, so these texts aren't shown", name);
    if (const auto* label = dynamic_cast<Brix::UILabel*>(script); label && !label->ambigiousFont())
        Add("No font, so these texts aren't shown", name);
    if (const auto* sprite = dynamic_cast<Brix::UISprite*>(script); sprite && !HasPicture(*sprite))
        Add("No picture of that name in an atlas, so these sprites aren't shown",
            name + " (" + sprite->spriteName().Utf8() + ")");
    if (IsScript<Api::UI::Graphic>(behaviour)) Add(kCanvas.hint, name);
    const auto* control = dynamic_cast<Api::UI::Selectable*>(script);
    const bool isOnlyShown = control && !control->interactable(); // such as a slider that shows the hero's health
    if (!isOnlyShown && (IsScript<IPointerDownHandler>(behaviour) || IsScript<IPointerClickHandler>(behaviour)))
        Add(kEventSystem.hint, name);
    if (IsScript<Brix::UIButton>(behaviour)) Add(kUICamera.hint, name);

    const bool has3D = HasBelow<Collider>(*owner), has2D = HasBelow<Collider2D>(*owner);
    const bool isTouched = has3D || has2D || owner->FindComponent<GUIElement>();
    if (!isTouched && (IsScript<Brix::UIButton>(behaviour) ||
                       HearsAny(type, {"OnMouseDown", "OnMouseUp", "OnMouseClick", "OnMouseDrag", "OnMouseEnter"})))
        Add("No collider, so these objects can't be pressed", name);
    if (HearsAny(type, {"OnTriggerEnter", "OnTriggerStay", "OnTriggerExit", "OnCollisionEnter", "OnCollisionStay",
                        "OnCollisionExit"}))
        Add(has3D ? kBody.hint : "No collider, so the scripts of these objects hear of no contact", name);
    if (HearsAny(type, {"OnTriggerEnter2D", "OnTriggerStay2D", "OnTriggerExit2D", "OnCollisionEnter2D",
                        "OnCollisionStay2D", "OnCollisionExit2D"}))
        Add(has2D ? kBody2D.hint : "No 2D collider, so the scripts of these objects hear of no contact", name);
}
