#pragma once
#include "Runtime/Objects/Messages/Messages.h"
#include "Runtime/Scripting/ScriptMethodCaller.h"
#include "Runtime/Serialize/Script/SerializationCommands.h"
#include "ScriptCore/Type.h"
#include <unordered_map>

/// The methods that the engine calls on script components by itself, beside messages.
enum class ScriptMethod { Awake, OnEnable, Main, Start, FixedUpdate, Update, LateUpdate, OnDisable, OnDestroy, Count };

/// What the engine knows of a script class, worked out once.
class ScriptClassCache : public Labeled<MemLabel::ScriptRuntime> {
public:
    static const ScriptClassCache& Of(const Script::Type& type) { // on any thread
        const void* cache = type.engine.load(std::memory_order_acquire);
        return cache ? *static_cast<const ScriptClassCache*>(cache) : Make(type);
    }

    const Script::Type& type;
    const SerializationCommandCache fields{type}; // those that are stored
    ClassID engineClassID;                        // see GetEngineClassIDOfScriptClass
    ClassID searchClassID;                        // see FindEngineClassIDOfScriptClass
    bool isDataObject;                            // a ScriptableObject, which has no game object
    unsigned wantedMessages = 0;                  // of MessagesMask
    struct CalledMethod {
        const Script::Method* method;
        MakeScriptMethodCaller makeCaller;
    };
    std::vector<CalledMethod> calledMethods; // by other areas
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
    static const ScriptClassCache& Make(const Script::Type& type);
    const Script::Method* m_Methods[int(ScriptMethod::Count)] = {};
    void (*m_Functions[int(ScriptMethod::Count)])(Script::ScriptObject* target) = {};             // see PlainFunctionOf
    mutable std::unordered_map<const MessageDefinition*, const Script::Method*> m_MessageMethods; // null: it has none
};

/// The engine class behind a script class: its own, or that of the nearest base that has one. ScriptBehaviour's for
/// script components and for data objects; -1 for a class that has nothing to do with the engine.
inline ClassID GetEngineClassIDOfScriptClass(const Script::Type& type) {
    return ScriptClassCache::Of(type).engineClassID;
}
/// The same for searches: not that of a base, whose objects may be of any other class. -1 while the engine lacks it.
inline ClassID FindEngineClassIDOfScriptClass(const Script::Type& type) {
    return ScriptClassCache::Of(type).searchClassID;
}
/// The other way: the script class of that name, or that of the nearest base that scripts know. Main thread only.
const Script::Type* GetScriptClassOfEngineClass(ClassID id);

void ForgetScriptClasses(); // at the end of the object model: the next one may number its classes anew
