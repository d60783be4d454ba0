#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Objects/Messages/DelayedCallManager.h"
#include "Runtime/Scripting/Coroutines.h"
#include "Runtime/Scripting/MessageArguments.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Scripting/ScriptLog.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "Runtime/Serialize/Script/ScriptFields.h"
#include "Runtime/Transfer/Transfer.h"
#include "ScriptApi/Object/Attributes.h"
#include <climits>

template <class Kind> void ScriptBehaviour::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Script, "m_Script");
    transfer.Transfer(m_Name, "m_Name");
    if (transfer.IsReading()) UpdateScriptHalf();
    if (m_Class) TransferScriptFields(transfer, *GetScriptingObject(), m_Class->fields);
}
IMPLEMENT_TRANSFER(ScriptBehaviour)

// ---- the script half

void ScriptBehaviour::SetScript(ScriptAsset& script) {
    m_Script = &script;
    UpdateScriptHalf();
}

void ScriptBehaviour::UpdateScriptHalf() {
    const Script::Type* type = ScriptAsset::GetClassOfScript(m_Script.GetInstanceID());
    if (type == GetScriptClass()) return;
    if (m_Class) { // a new read of the fields has changed the script
        UpdateManagerMembership(false);
        IScripting::installed->ReleaseScriptHalf(*this, *GetScriptingObject());
        m_MethodCallers.reset();
        m_IsAwake = m_IsStarted = false;
    }
    if (!type || !type->create) return;
    try {
        ScriptCallScope scope;
        BindScriptHalf(*this, *static_cast<UlmarEngine::Object*>(type->create()));
        m_Class = &ScriptClassCache::Of(*type);
    } catch (...) { LogScriptException(GetInstanceID(), "The constructor of " + type->name + " threw a "); }
}

void ScriptBehaviour::TakeScriptHalf(UlmarEngine::Object& half) {
    m_Script = &GetScriptingManager().GetScriptAssetOfClass(half.GetType());
    BindScriptHalf(*this, half);
    m_Class = &ScriptClassCache::Of(half.GetType());
}

void ScriptBehaviour::ScriptHalfReleased() {
    StopAllCoroutines(*this);
    if (!m_Class) return;
    if (m_Class->isDataObject && m_IsAwake) {
        CallMethodMaybeCoroutine(ScriptMethod::OnDisable);
        CallMethodMaybeCoroutine(ScriptMethod::OnDestroy);
    }
    SetMethodCallersJoined(false); // an object that is deleted outright was never deactivated
    for (ScriptMethodCaller* caller = m_MethodCallers.get(); caller; caller = caller->m_Next.get()) caller->Ended();
    m_Class = nullptr;
}

ScriptMethodCaller* ScriptBehaviour::GetMethodCallers() {
    if (!m_Class) return nullptr;
    if (m_MethodCallers) return m_MethodCallers.get();
    std::unique_ptr<ScriptMethodCaller>* last = &m_MethodCallers;
    for (auto [method, makeCaller] : m_Class->calledMethods) {
        last->reset(makeCaller(*this, *method));
        last = &(*last)->m_Next;
    }
    return m_MethodCallers.get();
}

void ScriptBehaviour::SetMethodCallersJoined(bool joined) {
    ScriptMethodCaller* caller = joined ? GetMethodCallers() : m_MethodCallers.get();
    for (; caller; caller = caller->m_Next.get()) {
        if (std::exchange(caller->m_IsJoined, joined) == joined) continue;
        if (joined)
            caller->Joined();
        else
            caller->Left();
    }
}

void ScriptBehaviour::ComponentAdded(Component* component) {
    for (ScriptMethodCaller* caller = m_MethodCallers.get(); caller; caller = caller->m_Next.get())
        if (caller->m_IsJoined) caller->ComponentAdded(*component);
}

bool ScriptBehaviour::HasInstanceDependentLayout(const Object& other) const {
    return other.GetClassID() == kClassID && static_cast<const ScriptBehaviour&>(other).m_Class != m_Class;
}

const char* ScriptBehaviour::GetName() const { return GetGameObject() ? Super::GetName() : m_Name.c_str(); }
void ScriptBehaviour::SetName(const char* name) {
    if (GetGameObject())
        Super::SetName(name);
    else
        m_Name.AssignText(name);
}

