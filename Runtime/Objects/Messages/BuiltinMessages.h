#pragma once
#include "Runtime/Objects/Messages/Messages.h"

// Every message that the engine sends, with the type of its value. Those marked kToScripts also reach the scripts of
// the game object, as methods with that name.

class Collider;
class Collider2D;
class Component;
class GameObject;
class Mesh;
struct RootMotionData;
struct ContactRecord;
struct ContactPair2D;

// The object model. A transform's change is a mask of TransformChange bits.
inline constinit Message<int> kOnTransformChanged("OnTransformChanged");
inline constinit Message<> kOnBeforeTransformParentChanged("OnBeforeTransformParentChanged", kToScripts);
inline constinit Message<> kOnTransformParentChanged("OnTransformParentChanged", kToScripts);
inline constinit Message<> kOnTransformChildrenChanged("OnTransformChildrenChanged", kToScripts);
inline constinit Message<> kOnLayersChanged("OnLayersChanged");
inline constinit Message<Component*> kOnDidAddComponent("OnDidAddComponent");

// The player
inline constinit Message<bool> kOnApplicationPause("OnApplicationPause", kToScripts);
inline constinit Message<bool> kOnApplicationFocus("OnApplicationFocus", kToScripts);
inline constinit Message<> kOnApplicationQuit("OnApplicationQuit", kToScripts);
inline constinit Message<int> kOnLevelWasLoaded("OnLevelWasLoaded", kToScripts);

// Rendering
inline constinit Message<> kOnBecameVisible("OnBecameVisible", kToScripts);
inline constinit Message<> kOnBecameInvisible("OnBecameInvisible", kToScripts);
inline constinit Message<> kOnWillRenderObject("OnWillRenderObject", kToScripts);
inline constinit Message<> kOnPreCull("OnPreCull", kToScripts);
inline constinit Message<> kOnPreRender("OnPreRender", kToScripts);
inline constinit Message<> kOnPostRender("OnPostRender", kToScripts);

// Sent by a mesh to the components that use it
inline constinit Message<> kOnDidModifyMesh("OnDidModifyMesh");
inline constinit Message<> kOnDidModifyMeshBounds("OnDidModifyMeshBounds");
inline constinit Message<Mesh*> kOnDidModifyMeshDelete("OnDidModifyMeshDelete");

// Animation
inline constinit Message<> kOnDidModifyAnimatorController("OnDidModifyAnimatorController");
inline constinit Message<> kOnDidModifyMotion("OnDidModifyMotion");
inline constinit Message<> kOnDidModifyAvatar("OnDidModifyAvatar");
inline constinit Message<> kOnAnimatorMove("OnAnimatorMove", kToScripts);
inline constinit Message<RootMotionData*> kOnAnimatorMoveBuiltin("OnAnimatorMoveBuiltin");
inline constinit Message<int> kOnAnimatorIK("OnAnimatorIK", kToScripts);
inline constinit Message<> kOnDidApplyAnimationProperties("OnDidApplyAnimationProperties", kToScripts);

// Physics
inline constinit Message<ContactRecord*> kOnCollisionEnter("OnCollisionEnter", kToScripts);
inline constinit Message<ContactRecord*> kOnCollisionStay("OnCollisionStay", kToScripts);
inline constinit Message<ContactRecord*> kOnCollisionExit("OnCollisionExit", kToScripts);
inline constinit Message<Collider*> kOnTriggerEnter("OnTriggerEnter", kToScripts);
inline constinit Message<Collider*> kOnTriggerStay("OnTriggerStay", kToScripts);
inline constinit Message<Collider*> kOnTriggerExit("OnTriggerExit", kToScripts);
inline constinit Message<ContactPair2D*> kOnCollisionEnter2D("OnCollisionEnter2D", kToScripts);
inline constinit Message<ContactPair2D*> kOnCollisionStay2D("OnCollisionStay2D", kToScripts);
inline constinit Message<ContactPair2D*> kOnCollisionExit2D("OnCollisionExit2D", kToScripts);
inline constinit Message<Collider2D*> kOnTriggerEnter2D("OnTriggerEnter2D", kToScripts);
inline constinit Message<Collider2D*> kOnTriggerStay2D("OnTriggerStay2D", kToScripts);
inline constinit Message<Collider2D*> kOnTriggerExit2D("OnTriggerExit2D", kToScripts);
inline constinit Message<float> kOnJointBreak("OnJointBreak", kToScripts);
inline constinit Message<Script::ScriptObject*> kOnControllerColliderHit("OnControllerColliderHit", kToScripts);
inline constinit Message<GameObject*> kOnParticleCollision("OnParticleCollision", kToScripts);
inline constinit Message<Vector3f> kOnDidVelocityChange("OnDidVelocityChange");
inline constinit Message<> kForceRecreateCollider("ForceRecreateCollider");

// The canvas system
inline constinit Message<> kOnRectTransformDimensionsChange("OnRectTransformDimensionsChange", kToScripts);
inline constinit Message<> kOnRectTransformRemoved("OnRectTransformRemoved");
inline constinit Message<> kOnCanvasGroupChanged("OnCanvasGroupChanged", kToScripts);
inline constinit Message<> kOnCanvasHierarchyChanged("OnCanvasHierarchyChanged", kToScripts);

// Terrain and network
inline constinit Message<int> kOnTerrainChanged("OnTerrainChanged", kToScripts, "TerrainChangedFlags");
inline constinit Message<> kOnConnectedToServer("OnConnectedToServer", kToScripts);
inline constinit Message<int> kOnServerInitialized("OnServerInitialized", kToScripts, "NetworkPlayer");
inline constinit Message<int> kOnPlayerConnected("OnPlayerConnected", kToScripts, "NetworkPlayer");
inline constinit Message<int> kOnPlayerDisconnected("OnPlayerDisconnected", kToScripts, "NetworkPlayer");
inline constinit Message<int> kOnDisconnectedFromServer("OnDisconnectedFromServer", kToScripts, "NetworkDisconnection");
inline constinit Message<int> kOnFailedToConnect("OnFailedToConnect", kToScripts, "NetworkConnectionError");
inline constinit Message<int> kOnFailedToConnectToMasterServer("OnFailedToConnectToMasterServer", kToScripts,
                                                               "NetworkConnectionError");
inline constinit Message<int> kOnDisconnectedFromMasterServer("OnDisconnectedFromMasterServer", kToScripts,
                                                              "NetworkDisconnection");
inline constinit Message<int> kOnMasterServerEvent("OnMasterServerEvent", kToScripts, "MasterServerEvent");
