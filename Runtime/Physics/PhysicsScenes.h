#pragma once

// The physics kit and its scenes, which exist from the initialisation of the PhysicsManager class to its clean-up. The
// user data of an actor is its Rigidbody or null, that of a shape its Collider, and that of a joint its component.

class PhysicsMessages;
namespace PhysicsKit {
class ControllerManager;
class Scene;
class Sdk;
} // namespace PhysicsKit

// The first three are null while the kit isn't running; the others need it.
PhysicsKit::Sdk* GetPhysicsSDK();
PhysicsKit::Scene* GetPhysicsScene(); // the main scene; a level change may replace it, so don't keep the pointer
PhysicsKit::Scene* GetParkedScene();  // holds the actors of inactive bodies, and is never simulated
PhysicsMessages& GetPhysicsMessages();
PhysicsKit::ControllerManager& GetControllerManager();

/// Creates another scene, which the caller steps and releases. The kit releases those that are left when it stops.
PhysicsKit::Scene* CreateSideScene();
void ReleaseSideScene(PhysicsKit::Scene* scene); // null is ignored

/// Indices of materials that every main scene has, besides the default one.
constexpr int kHoleMaterialIndex = 1;
constexpr int kFrictionlessMaterialIndex = 2;

/// Returns the actor group that reports the contacts for which a game object with this MessagesMask has handlers.
int GetActorGroupForMessages(unsigned messagesMask);

bool StartPhysicsKit();
void CreatePhysicsScenes(); // a new main scene in place of the old one
void StopPhysicsKit();
