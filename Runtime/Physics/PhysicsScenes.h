#pragma once

// The kit and its scenes, from the initialisation of the PhysicsManager class to its clean-up. An actor's user data is
// its Rigidbody or null, a shape's is its Collider, and a joint's is its component.

class PhysicsMessages;
namespace PhysicsKit {
class ControllerManager;
class Scene;
class Sdk;
} // namespace PhysicsKit

// All three are null while the kit isn't running.
PhysicsKit::Sdk* GetPhysicsSDK();
PhysicsKit::Scene* GetPhysicsScene(); // another one after a level change, if it was empty: don't keep it
PhysicsKit::Scene* GetParkedScene();  // never simulated: it keeps the actors of inactive bodies
PhysicsMessages& GetPhysicsMessages();
PhysicsKit::ControllerManager& GetControllerManager(); // like the messages, only while the kit runs

/// A further scene, which its user steps. It goes with the kit at the latest, whichever area ends first.
PhysicsKit::Scene* CreateSideScene();
void ReleaseSideScene(PhysicsKit::Scene* scene); // null is ignored

/// Materials that every main scene has beside the default one.
constexpr int kHoleMaterialIndex = 1;
constexpr int kFrictionlessMaterialIndex = 2;

/// The actor group that reports the contacts which a game object with this MessagesMask wants to hear of.
int GetActorGroupForMessages(unsigned messagesMask);

bool StartPhysicsKit();
void CreatePhysicsScenes(); // a new main scene in place of the old one
void StopPhysicsKit();
