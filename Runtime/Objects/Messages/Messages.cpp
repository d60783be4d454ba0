#include "Runtime/Objects/Messages/Messages.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Objects/ObjectModelSteps.h"
#include <algorithm>

namespace {
struct Registration {
    MessageDefinition* message;
    ClassID id;
    MessageHandler handler;
};
struct Scripts {
    ClassID id;
    MessageHandler handler;
    bool (*hears)(Object&, const MessageDefinition&);
};
std::vector<Registration> s_Registered;
std::vector<Scripts> s_Scripts;
std::vector<MessageDefinition*> s_Messages;
std::vector<MessageHandler> s_Handlers, s_Active; // s_Active has null for messages that are held back

size_t Cell(const MessageDefinition& message, ClassID id) {
    return size_t(message.index) * MessageDispatchTables::classCount + ClassRegistry::runs[id].first;
}

const Scripts* FindScripts(ClassID id) {
    for (const Scripts& scripts : s_Scripts)
        if (ClassRegistry::IsDerivedFrom(id, scripts.id)) return &scripts;
    return nullptr;
}
} // namespace

namespace MessageDispatchTables {
const MessageHandler* handlers;
size_t classCount;

void Add(MessageDefinition& message, ClassID id, MessageHandler handler) {
    if (message.index < 0) {
        message.index = int(s_Messages.size());
        s_Messages.push_back(&message);
    }
    if (handler) s_Registered.push_back({&message, id, handler});
}

void AddForScripts(ClassID id, MessageHandler handler, bool (*hears)(Object&, const MessageDefinition&)) {
    s_Scripts.push_back({id, handler, hears});
}

void Build(size_t count) {
    classCount = count;
    s_Handlers.assign(s_Messages.size() * classCount, nullptr);
    for (const Scripts& scripts : s_Scripts)
        for (MessageDefinition* message : s_Messages)
            if (message->toScripts) s_Registered.push_back({message, scripts.id, scripts.handler});
    std::erase_if(s_Registered, [](auto& r) { return !ClassRegistry::FindClassInfo(r.id); });
    // Bases come first in the numbering, so a derived class's own handler is written over the inherited one.
    std::stable_sort(s_Registered.begin(), s_Registered.end(), [](auto& a, auto& b) {
        return ClassRegistry::runs[a.id].first < ClassRegistry::runs[b.id].first;
    });
    for (auto& r : s_Registered)
        for (size_t i = 0; i < ClassRegistry::runs[r.id].count; ++i) s_Handlers[Cell(*r.message, r.id) + i] = r.handler;
    s_Active = s_Handlers;
    handlers = s_Active.data();
}

void Clear() {
    for (MessageDefinition* message : s_Messages) message->index = -1;
    s_Messages.clear(), s_Registered.clear(), s_Scripts.clear(), s_Handlers.clear(), s_Active.clear();
}

void SetSupported(const MessageDefinition& message, ClassID id, bool supported) {
    if (message.index >= 0) s_Active[Cell(message, id)] = supported ? s_Handlers[Cell(message, id)] : nullptr;
}

/// For messages that no engine class handles.
MessageHandler FindForScripts(const MessageDefinition& message, ClassID id) {
    const Scripts* scripts = message.toScripts ? FindScripts(id) : nullptr;
    return scripts ? scripts->handler : nullptr;
}

bool IsHandledBy(const MessageDefinition& message, Object& object) {
    const Scripts* scripts = message.toScripts ? FindScripts(object.GetClassID()) : nullptr;
    MessageHandler handler = message.index >= 0 ? s_Handlers[Cell(message, object.GetClassID())]
                             : scripts          ? scripts->handler
                                                : nullptr;
    return handler && (!scripts || handler != scripts->handler || !scripts->hears || scripts->hears(object, message));
}
} // namespace MessageDispatchTables

void SendMessageToObject(Object& object, const MessageCall& call) {
    if (MessageHandler handler = MessageDispatchTables::Find(call.message, object.GetClassID())) handler(&object, call);
}

void SendMessageToAllActiveGameObjects(const MessageCall& call) {
    TempVector<InstanceID> receivers;
    for (GameObject* gameObject : FindObjectsOfClass<GameObject>(true))
        if (gameObject->IsActiveInHierarchy()) receivers.push_back(gameObject->GetInstanceID());
    for (InstanceID id : receivers)
        if (auto* gameObject = DynamicCast<GameObject>(InstanceIDMap::Find(id));
            gameObject && gameObject->IsActiveInHierarchy())
            gameObject->SendMessage(call);
}
