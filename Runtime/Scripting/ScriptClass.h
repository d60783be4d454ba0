#pragma once
#include "Runtime/Objects/Messages/Messages.h"
#include "Runtime/Scripting/ScriptMethodCaller.h"
#include "Runtime/Serialize/Script/SerializationCommands.h"
#include "ScriptCore/Type.h"
#include <unordered_map>

/// The methods that the engine calls on script components by itself, beside messages.
enum class ScriptMethod { Awake, OnEnable, Main, Start, FixedUpdate, Update, LateUpdate, OnDisable, OnDestroy, Count };

/// What the engine needs to know of a script class, worked out once and kept until the engine ends.
class ScriptClassCache : public Labeled<MemLabel::ScriptRuntime> {
public:
    static const ScriptClassCache& Of(const Script::Type& type) { // on any thread
        const void* cache = type.engine.load(std::memory_order_acquire);
        return cache ? *static_cast<const ScriptClassCache*>(cache) : Make(type);
    }

    /// A method without parameters and result, as a function whose argument is `this`.
    using PlainFunction = void (*)(Script::ScriptObject* target);

    const Script::Type& type;
    const SerializationCommandCache fields{type}; // the stored fields
    ClassID engineClassID;                        // see GetEngineClassIDOfScriptClass
    ClassID searchClassID;                        // see FindEngineClassIDOfScriptClass
    bool isDataObject;                            // a ScriptableObject, which has no game object
    unsigned wantedMessages = 0;                  // a MessagesMask
    struct CalledMethod {
        const Script::Method* method;
        MakeScriptMethodCaller makeCaller;
    };
    std::vector<CalledMethod> calledMethods; // those with a ScriptMethodCaller
    const Script::Method* Get(ScriptMethod method) const { return m_Methods[int(method)]; }
    /// For methods that are called every frame. Throws what the method throws.
    void CallQuickly(ScriptMethod method, Script::ScriptObject* target) const {
        if (const PlainFunction function = m_Functions[int(method)]) [[likely]]
            function(target);
        else
            m_Methods[int(method)]->call(*m_Methods[int(method)], target, nullptr, nullptr);
    }
    const Script::Method* FindMessageMethod(const MessageDefinition& message) const; // main thread
    /// For names that scripts pass again and again: the latest answers are kept. Main thread only.
    const Script::Method* FindRecentMethod(const Script::String& name) const {
        const std::u16string_view text = name.View();
        const size_t hash = text.empty() ? 0 : text.size() + text.front() * 3u + text.back() * 5u;
        NamedMethod& recent = m_RecentMethods[hash % std::size(m_RecentMethods)];
        return recent.name.View() == text ? recent.method : FindAndRemember(recent, name);
    }

private:
    explicit ScriptClassCache(const Script::Type& scriptClass);
    static const ScriptClassCache& Make(const Script::Type& type);
    const Script::Method* m_Methods[int(ScriptMethod::Count)] = {};
    PlainFunction m_Functions[int(ScriptMethod::Count)] = {}; // null for methods that can't be called like that
    mutable std::unordered_map<const MessageDefinition*, const Script::Method*> m_MessageMethods; // null if missing
    struct NamedMethod {
        Script::String name;
        const Script::Method* method = nullptr; // null if the class has none of that name
    };
    const Script::Method* FindAndRemember(NamedMethod& recent, const Script::String& name) const;
    mutable NamedMethod m_RecentMethods[16]; // by hash of the name
};

/// The engine class behind a script class: its own, or that of the nearest base that has one. ScriptBehaviour's for
/// script components and for data objects; -1 for a class that has nothing to do with the engine.
inline ClassID GetEngineClassIDOfScriptClass(const Script::Type& type) {
    return ScriptClassCache::Of(type).engineClassID;
}
/// The engine class for searches by type: never that of a base, whose objects may be of other classes. -1 if the engine
/// lacks the class.
inline ClassID FindEngineClassIDOfScriptClass(const Script::Type& type) {
    return ScriptClassCache::Of(type).searchClassID;
}
/// The script class of an engine class, or of its nearest base that scripts know. Main thread only.
const Script::Type* GetScriptClassOfEngineClass(ClassID id);

void ForgetScriptClasses(); // when the engine ends: the next one in this process may number its classes differently
