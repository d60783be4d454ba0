#include "Runtime/Scripting/ScriptClass.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/ScriptableObject.h"
#include <array>
#include <bit>
#include <cassert>
#include <memory>
#include <mutex>

namespace {
constexpr const char* kMethodNames[] = {"Awake",  "OnEnable",   "Main",      "Start",    "FixedUpdate",
                                        "Update", "LateUpdate", "OnDisable", "OnDestroy"};
static_assert(std::size(kMethodNames) == size_t(ScriptMethod::Count));

constexpr struct {
    const char* method;
    unsigned mask;
} kWantedMessages[] = {
    {"OnCollisionStay", kWantsOnCollisionStay},        {"OnCollisionEnter", kWantsOnCollisionEnterOrExit},
    {"OnCollisionExit", kWantsOnCollisionEnterOrExit}, {"OnWillRenderObject", kWantsOnWillRenderObject},
    {"OnAnimatorMove", kWantsOnAnimatorMove},          {"OnAnimatorIK", kWantsOnAnimatorIK},
};

constexpr std::string_view kEngineNamespace = "UlmarEngine.";

std::mutex s_Mutex;
std::vector<std::unique_ptr<const ScriptClassCache>> s_Classes;
std::vector<std::pair<const char*, MakeScriptMethodCaller>> s_Callers; // each with the name of its method
const Script::Type* s_ScriptClasses[kClassIDLimit];                    // by class ID; filled on first use

ClassID FindEngineClass(const Script::Type* type) {
    if (UlmarEngine::TypeOf<UlmarEngine::ScriptBehaviour>().IsAssignableFrom(*type) ||
        UlmarEngine::TypeOf<UlmarEngine::ScriptableObject>().IsAssignableFrom(*type))
        return ScriptBehaviour::kClassID;
    for (; type; type = type->base) {
        if (!type->name.starts_with(kEngineNamespace)) continue;
        ClassID id = ClassRegistry::NameToClassID(std::string_view(type->name).substr(kEngineNamespace.size()));
        if (id >= 0) return id;
    }
    return -1;
}

/// Whether the script class itself has this engine class, and doesn't only inherit it from a base.
bool StandsForEngineClass(const Script::Type& type, ClassID id) {
    if (id < 0) return false;
    return id == ScriptBehaviour::kClassID ||
           type.name == std::string(kEngineNamespace) + ClassRegistry::ClassIDToName(id);
}

/// The function behind a pointer to a method, or null for a virtual method and for one whose `this` needs an
/// adjustment. In the Itanium C++ ABI such a pointer is an address and an adjustment, and a virtual method makes one of
/// them odd. Calling the function directly saves a third of the time that Update takes.
ScriptClassCache::PlainFunction PlainFunctionOf(const Script::Method& method) {
    auto [function, adjustment] = std::bit_cast<std::array<intptr_t, 2>>(method.method);
    const bool isPlain = function && !(function & 1) && !adjustment && method.type->kind == Script::TypeKind::Void;
    return isPlain ? reinterpret_cast<ScriptClassCache::PlainFunction>(function) : nullptr;
}
} // namespace

void AddScriptMethodCaller(const char* methodName, MakeScriptMethodCaller make) {
    s_Callers.emplace_back(methodName, make);
}

ScriptClassCache::ScriptClassCache(const Script::Type& scriptClass)
    : type(scriptClass),
      engineClassID(FindEngineClass(&scriptClass)),
      searchClassID(StandsForEngineClass(scriptClass, engineClassID) ? engineClassID : -1),
      isDataObject(UlmarEngine::TypeOf<UlmarEngine::ScriptableObject>().IsAssignableFrom(scriptClass)) {
    if (engineClassID != ScriptBehaviour::kClassID) return; // the engine calls no methods of other classes
    for (size_t i = 0; i < std::size(kMethodNames); ++i) {
        const Script::Method* method = m_Methods[i] = type.FindMethod(kMethodNames[i]);
        if (!method) continue;
        if (method->parameters.empty()) {
            m_Functions[i] = PlainFunctionOf(*method);
            continue;
        }
        ReportFormatted(__FILE__, __LINE__, kReportScriptClassError, 0,
                        "%s.%s can't be called by the engine: it must take no arguments", type.name.c_str(),
                        kMethodNames[i]);
        m_Methods[i] = nullptr;
    }
    for (auto [method, mask] : kWantedMessages)
        if (type.FindMethod(method)) wantedMessages |= mask;
    for (auto [name, makeCaller] : s_Callers)
        if (const Script::Method* method = type.FindMethod(name)) calledMethods.push_back({method, makeCaller});
}

const ScriptClassCache& ScriptClassCache::Make(const Script::Type& type) {
    std::lock_guard lock(s_Mutex);
    if (void* cache = type.engine) return *static_cast<const ScriptClassCache*>(cache);
    auto* made = new ScriptClassCache(type);
    s_Classes.emplace_back(made);
    type.engine.store(made, std::memory_order_release);
    return *made;
}

const Script::Method* ScriptClassCache::FindMessageMethod(const MessageDefinition& message) const {
    assert(IsMainThread());
    auto [found, isNew] = m_MessageMethods.try_emplace(&message);
    if (isNew) found->second = type.FindMethod(message.name);
    return found->second;
}

const Script::Method* ScriptClassCache::FindAndRemember(NamedMethod& recent, const Script::String& name) const {
    assert(IsMainThread());
    recent = {name, type.FindMethod(name.Utf8())};
    return recent.method;
}

const Script::Type* GetScriptClassOfEngineClass(ClassID id) {
    assert(IsMainThread() && size_t(id) < std::size(s_ScriptClasses));
    const Script::Type*& type = s_ScriptClasses[id];
    if (type) return type;
    const ClassInfo* info = ClassRegistry::FindClassInfo(id);
    if (!info) return nullptr;
    type = Script::Type::Find(std::string(kEngineNamespace) + info->name);
    if (!type && id != Object::kClassID) type = GetScriptClassOfEngineClass(info->baseID);
    return type;
}

void ForgetScriptClasses() {
    for (auto& cache : s_Classes) cache->type.engine = nullptr;
    s_Classes.clear();
    s_Callers.clear();
    std::fill(std::begin(s_ScriptClasses), std::end(s_ScriptClasses), nullptr);
}
