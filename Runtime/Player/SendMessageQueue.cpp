#include "Runtime/Player/SendMessageQueue.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Objects/FindGameObjects.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include "ScriptCore/List.h"
#include <cassert>

constexpr int kDeepestValue = 10; // what is nested deeper becomes null

static Script::Value MakeScriptValue(const MessageValue& value, int depth = 0) {
    if (depth > kDeepestValue) return {};
    switch (value.kind) {
    case MessageValue::kInteger: return value.integer;
    case MessageValue::kFloat: return value.number;
    case MessageValue::kText: return Script::String(value.text);
    case MessageValue::kArray: {
        Script::Array<Script::Value> elements(int(value.children.size()));
        for (size_t i = 0; i < value.children.size(); ++i)
            elements[int(i)] = MakeScriptValue(value.children[i], depth + 1);
        return elements;
    }
    }
    return {};
}

static void Send(const QueuedMessage& message) {
    Transform* transform = GameObjectFindByPath(message.objectName);
    if (!transform) return PrintToConsole("SendMessage: object %s not found!\n", message.objectName.c_str());
    if (!SendScriptMessage(*transform->GetGameObject(), message.methodName, MakeScriptValue(message.value)))
        PrintToConsole("SendMessage: object %s does not have receiver for function %s!\n", message.objectName.c_str(),
                       message.methodName.c_str());
}

void SendMessageQueue::Add(QueuedMessage message) {
    AutoLock lock(m_Mutex);
    m_Messages.push_back(std::move(message));
}

void SendMessageQueue::Deliver() {
    assert(IsMainThread());
    AutoLock lock(m_Mutex);
    // Indexed and moved out, as a receiver may add messages.
    for (size_t i = 0; i < m_Messages.size(); ++i) Send(QueuedMessage(std::move(m_Messages[i])));
    m_Messages.clear();
}

SendMessageQueue& GetSendMessageQueue() {
    static SendMessageQueue& queue = *new SendMessageQueue; // never destroyed: other threads may send until the end
    return queue;
}

void UlmarSendMessage(const char* objectName, const char* methodName, const char* message) {
    auto textOf = [](const char* text) { return std::string(text ? text : ""); };
    GetSendMessageQueue().Add({textOf(objectName),
                               textOf(methodName),
                               {.kind = MessageValue::kText, .integer = -1, .number = -1, .text = textOf(message)}});
}
