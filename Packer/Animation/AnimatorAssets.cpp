/*
 * Turns plans and built constants into engine objects: clips, controllers and avatars through
 * Make, and the bones of a rig as game objects through PlaceRig. The builders' results are moved
 * into the assets, not copied, so whatever must be read from a constant is read before it is
 * handed over.
 */
#include "Packer/Animation/AnimatorAssets.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animator/Assets/AnimatorController.h"
#include "Runtime/Animator/Assets/Avatar.h"
#include "Runtime/Animator/Bindings/KinetraConversion.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Scripting/ScriptHalf.h"

template <class Asset, class Fill> static PackedObject Make(const char* name, Fill fill) {
    auto* asset = CreateObjectAsleep<Asset>();
    asset->SetName(name);
    // The asset was created asleep, so that its data is complete and checked by the time
    // AwakeAfterLoad runs.
    fill(*asset);
    asset->CheckConsistency();
    asset->AwakeAfterLoad(kAwakeCreated);
    return asset;
}

PackedObject MakeAnimatorClip(const char* name, const MuscleClipBuilder& curves, std::vector<AnimationEvent> events) {
    return Make<AnimationClip>(name, [&](AnimationClip& clip) {
        BuiltMuscleClip built = curves.Build();
        // Must be read before the constant is moved away on the next line. A clip with a slot for
        // root curves counts as humanoid; one without a constant is generic.
        const bool isHumanoid = built.constant && built.constant->m_IndexArray[kinetra::kRootSlots] >= 0;
        clip.SetMuscleClip(std::move(built.constant), isHumanoid ? AnimationType::Humanoid : AnimationType::Generic);
        clip.bindingConstant.genericBindings.assign(built.genericBindings.begin(), built.genericBindings.end());
        clip.bindingConstant.pptrCurveMapping.assign(built.pptrCurveMapping.begin(), built.pptrCurveMapping.end());
        // Stable, so events at the same time keep the order in which the caller listed them.
        std::ranges::stable_sort(events, {}, &AnimationEvent::time);
        clip.events.assign(events.begin(), events.end());
    });
}

PackedObject MakeController(const char* name, const ControllerPlan& plan) {
    return Make<AnimatorController>(name, [&](AnimatorController& controller) {
        BuiltController built = BuildController(plan);
        AnimatorController::Clips clips;
        // Keeps the order, because the blend trees refer to a clip by its position in this list.
        for (InstanceID id : built.clips) clips.emplace_back(id);
        controller.SetConstant(std::move(built.constant), std::move(clips), std::move(built.names));
    });
}

PackedObject MakeAvatar(const char* name, BuiltAvatar built) {
    return Make<Avatar>(name,
                        [&](Avatar& avatar) { avatar.SetConstant(std::move(built.constant), std::move(built.names)); });
}

std::vector<Script::Ref<UlmarEngine::Transform>> PlaceRig(const Script::Ref<UlmarEngine::Transform>& root,
                                                          const Rig& rig) {
    std::vector<Script::Ref<UlmarEngine::Transform>> bones;
    for (const auto& [path, local] : rig) {
        // For "Hips/Spine" this is 5: the parent's path is "Hips/" and the name "Spine". Without a
        // slash, rfind returns the largest size_t, and adding 1 wraps to 0.
        const size_t nameStart = path.rfind('/') + 1; // 0 without a slash
        Transform* parent = Unwrap<Transform>(root)->FindDescendantByPath(std::string_view(path).substr(0, nameStart));
        if (!parent) {
            ReportError("The bone \"%s\" comes before its parent in the rig.", path.c_str());
            // Falls back to the root instead of skipping the bone, so that the result still has
            // one entry per bone, in the rig's order.
            parent = Unwrap<Transform>(root);
        }
        bones.push_back(Place(Wrap<UlmarEngine::Transform>(parent), path.c_str() + nameStart));
        Unwrap<Transform>(bones.back())
            ->SetLocalPoseAndScale(ToVector3(local.t), ToUnitQuaternion(local.q), ToVector3(local.s));
    }
    return bones;
}
