#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Threads/Mutex.h"
#include <cstdint>
#include <string>

/// What a message carries: one value, or a list of values.
struct MessageValue {
    enum Kind : int32_t { kEmpty = 1, kInteger, kFloat, kText, kArray };
    int32_t kind = kEmpty;
    int32_t integer = 0;
    float number = 0;
    std::string text; // UTF-8
    std::vector<MessageValue> children = {};
};

struct QueuedMessage {
    std::string objectName; // or its path, which starts at a root object if it begins with "/"
    std::string methodName;
    MessageValue value;
};

/// Messages for scripts from plug-ins, system callbacks and other threads: they wait here for the next frame.
class SendMessageQueue : public Labeled<MemLabel::ScriptManager> {
public:
    void Add(QueuedMessage message); // any thread
    /// Main thread: sends them in their order, with those that their receivers add meanwhile.
    void Deliver();

private:
    Mutex m_Mutex;
    Vector<QueuedMessage, MemLabel::ScriptManager> m_Messages;
};
SendMessageQueue& GetSendMessageQueue();
inline void SendQueuedMessages(SendMessageQueue& queue) { queue.Deliver(); }

/// For plug-ins, from any thread. The texts are copied; null is an empty one.
extern "C" __attribute__((visibility("default"))) void UlmarSendMessage(const char* objectName, const char* methodName,
                                                                        const char* message);
