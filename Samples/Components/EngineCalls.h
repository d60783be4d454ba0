#pragma once
#include "ScriptApi/Object/GameObject.h"

/// What most games ask of engine components that scripts have no call for. A game adds EngineCalls.cpp to its player
/// and to its packing tool, and its scripts include this header. Copy both and add your own calls in the same way.
///
/// A game object without the component that a call needs is reported as an exception.
namespace Engine {
using Thing = UlmarEngine::Ref<UlmarEngine::GameObject>;
using UlmarEngine::Vector3;

// Bodies: a "Rigidbody", or a "Rigidbody2D" with a z of 0.
Vector3 GetVelocity(const Thing& body); ///< in m/s
void SetVelocity(const Thing& body, const Vector3& velocity);
void Push(const Thing& body, const Vector3& force);   ///< in newtons, for one step: call it in every FixedUpdate
void Twist(const Thing& body, const Vector3& torque); ///< in newton metres, as Push

/// Takes a kinematic "Rigidbody" to a place during the next step, so that it carries and pushes others: a platform, a
/// saw. A "Rigidbody2D" does so by SetVelocity.
void MoveTo(const Thing& body, const Vector3& place);

/// Moves a "CharacterController" by so many metres, along walls and up steps. True if it then stands on the ground.
bool Walk(const Thing& hero, const Vector3& way);

/// Lets a "NavMeshAgent" walk to a place. False if there is no navigation mesh near that place.
bool SendTo(const Thing& walker, const Vector3& place);
bool HasArrived(const Thing& walker); ///< nearer than its stopping distance

// Multiplayer. What all players see is a prefab with a "NetworkView"; it belongs to who has made it.
bool Host(int guests, int port = 25000);                            ///< false if another program has this UDP port
bool Join(const Script::String& address, int port = 25000);         ///< whether the host answers, scripts hear later
void Leave();                                                       ///< ends the match if this player hosts it
Thing InstantiateForAll(const Thing& prefab, const Vector3& place); ///< also for those who join later
void DestroyForAll(const Thing& thing);
bool IsMine(const Thing& thing);
int GetOwner(const Thing& thing); ///< the index of a NetworkPlayer, known only to the host

void SetVisible(const Thing& thing, bool isVisible); ///< its renderer alone: scripts and colliders go on

void SetVolume(float volume);                 ///< of all sounds, from 0 to 1
void PauseSounds(bool isPaused);              ///< also in the next levels, until they go on
void SavePicture(const Script::String& path); ///< the next frame, as a PNG file
} // namespace Engine
