#include "Packer/PackingHints.h"
#include "Packer/ReferenceCollector.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animation/Legacy/Animation.h"
#include "Runtime/Animator/Animator.h"
#include "Runtime/Animator/Assets/RuntimeAnimatorController.h"
#include "Runtime/Audio/AudioListener.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/GUI/GUIElement.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Compare.h"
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
#include "ScriptApi/UI/Text/Text.h"
#include "ScriptCore/TypeList.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Text/UILabel.h"
#include <algorithm>
#include <utility>

namespace Api = UlmarEngine;
namespace Brix = UlmarEngine::Brix;
using namespace UlmarEngine::EventSystems;

constexpr char kNoBody[] = "No \"Rigidbody\" in the game, so these scripts hear of no contact";
constexpr char kNoBody2D[] = "No \"Rigidbody2D\" in the game, so these scripts hear of no contact";

/// What the engine calls by itself, as far as its capital letters are easily mistaken.
constexpr std::string_view kMessages[] = {"Awake",
                                          "Start",
                                          "Update",
                                          "FixedUpdate",
                                          "LateUpdate",
                                          "OnEnable",
                                          "OnDisable",
                                          "OnDestroy",
                                          "OnGUI",
                                          "OnMouseDown",
                                          "OnMouseUp",
                                          "OnMouseClick",
                                          "OnMouseDrag",
                                          "OnMouseEnter",
                                          "OnMouseOver",
                                          "OnMouseExit",
                                          "OnTriggerEnter",
                                          "OnTriggerStay",
                                          "OnTriggerExit",
                                          "OnTriggerEnter2D",
                                          "OnTriggerStay2D",
                                          "OnTriggerExit2D",
                                          "OnCollisionEnter",
                                          "OnCollisionStay",
                                          "OnCollisionExit",
                                          "OnCollisionEnter2D",
                                          "OnCollisionStay2D",
                                          "OnCollisionExit2D",
                                          "OnLevelWasLoaded",
                                          "OnApplicationPause",
                                          "OnApplicationFocus",
                                          "OnApplicationQuit"};

template <class T> static bool HasAny(std::span<Object* const> objects) {
    return std::ranges::any_of(objects, [](Object* object) { return DynamicCast<T>(object) != nullptr; });
}
template <class T> static bool HasAnyScript(std::span<Object* const> objects) {
    return std::ranges::any_of(objects, [](Object* object) {
        return DynamicCast<ScriptBehaviour>(object) && dynamic_cast<T*>(GetManagedWrapperForObject(object));
    });
}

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

