#pragma once
#include "Packer/Animation/ControllerPlan.h"
#include "Packer/Animation/MuscleClipBuilder.h"
#include "Packer/Animation/Rig.h"
#include "Packer/Authoring.h"
#include "Runtime/Animation/AnimationEvent.h"

// The assets that an Animator plays:
//     const PackedObject walk = MakeAnimatorClip("Walk", curves, {{.time = 0.4f, .functionName = "Step"}});
//     const PackedObject controller = MakeController("Walker", {.layers = {{.states = {{"Walk", Play(walk)}}}}});
//     PlaceRig(walker, rig);
//     AddComponent(walker, "Animator",
//                  {{"m_Controller", controller}, {"m_Avatar", MakeAvatar("Walker", BuildHumanoidAvatar(rig))}});

PackedObject MakeAnimatorClip(const char* name, const MuscleClipBuilder& curves,
                              std::vector<AnimationEvent> events = {});
PackedObject MakeController(const char* name, const ControllerPlan& plan);
PackedObject MakeAvatar(const char* name, BuiltAvatar avatar);

/// Places a game object for each bone in its rest pose, and returns them in the rig's order.
std::vector<Script::Ref<UlmarEngine::Transform>> PlaceRig(const Script::Ref<UlmarEngine::Transform>& root,
                                                          const Rig& rig);
