#include "Runtime/Objects/MessageTables.h"
#include <algorithm>

namespace {
struct Registration {
    MessageDefinition* message;
    ClassID id;
    MessageHandler handler;
};
std::vector<Registration> s_Registered;
std::vector<std::pair<ClassID, MessageHandler>> s_ForScripts;
std::vector<MessageDefinition*> s_Messages;
std::vector<MessageHandler> s_Handlers, s_Active; // message x class, classes in the registry's numbering
size_t s_ClassCount;

size_t Cell(const MessageDefinition& message, ClassID id) {
    return size_t(message.index) * s_ClassCount + ClassRegistry::runs[id].first;
}
} // namespace

namespace MessageTable {
void Add(MessageDefinition& message, ClassID id, MessageHandler handler) {
    if (message.index < 0) {
        message.index = int(s_Messages.size());
        s_Messages.push_back(&message);
    }
    if (handler) s_Registered.push_back({&message, id, handler});
}
void AddForScripts(ClassID id, MessageHandler handler) { s_ForScripts.push_back({id, handler}); }

void Build(size_t classCount) {
    s_ClassCount = classCount;
    s_Handlers.assign(s_Messages.size() * classCount, nullptr);
    for (auto [id, handler] : s_ForScripts)
        for (MessageDefinition* message : s_Messages)
            if (message->toScripts) s_Registered.push_back({message, id, handler});
    // Bases come first in the numbering, so a derived class's own handler is written over the inherited one.
    std::stable_sort(s_Registered.begin(), s_Registered.end(), [](auto& a, auto& b) {
        return ClassRegistry::runs[a.id].first < ClassRegistry::runs[b.id].first;
    });
    for (auto& r : s_Registered)
        for (size_t i = 0; i < ClassRegistry::runs[r.id].count; ++i) s_Handlers[Cell(*r.message, r.id) + i] = r.handler;
    s_Active = s_Handlers;
}

void Clear() {
    for (MessageDefinition* message : s_Messages) message->index = -1;
    s_Messages.clear(), s_Registered.clear(), s_ForScripts.clear(), s_Handlers.clear(), s_Active.clear();
}

void SetEnabled(const MessageDefinition& message, ClassID id, bool enabled) {
    if (message.index >= 0) s_Active[Cell(message, id)] = enabled ? s_Handlers[Cell(message, id)] : nullptr;
}
MessageHandler Find(const MessageDefinition& message, ClassID id) {
    return message.index < 0 || s_Active.empty() ? nullptr : s_Active[Cell(message, id)];
}
} // namespace MessageTable