int ScriptBehaviour::GetExecutionOrder() const { return m_Script ? m_Script->GetExecutionOrder() : 0; }

// ---- life

void ScriptBehaviour::AwakeAfterLoad(AwakeMode mode) {
    const bool isDataObject = m_Class && m_Class->isDataObject;
    if (!m_IsAwake && (isDataObject || IsActive())) {
        m_IsAwake = true;
        CallMethodMaybeCoroutine(ScriptMethod::Awake);
        if (IsDestroyed()) return;
        if (isDataObject) CallMethodMaybeCoroutine(ScriptMethod::OnEnable);
    }
    Super::AwakeAfterLoad(mode);
    const bool wasAnimated = mode == kAwakeAnimated || mode == kAwakeFieldsWritten;
    if (wasAnimated && !IsDestroyed()) HandleMessage(this, kOnDidApplyAnimationProperties());
}

/// Start comes before the first of all the updates, and even when the class has none. OnLevelWasLoaded comes earlier.
static void QueueStart(ScriptBehaviour& behaviour) {
    const auto start = [](Object* object, void*) {
        auto& due = static_cast<ScriptBehaviour&>(*object);
        if (due.IsActiveAndEnabled()) due.StartIfNeeded();
    };
    constexpr unsigned kFirstUpdate = kRunInAnyPass & ~kRunAfterLevelLoad;
    GetDelayedCallManager().QueueDelayedCall(start, behaviour, nullptr, nullptr, kFirstUpdate, 0);
}

void ScriptBehaviour::JoinManager() {
    if (!m_Class) return;
    const int order = GetExecutionOrder();
    if (m_Class->Get(ScriptMethod::Update)) GetBehaviourManager().InsertBehaviourNode(m_UpdateNode, order);
    if (m_Class->Get(ScriptMethod::FixedUpdate))
        GetFixedBehaviourManager().InsertBehaviourNode(m_FixedUpdateNode, order);
    if (const Script::Method* lateUpdate = m_Class->Get(ScriptMethod::LateUpdate)) {
        const auto* after = lateUpdate->Attribute<UlmarEngine::AfterOtherScripts>();
        const int lateOrder = !after ? order : after->isLast ? INT_MAX : INT_MAX - 1;
        GetLateBehaviourManager().InsertBehaviourNode(m_LateUpdateNode, lateOrder);
    }
    SetMethodCallersJoined(true);
    if (!m_IsStarted) QueueStart(*this);
    CallMethodMaybeCoroutine(ScriptMethod::OnEnable);
}

void ScriptBehaviour::LeaveManager() {
    m_UpdateNode.Leave();
    m_FixedUpdateNode.Leave();
    m_LateUpdateNode.Leave();
    if (!m_Class) return;
    SetMethodCallersJoined(false);
    CallMethodMaybeCoroutine(ScriptMethod::OnDisable);
}

void ScriptBehaviour::Deactivate(DeactivateMode mode) {
    Super::Deactivate(mode);
    StopAllCoroutines(*this);
}

void ScriptBehaviour::WillBeDestroyed() {
    Super::WillBeDestroyed();
    if (m_Class) GetScriptingObject()->Record().EndMethods(); // the clean-up of coroutines may still use the engine
    // OnDestroy may destroy a parent, which leads here again: so the flag is cleared first.
    if (std::exchange(m_IsAwake, false)) CallMethodMaybeCoroutine(ScriptMethod::OnDestroy);
}

void ScriptBehaviour::Start() {
    m_IsStarted = true;
    CallMethodMaybeCoroutine(ScriptMethod::Main);
    CallMethodMaybeCoroutine(ScriptMethod::Start);
}

// ---- calls

const Script::Method* ScriptBehaviour::FindMethod(std::string_view name) const {
    return m_Class ? m_Class->type.FindMethod(name) : nullptr;
}

template <ScriptMethod which> void ScriptBehaviour::Run() {
    if (!m_IsStarted) [[unlikely]] {
        Start();
        if (!IsActiveAndEnabled()) return;
    }
    try {
        ScriptCallScope scope;
        m_Class->CallQuickly(which, GetScriptingObject());
    } catch (...) { LogScriptException(GetInstanceID()); }
}

