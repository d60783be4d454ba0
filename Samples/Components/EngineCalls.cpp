#include "Samples/Components/EngineCalls.h"
#include "Platform/Physics/Controller.h"
#include "Platform/Sound/ChannelGroup.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Navigation/NavMeshAgent.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Physics/CharacterController.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Screenshot/Screenshot.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Solver2D/Dynamics/Body.h"
#include "ScriptApi/Object/Transform.h"

// Files like this one see both sides. The plain names are the engine's: GameObject here, UlmarEngine::GameObject for
// that of scripts. Unwrap leads from a script's reference to the engine's object.

namespace {
template <class T> T* Find(const Engine::Thing& thing) {
    return Unwrap<GameObject>(&*thing).template FindComponent<T>();
}
template <class T> T& Get(const Engine::Thing& thing) {
    if (T* component = Find<T>(thing)) return *component;
    throw UlmarEngine::InvalidOperationException("\"" + thing->name() + "\" has no " + T::kClassName + ".");
}
} // namespace

namespace Engine {
Vector3 GetVelocity(const Thing& body) {
    if (const auto* flat = Find<Rigidbody2D>(body)) return {flat->GetVelocity().x, flat->GetVelocity().y, 0};
    return ToScript(Get<Rigidbody>(body).GetVelocity());
}
void SetVelocity(const Thing& body, const Vector3& velocity) {
    if (const auto* flat = Find<Rigidbody2D>(body); !flat)
        Get<Rigidbody>(body).SetVelocity(ToEngine(velocity));
    else if (flat->GetBody()) // it has none while it is inactive
        flat->GetBody()->SetLinearVelocity({velocity.x, velocity.y});
}
void Push(const Thing& body, const Vector3& force) {
    if (auto* flat = Find<Rigidbody2D>(body)) return flat->AddForce({force.x, force.y});
    Get<Rigidbody>(body).AddForce(ToEngine(force), Rigidbody::ForceMode::Force);
}
void Twist(const Thing& body, const Vector3& torque) {
    if (const auto* flat = Find<Rigidbody2D>(body); !flat)
        Get<Rigidbody>(body).AddTorque(ToEngine(torque), Rigidbody::ForceMode::Force);
    else if (flat->GetBody())
        flat->GetBody()->ApplyForce({}, torque.z);
}

void MoveTo(const Thing& body, const Vector3& place) {
    auto& moved = Get<Rigidbody>(body);
    moved.MoveRotation(moved.GetRotation()); // its transform follows it from now on, not the other way round
    if (PhysicsKit::Actor* actor = moved.GetActor()) actor->MoveGlobalPosition({place.x, place.y, place.z});
}

bool Walk(const Thing& hero, const Vector3& way) {
    return Get<CharacterController>(hero).Move(ToEngine(way)) & PhysicsKit::kCollidedBelow;
}

bool SendTo(const Thing& walker, const Vector3& place) {
    return Get<NavMeshAgent>(walker).SetDestination(ToEngine(place));
}
bool HasArrived(const Thing& walker) { return Get<NavMeshAgent>(walker).HasArrived(); }

bool Host(int guests, int port) { return GetNetworkManager().InitializeServer(guests, uint16_t(port)) == 0; }
bool Join(const Script::String& address, int port) {
    return GetNetworkManager().Connect(address.Utf8(), uint16_t(port)) == 0;
}
void Leave() {
    constexpr int kGoodbyeTime = 200; // milliseconds
    GetNetworkManager().Disconnect(kGoodbyeTime, false);
}
Thing InstantiateForAll(const Thing& prefab, const Vector3& place) {
    return Wrap<UlmarEngine::GameObject>(
        GetNetworkManager().Instantiate(Unwrap<GameObject>(&*prefab), ToEngine(place), {}));
}
void DestroyForAll(const Thing& thing) { GetNetworkManager().Destroy(Get<NetworkView>(thing).GetViewID()); }
bool IsMine(const Thing& thing) { return GetNetworkManager().IsViewIDMine(Get<NetworkView>(thing).GetViewID()); }
int GetOwner(const Thing& thing) { return GetNetworkManager().FindViewIDOwner(Get<NetworkView>(thing).GetViewID()); }

void SetVisible(const Thing& thing, bool isVisible) { Get<Renderer>(thing).SetEnabled(isVisible); }

void SetVolume(float volume) {
    if (SoundKit::System* system = GetSoundSystem()) system->GetMasterChannelGroup().SetVolume(volume);
}
void PauseSounds(bool isPaused) { GetAudioManager().SetPause(isPaused); }
void SavePicture(const Script::String& path) { RequestScreenshot(path.Utf8()); }
} // namespace Engine