/// Whether the class has one of these interfaces in C++ that its description doesn't name.
template <class... Interface> static bool LacksInterface(const Api::Object& script) {
    return (
        (dynamic_cast<const Interface*>(&script) && !Script::TypeOf<Interface>().IsAssignableFrom(script.GetType())) ||
        ...);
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

void PackingHints::Add(const char* hint, std::string name) {
    std::vector<std::string>& names = m_Names[hint];
    if (std::ranges::find(names, name) == names.end()) names.push_back(std::move(name));
}

void PackingHints::Print() const {
    constexpr size_t kShownNames = 4;
    for (const auto& [hint, names] : m_Names) {
        if ((hint == kNoBody && m_HasBody) || (hint == kNoBody2D && m_HasBody2D)) continue;
        std::string list;
        for (size_t i = 0; i < std::min(names.size(), kShownNames); ++i) list += (i ? ", " : "") + names[i];
        if (names.size() > kShownNames) list += " and " + std::to_string(names.size() - kShownNames) + " more";
        PrintToConsole("Hint: %s: %s\n", hint.c_str(), list.c_str());
    }
}

void PackingHints::Examine(const std::string& level, std::span<Object* const> levelObjects,
                           std::span<Object* const> assets) {
    ExamineLevel(level, levelObjects);
    for (const auto objects : {levelObjects, assets}) {
        m_HasBody |= HasAny<Rigidbody>(objects) || HasAny<CharacterController>(objects);
        m_HasBody2D |= HasAny<Rigidbody2D>(objects);
    }
    for (const auto objects : {levelObjects, assets})
        for (Object* object : objects)
            if (DynamicCast<Animation>(object) || DynamicCast<Animator>(object))
                ExamineAnimated(*static_cast<Component*>(object));
    for (Object* object : levelObjects)
        if (auto* script = DynamicCast<ScriptBehaviour>(object)) ExamineScript(*script, true);
    for (Object* asset : assets) {
        ExamineClip(*asset);
        if (auto* script = DynamicCast<ScriptBehaviour>(asset)) ExamineScript(*script, false);
    }
}

void PackingHints::ExamineLevel(const std::string& level, std::span<Object* const> objects) {
    const bool isFirst = !std::exchange(m_HasLevel, true);
    if (!HasAny<Camera>(objects)) {
        // A later level may be added to another, or be seen by a camera that lives on.
        if (isFirst) Add("No camera in the first level, so nothing but its canvases is seen", level);
        return;
    }
    if (HasAny<AudioSource>(objects) && !HasAny<AudioListener>(objects))
        Add("No \"AudioListener\" in these levels, so their sounds aren't heard", level);
    if ((HasAnyScript<IPointerDownHandler>(objects) || HasAnyScript<IPointerClickHandler>(objects)) &&
        !HasAnyScript<EventSystem>(objects))
        Add("No event system in these levels, so their canvases answer to no press", level);
    if (HasAnyScript<Brix::UIButton>(objects) && !HasAnyScript<Brix::UICamera>(objects))
        Add("No UICamera in these levels, so their buttons answer to no press", level);
}

void PackingHints::ExamineClip(Object& asset) {
    const auto* clip = DynamicCast<AnimationClip>(&asset);
    if (!clip || clip->events.empty()) return;
    const std::vector<const Script::Type*> types = Script::GetAllTypes();
    for (const AnimationEvent& event : clip->events)
        if (std::ranges::none_of(types, [&](auto* type) { return type->FindMethod(event.functionName); }))
            Add("No script describes the method that these clips' events call",
                std::string(clip->GetName()) + " (" + event.functionName.c_str() + ")");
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
        if (const auto* clip = DynamicCast<AnimationClip>(PPtrToObject(id)); clip && !MovesOnly(paths, *clip))
            Add("No object at some path that these clips animate, so it doesn't move",
                std::string(clip->GetName()) + " (on " + player.GetGameObject()->GetName() + ")");
}

void PackingHints::ExamineScript(ScriptBehaviour& behaviour, bool isInLevel) {
    Api::Object* script = GetManagedWrapperForObject(&behaviour);
    if (!script) return;
    const Script::Type& type = script->GetType();
    ExamineDescription(type);
    if (LacksInterface<IPointerEnterHandler, IPointerExitHandler, IPointerDownHandler, IPointerUpHandler,
                       IPointerClickHandler, IInitializePotentialDragHandler, IBeginDragHandler, IDragHandler,
                       IEndDragHandler, IDropHandler, IScrollHandler, IUpdateSelectedHandler, ISelectHandler,
                       IDeselectHandler, IMoveHandler, ISubmitHandler, ICancelHandler>(*script))
        Add("No type.Implements<...>() for each event interface of these scripts, so some events don't reach them",
            std::string(type.ShortName()));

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
    if (isInLevel && dynamic_cast<Api::UI::Graphic*>(script) && !owner->FindComponentInParents(::UI::Canvas::kClassID))
        Add("No canvas above these texts and images, so they aren't shown", name);

    const bool has3D = HasBelow<Collider>(*owner), has2D = HasBelow<Collider2D>(*owner);
    const bool isTouched = has3D || has2D || owner->FindComponent<GUIElement>();
    if (!isTouched && (dynamic_cast<Brix::UIButton*>(script) ||
                       HearsAny(type, {"OnMouseDown", "OnMouseUp", "OnMouseClick", "OnMouseDrag", "OnMouseEnter"})))
        Add("No collider, so these objects can't be pressed", name);
    if (HearsAny(type, {"OnTriggerEnter", "OnTriggerStay", "OnTriggerExit", "OnCollisionEnter", "OnCollisionStay",
                        "OnCollisionExit"}))
        Add(has3D ? kNoBody : "No collider, so the scripts of these objects hear of no contact", name);
    if (HearsAny(type, {"OnTriggerEnter2D", "OnTriggerStay2D", "OnTriggerExit2D", "OnCollisionEnter2D",
                        "OnCollisionStay2D", "OnCollisionExit2D"}))
        Add(has2D ? kNoBody2D : "No 2D collider, so the scripts of these objects hear of no contact", name);
}

void PackingHints::ExamineDescription(const Script::Type& type) {
    if (type.name.starts_with("UlmarEngine.") || !m_ExaminedTypes.insert(&type).second) return;
    const std::string owner = std::string(type.ShortName()) + ".";
    for (const Script::Method& method : type.methods)
        for (const std::string_view message : kMessages)
            if (method.name != message && ToLower(method.name) == ToLower(message))
                Add("The engine doesn't call these methods, which have other capital letters than its messages",
                    owner + std::string(method.name));
    const auto& stored = ScriptClassCache::Of(type).fields.GetSerializationCommandList().all;
    for (const Script::Field& field : type.fields)
        if (!field.Attribute<Script::NonSerialized>() && !field.Attribute<Script::Private>() &&
            std::ranges::none_of(stored, [&](const SerializationCommand& each) { return each.field == &field; }))
            Add("No file can hold the type of these fields, so they aren't stored", owner + std::string(field.name));
}
