#pragma once
#include "Runtime/Objects/Messages.h"
#include "Runtime/Serialize/Script/SerializationCommands.h"
#include "ScriptCore/Type.h"
#include <unordered_map>

class ScriptBehaviour;

/// The methods that the engine calls on script components by itself, beside messages.
enum class ScriptMethod { Awake, OnEnable, Main, Start, FixedUpdate, Update, LateUpdate, OnDisable, OnDestroy, Count };

/// Another area that calls script methods, such as the GUI, which calls OnGUI. It hears when a behaviour whose class
/// has the method joins its managers and when it leaves them.
struct ScriptMethodCaller {
    const char* method;
    void (*joined)(ScriptBehaviour& behaviour);
    void (*left)(ScriptBehaviour& behaviour);
};
void AddScriptMethodCaller(const ScriptMethodCaller& caller); // in the area's function

/// What the engine knows of a script class, worked out once.
class ScriptClassCache : public Labeled<MemLabel::ScriptRuntime> {
public:
    static const ScriptClassCache& Of(const Script::Type& type); // on any thread

    const Script::Type& type;
    const SerializationCommandCache fields{type}; // those that are stored
    ClassID engineClassID;                        // see GetEngineClassIDOfScriptClass
    bool isDataObject;                            // a ScriptableObject, which has no game object
    unsigned wantedMessages = 0;                  // of MessagesMask
    std::vector<const ScriptMethodCaller*> callers;
    const Script::Method* Get(ScriptMethod method) const { return m_Methods[int(method)]; }
    /// For methods that are called every frame. Throws what the method throws.
    void CallQuickly(ScriptMethod method, Script::ScriptObject* target) const {
        if (auto* function = m_Functions[int(method)]) [[likely]]
            function(target);
        else
            m_Methods[int(method)]->call(*m_Methods[int(method)], target, nullptr, nullptr);
    }
    const Script::Method* FindMessageMethod(const MessageDefinition& message) const; // main thread

private:
    explicit ScriptClassCache(const Script::Type& scriptClass);
    const Script::Method* m_Methods[int(ScriptMethod::Count)];
    void (*m_Functions[int(ScriptMethod::Count)])(Script::ScriptObject* target) = {};             // see PlainFunctionOf
    mutable std::unordered_map<const MessageDefinition*, const Script::Method*> m_MessageMethods; // null: it has none
};

/// The engine class behind a script class: its own, or that of the nearest base that has one. ScriptBehaviour's for
/// script components and for data objects; -1 for a class that has nothing to do with the engine.
inline ClassID GetEngineClassIDOfScriptClass(const Script::Type& type) {
    return ScriptClassCache::Of(type).engineClassID;
}
/// The same for searches: not that of a base, whose objects may be of any other class. -1 while the engine lacks it.
ClassID FindEngineClassIDOfScriptClass(const Script::Type& type);
/// The other way; null when scripts have no class for it.
const Script::Type* GetScriptClassOfEngineClass(ClassID id);

void ForgetScriptClasses(); // at the end of the object model: the next one may number its classes anew
