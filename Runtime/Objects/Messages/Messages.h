#pragma once
#include "Runtime/Objects/Object.h"

struct MessageDefinition {
    const char* name;
    bool toScripts;                  // scripts with a method of that name get it too
    const char* scriptParameterType; // script type that an int is converted to, such as "NetworkPlayer", or null
    int index = -1;                  // in the dispatch tables; -1 if no engine class handles the message
};

/// A message with its value, in the form that suits handlers of any message, such as the scripts'.
struct MessageCall {
    const MessageDefinition& message;
    int kind; // a MessageKind, or the class ID of the object that value points to
    const void* value;
    template <class P> const P& Get() const { return *static_cast<const P*>(value); }
};
enum MessageKind : int {
    kNoMessageData = 0,
    kIntMessage = 100000,
    kBoolMessage = 100001,
    kFloatMessage = 100002,
    kScriptObjectMessage = 100003,
    kContactMessage = 100004, // a contact, which scripts get as a class of their own
    kVectorMessage = 100005,
    kRecordMessage = 100006, // a pointer to a record that scripts can't read
    kContact2DMessage = 100007
};

/// A message is declared with the type of what it carries, and sent like a call:
///     inline constinit Message<int> kOnTransformChanged("OnTransformChanged");
///     gameObject->SendMessage(kOnTransformChanged(mask));
template <class... P> struct Message : MessageDefinition {
    static_assert(sizeof...(P) <= 1, "a message carries one value, or a pointer to a record");
    constexpr explicit Message(const char* name, bool toScripts = false, const char* scriptParameterType = nullptr)
        : MessageDefinition{name, toScripts, scriptParameterType} {}
    MessageCall operator()(const P&... value) const;
};
constexpr bool kToScripts = true;

/// Delivers to this one object, if its class handles the message.
void SendMessageToObject(Object& object, const MessageCall& call);
/// Delivers to every game object that still exists and is active when its turn comes.
void SendMessageToAllActiveGameObjects(const MessageCall& call);

using MessageHandler = void (*)(Object*, const MessageCall&);

/// Which class handles which message, and how.
namespace MessageDispatchTables {
void Add(MessageDefinition& message, ClassID id, MessageHandler handler);
/// The scripts' class gets every message marked toScripts; hears tells whether this one object has a method for it.
void AddForScripts(ClassID id, MessageHandler handler, bool (*hears)(Object&, const MessageDefinition&) = nullptr);
bool IsHandledBy(const MessageDefinition& message, Object& object); // true also while SetSupported holds it back
/// Holds messages back from the objects of exactly this class, and lets them through again.
void SetSupported(const MessageDefinition& message, ClassID id, bool supported);

extern const MessageHandler* handlers; // one row per message, indexed by the registry's class numbers
extern size_t classCount;
MessageHandler FindForScripts(const MessageDefinition& message, ClassID id);
inline MessageHandler Find(const MessageDefinition& message, ClassID id) {
    return message.index >= 0 ? handlers[size_t(message.index) * classCount + ClassRegistry::runs[id].first]
                              : FindForScripts(message, id);
}
} // namespace MessageDispatchTables

/// Belongs into an area's registration function. Derived classes inherit the handler:
///     AddClassMessageHandler<Light, &Light::TransformChanged>(kOnTransformChanged);
template <class T, auto method, class... P> void AddClassMessageHandler(Message<P...>& message) {
    MessageDispatchTables::Add(message, T::kClassID, [](Object* object, const MessageCall& call) {
        (static_cast<T*>(object)->*method)(*static_cast<const P*>(call.value)...);
    });
}

#include "Runtime/Objects/Messages/MessageKinds.h"