void ScriptBehaviour::Update() { Run<ScriptMethod::Update>(); }
void ScriptBehaviour::FixedUpdate() { Run<ScriptMethod::FixedUpdate>(); }
void ScriptBehaviour::LateUpdate() { Run<ScriptMethod::LateUpdate>(); }

/// Whether the value has exactly the parameter's type, and so needs neither a copy nor a conversion.
static bool FitsAsItIs(const Script::Value& argument, const Script::Method::Parameter& parameter) {
    return argument.GetType() == parameter.type && !parameter.byReference;
}

/// Slow path of CallMethod, kept out of line so that the fast path stays small.
[[gnu::noinline]] static void CallWithConversion(ScriptBehaviour& behaviour, const Script::Method& method,
                                                 const Script::Value* argument, Script::Value& result) {
    const size_t count = method.parameters.size();
    if (count > 1)
        return ReportErrorAbout(behaviour.GetInstanceID(),
                                "Failed to call function %s of class %s\n"
                                "Calling function %s with 1 parameter but the function requires %d.",
                                std::string(method.name).c_str(), behaviour.ScriptClassNameOrEmpty(),
                                std::string(method.name).c_str(), int(count));
    Script::Value converted = argument ? *argument : Script::Value();
    converted.ConvertTo(*method.parameters[0].type, true);
    bool fits = true;
    try {
        ScriptCallScope scope;
        fits = method.Invoke(behaviour.GetScriptingObject(), {&converted, 1}, &result);
    } catch (...) { LogScriptException(behaviour.GetInstanceID()); }
    if (!fits)
        ReportErrorAbout(behaviour.GetInstanceID(),
                         "Failed to call function %s of class %s\nIt takes a %s, but the argument is a %s.",
                         std::string(method.name).c_str(), behaviour.ScriptClassNameOrEmpty(),
                         method.parameters[0].type->name.c_str(), converted.GetType()->name.c_str());
}

Script::Value ScriptBehaviour::CallMethod(const Script::Method& method, const Script::Value* argument) {
    Script::Value result;
    Script::ScriptObject* half = GetScriptingObject();
    if (!half) return result;
    const bool fits = method.parameters.size() == 1 && argument && FitsAsItIs(*argument, method.parameters[0]);
    if (!fits && !method.parameters.empty()) {
        CallWithConversion(*this, method, argument, result);
        return result;
    }
    void* const variable = fits ? const_cast<void*>(argument->Data()) : nullptr;
    try {
        ScriptCallScope scope;
        method.call(method, half, &variable, &result);
    } catch (...) { LogScriptException(GetInstanceID()); }
    return result;
}
void ScriptBehaviour::CallMethodMaybeCoroutine(const Script::Method& method, const Script::Value* argument) {
    Script::Value returned = CallMethod(method, argument);
    if (returned.Is<Script::Coroutine>()) StartCoroutine(*this, returned.Get<Script::Coroutine>(), method.name);
}
void ScriptBehaviour::CallMethodMaybeCoroutine(ScriptMethod which) {
    const Script::Method* method = m_Class ? m_Class->Get(which) : nullptr;
    if (method) CallMethodMaybeCoroutine(*method);
}

// ---- messages of the engine

bool ScriptBehaviour::HearsMessage(Object& object, const MessageDefinition& message) {
    const ScriptClassCache* scriptClass = static_cast<ScriptBehaviour&>(object).m_Class;
    return scriptClass && scriptClass->FindMessageMethod(message);
}

void ScriptBehaviour::HandleMessage(Object* object, const MessageCall& call) {
    auto& behaviour = static_cast<ScriptBehaviour&>(*object);
    const Script::Method* method = behaviour.m_Class ? behaviour.m_Class->FindMessageMethod(call.message) : nullptr;
    if (!method) return;
    Script::Value argument;
    if (method->parameters.size() == 1) argument = MakeScriptArgument(call, *method->parameters[0].type);
    behaviour.CallMethodMaybeCoroutine(*method, &argument);
}
