#include "Runtime/Network/ObservedState.h"
#include "Runtime/Modules/IAnimationStateNetworkProvider.h"
#include "Runtime/Modules/IPhysics.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Network/ScriptValues.h"
#include "Runtime/Objects/KnownClasses.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptCalls.h"

constexpr float kVectorTolerance = 1e-5f, kRotationTolerance = 1e-4f, kAnimationTolerance = 0.01f;

bool AreFinite(const Vector3f& v, const Quaternionf& q) {
    return std::ranges::all_of(std::array{v.x, v.y, v.z, q.x, q.y, q.z, q.w}, [](float x) { return std::isfinite(x); });
}

/// Whether values were read that are to be applied. Reading values that are not finite fails the packer.
static bool HasRead(StatePacker& packer, bool isFinite) {
    if (packer.IsReading() && !isFinite) packer.Fail();
    return packer.IsReading() && packer.IsOK();
}

static void SerializeRigidbody(Rigidbody& body, StatePacker& packer) {
    // A hidden body isn't simulated, and starts from its transform when it is shown.
    Transform* const hidden = body.IsActive() ? nullptr : body.GetGameObject()->GetTransform();
    RigidbodyState state;
    if (!packer.IsReading()) {
        GetIPhysics()->GetRigidbodyState(body, state);
        if (hidden) hidden->GetWorldPositionAndRotation(state.position, state.rotation);
    }
    packer.PackNetworkVector3(state.position, kVectorTolerance);
    packer.PackNetworkQuaternion(state.rotation, kRotationTolerance);
    packer.PackNetworkVector3(state.velocity, kVectorTolerance);
    packer.PackNetworkVector3(state.angularVelocity, kVectorTolerance);
    const bool isFinite =
        AreFinite(state.position, state.rotation) && AreFinite(state.velocity) && AreFinite(state.angularVelocity);
    if (!HasRead(packer, isFinite)) return;
    GetIPhysics()->SetRigidbodyState(body, state);
    if (hidden) hidden->SetWorldPositionAndRotation(state.position, state.rotation);
}

static void SerializeTransform(Transform& transform, StatePacker& packer) {
    Vector3f position = transform.GetLocalPosition(), scale = transform.GetLocalScale();
    Quaternionf rotation = transform.GetLocalRotation();
    packer.PackNetworkVector3(position, kVectorTolerance);
    packer.PackNetworkQuaternion(rotation, kRotationTolerance);
    packer.PackNetworkVector3(scale, kVectorTolerance);
    if (HasRead(packer, AreFinite(position, rotation) && AreFinite(scale)))
        transform.SetLocalPoseAndScale(position, rotation, scale);
}

static void SerializeAnimation(Component& animation, StatePacker& packer) {
    IAnimationStateNetworkProvider* provider = GetIAnimationStateNetworkProvider();
    if (!provider) return;
    TempVector<NetworkedAnimationState> states(size_t(provider->GetNetworkedStateCount(animation)));
    if (!packer.IsReading()) provider->GetNetworkedStates(animation, states);
    bool isFinite = true;
    for (NetworkedAnimationState& state : states) {
        packer.Serialize(state.enabled);
        packer.Serialize(state.weight, kAnimationTolerance);
        packer.Serialize(state.time, kAnimationTolerance);
        isFinite &= std::isfinite(state.weight) && std::isfinite(state.time);
    }
    if (HasRead(packer, isFinite)) provider->SetNetworkedStates(animation, states);
}

static void SerializeScript(ScriptBehaviour& script, StatePacker& packer, const NetworkMessageInfo& info) {
    const bool mayRun = script.IsActive() || packer.IsReading();
    const Script::Method* method = mayRun ? script.FindMethod("OnSerializeNetworkView") : nullptr;
    if (!method) return;
    const auto stream = Script::New<UlmarEngine::BitStream>();
    stream->m_Ptr = &packer;
    Script::Value arguments[] = {stream, ToScriptInfo(info)};
    CallScriptMethod(script.GetScriptingObject(), *method,
                     std::span(arguments).first(std::min(method->parameters.size(), std::size(arguments))));
    stream->m_Ptr = nullptr; // the script may keep the stream, but the packer ends here
}

bool IsHiddenScript(Component* observed) {
    auto* script = DynamicCast<ScriptBehaviour>(observed);
    return script && !script->IsActive();
}

/// An object may arrive together with its state, which its scripts would undo if they started afterwards.
static void StartScripts(const GameObject& gameObject) {
    for (size_t i = 0; i < gameObject.GetComponents().size(); ++i) { // a script may add components
        auto* script = DynamicCast<ScriptBehaviour>(gameObject.GetComponents()[i].component);
        if (script && script->IsActiveAndEnabled()) script->StartIfNeeded();
    }
}

bool SerializeObserved(Component& observed, StatePacker& packer, const NetworkMessageInfo& info) {
    StartScripts(*observed.GetGameObject());
    if (observed.IsDestroyed()) return true;
    if (auto* body = DynamicCast<Rigidbody>(&observed))
        SerializeRigidbody(*body, packer);
    else if (auto* transform = DynamicCast<Transform>(&observed))
        SerializeTransform(*transform, packer);
    else if (observed.GetClassID() == KnownClasses::kAnimation)
        SerializeAnimation(observed, packer);
    else if (auto* script = DynamicCast<ScriptBehaviour>(&observed))
        SerializeScript(*script, packer, info);
    else
        return false;
    return true;
}
