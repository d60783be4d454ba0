#include "Packer/Hints/GameContents.h"
#include "Packer/Hints/PackingHints.h"
#include "Runtime/Core/Text/Compare.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "ScriptApi/EventSystems/EventHandlers.h"
#include <algorithm>
#include <unordered_set>

using namespace UlmarEngine::EventSystems;

/// Messages of the engine whose capital letters are easily mistaken.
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

/// Whether the class has one of these interfaces in C++ that its description doesn't name.
template <class... Interface> static bool LacksInterface(const UlmarEngine::Object& script) {
    return (
        (dynamic_cast<const Interface*>(&script) && !Script::TypeOf<Interface>().IsAssignableFrom(script.GetType())) ||
        ...);
}

static void AddInterfaceHint(const UlmarEngine::Object& script, const std::string& name, PackingHints& hints) {
    if (LacksInterface<IPointerEnterHandler, IPointerExitHandler, IPointerDownHandler, IPointerUpHandler,
                       IPointerClickHandler, IInitializePotentialDragHandler, IBeginDragHandler, IDragHandler,
                       IEndDragHandler, IDropHandler, IScrollHandler, IUpdateSelectedHandler, ISelectHandler,
                       IDeselectHandler, IMoveHandler, ISubmitHandler, ICancelHandler>(script))
        hints.Add(
            "No type.Implements<...>() for each event interface of these scripts, so some events don't reach them",
            name);
}

static void AddSpellingHints(const Script::Type& type, const std::string& name, PackingHints& hints) {
    for (const Script::Method& method : type.methods)
        for (const std::string_view message : kMessages)
            if (method.name != message && ToLower(method.name) == ToLower(message))
                hints.Add("The engine doesn't call these methods, which have other capital letters than its messages",
                          name + "." + std::string(method.name));
}

static void AddFieldHints(const Script::Type& type, const std::string& name, PackingHints& hints) {
    const auto& stored = ScriptClassCache::Of(type).fields.GetSerializationCommandList().all;
    for (const Script::Field& field : type.fields)
        if (!field.Attribute<Script::NonSerialized>() && !field.Attribute<Script::Private>() &&
            std::ranges::none_of(stored, [&](const SerializationCommand& each) { return each.field == &field; }))
            hints.Add("No file can hold the type of these fields, so they aren't stored",
                      name + "." + std::string(field.name));
}

/// The engine passes over in silence what a script's description lacks.
void AddDescriptionHints(const GameContents& game, PackingHints& hints) {
    std::unordered_set<const Script::Type*> examined;
    for (ScriptBehaviour* behaviour : game.Find<ScriptBehaviour>()) {
        const UlmarEngine::Object* script = GetManagedWrapperForObject(behaviour);
        if (!script || !examined.insert(&script->GetType()).second) continue;
        const Script::Type& type = script->GetType();
        if (type.name.starts_with("UlmarEngine.")) continue;
        const std::string name(type.ShortName());
        AddInterfaceHint(*script, name, hints);
        AddSpellingHints(type, name, hints);
        AddFieldHints(type, name, hints);
    }
}
