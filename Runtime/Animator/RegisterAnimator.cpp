#include "Runtime/Animator/RegisterAnimator.h"
#include "Runtime/Animator/AnimatorManager.h"
#include "Runtime/Animator/Assets/AnimatorController.h"
#include "Runtime/Animator/Assets/AnimatorOverrideController.h"
#include "Runtime/Animator/Assets/Avatar.h"
#include "Runtime/Animator/Bindings/BoundCurves.h"
#include "Runtime/Animator/KinetraAnimation.h"
#include "Runtime/Kinetra/Avatars/AvatarConstant.h"
#include "Runtime/Kinetra/Controllers/ControllerConstant.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"

static void InitializeAnimators() {
    AnimatorManager::Create();
    RegisterKinetraAnimation();
    RegisterIAnimationBinding(BindKind::ScriptBehaviourProperty, &GetScriptBehaviourPropertyBinding());
    kinetra::RegisterAvatarConstantRenames();
    kinetra::RegisterControllerConstantRenames();
}

static void CleanupAnimators() {
    RegisterIAnimationBinding(BindKind::ScriptBehaviourProperty, nullptr);
    UnregisterKinetraAnimation();
    AnimatorManager::Destroy();
}

void RegisterAnimator() {
    using Controller = RuntimeAnimatorController;
    ClassRegistry::AddClass<Avatar>();
    ClassRegistry::AddAbstractClass<Controller>();
    ClassRegistry::AddClass<AnimatorController>();
    ClassRegistry::AddClass<AnimatorOverrideController>();
    AddClassRegistrationCallbacks(Animator::kClassID, ClassRegistry::AddClass<Animator>, InitializeAnimators, nullptr,
                                  CleanupAnimators);

    AddClassMessageHandler<Controller, &Controller::ClearBindings>(kOnDidModifyMotion);
    AddClassMessageHandler<AnimatorOverrideController, &Controller::ClearBindings>(kOnDidModifyAnimatorController);
    for (Message<>* message : {&kOnDidModifyAnimatorController, &kOnDidModifyMotion, &kOnDidModifyAvatar})
        AddClassMessageHandler<Animator, &Animator::ClearBindings>(*message);
    AddClassMessageHandler<Animator, &Animator::TransformChanged>(kOnTransformChanged);
    AddClassMessageHandler<Animator, &Animator::ComponentAdded>(kOnDidAddComponent);
}
