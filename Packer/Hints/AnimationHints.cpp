#include "Packer/Hints/GameContents.h"
#include "Packer/Hints/PackingHints.h"
#include "Packer/ReferenceCollector.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animation/Legacy/Animation.h"
#include "Runtime/Animator/Animator.h"
#include "Runtime/Animator/Assets/AnimatorController.h"
#include "Runtime/Animator/Assets/Avatar.h"
#include "Runtime/Animator/Bindings/BoundCurves.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Kinetra/Controllers/ControllerConstant.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Shaders/Material.h"
#include "ScriptCore/TypeList.h"
#include <algorithm>
#include <unordered_map>

namespace {
/// The objects below an animated one, by the hashes of their paths, as clips have them.
using AnimatedObjects = std::unordered_map<uint32_t, Transform*>;

void CollectAnimatedObjects(Transform& from, const std::string& path, AnimatedObjects& found) {
    found.emplace(CRC32Name(path), &from);
    for (size_t i = 0; i < from.GetChildCount(); ++i) {
        Transform& child = *from.GetChild(i);
        CollectAnimatedObjects(child, (path.empty() ? "" : path + "/") + child.GetGameObject()->GetName(), found);
    }
}

bool IsThere(const GenericBinding& binding, const AnimatedObjects& objects) {
    const auto target = objects.find(binding.path);
    if (target == objects.end()) return false;
    if (IsTransformBinding(binding) || IsUnboundAnimatorBinding(binding)) return true;
    BoundCurve bound;
    return (binding.isPPtrCurve ? BindPPtrGenericBinding : BindGenericBinding)(binding, *target->second, bound) !=
           kNothingBound;
}

/// An "Animation" names the properties of these two in other ways than an "Animator".
bool IsThere(const FloatCurve& curve, const AnimatedObjects& objects) {
    if (curve.classID == GameObject::kClassID || curve.classID == Material::kClassID)
        return objects.contains(CRC32Name(curve.path));
    return IsThere(MakeGenericBinding(curve.path, curve.classID, PPtr<Object>(curve.script.GetInstanceID()),
                                      curve.attribute, false),
                   objects);
}

bool IsAllThere(const AnimationClip& clip, const AnimatedObjects& objects) {
    const auto hasTransform = [&](const auto& curve) { return objects.contains(CRC32Name(curve.path)); };
    const auto isThere = [&](const auto& animated) { return IsThere(animated, objects); };
    const ClipCurves& curves = clip.curves;
    return std::ranges::all_of(curves.positions, hasTransform) && std::ranges::all_of(curves.rotations, hasTransform) &&
           std::ranges::all_of(curves.scales, hasTransform) && std::ranges::all_of(curves.floats, isThere) &&
           std::ranges::all_of(clip.bindingConstant.genericBindings, isThere);
}

std::vector<AnimationClip*> FindClips(Component& player) {
    ReferenceCollector references;
    references.Visit(player);
    if (auto* animator = DynamicCast<Animator>(&player))
        if (RuntimeAnimatorController* controller = animator->GetRuntimeAnimatorController())
            references.Visit(*controller);
    std::vector<AnimationClip*> clips;
    for (const InstanceID id : references.found)
        if (auto* clip = DynamicCast<AnimationClip>(PPtrToObject(id))) clips.push_back(clip);
    return clips;
}

void AddEventHints(const GameContents& game, PackingHints& hints) {
    const std::vector<const Script::Type*> types = Script::GetAllTypes();
    for (const AnimationClip* clip : game.Find<AnimationClip>())
        for (const AnimationEvent& event : clip->events)
            if (std::ranges::none_of(types, [&](auto* type) { return type->FindMethod(event.functionName); }))
                hints.Add("No script describes the method that these clips' events call",
                          std::string(clip->GetName()) + " (" + event.functionName.c_str() + ")");
}

void AddMisfitHints(const std::vector<Component*>& players, PackingHints& hints) {
    std::unordered_map<const AnimationClip*, std::string> misfits; // empty for clips that fit one of their players
    for (Component* player : players) {
        AnimatedObjects objects;
        CollectAnimatedObjects(*player->GetGameObject()->GetTransform(), "", objects);
        for (const AnimationClip* clip : FindClips(*player)) {
            const std::string name = std::string(clip->GetName()) + " (on " + player->GetName() + ")";
            std::string& misfit = misfits.try_emplace(clip, name).first->second;
            // The others may lack it on purpose, such as a monk the sword.
            if (!misfit.empty() && IsAllThere(*clip, objects)) misfit = "";
        }
    }
    for (const auto& [clip, name] : misfits)
        if (!name.empty()) hints.Add("No such object or property as these clips animate, so it doesn't move", name);
}

void AddClipTypeHints(Animator& animator, PackingHints& hints) {
    const Avatar* avatar = animator.GetAvatar();
    for (const AnimationClip* clip : FindClips(animator)) {
        if (clip->GetAnimationType() == AnimationType::Legacy)
            hints.Add("An \"Animator\" plays only clips of MakeAnimatorClip, and not these", clip->GetName());
        if (clip->GetAnimationType() == AnimationType::Humanoid && !(avatar && avatar->IsHuman()))
            hints.Add("No \"m_Avatar\" of a humanoid, so the clips don't move these figures", animator.GetName());
    }
}

void AddTransitionHints(const AnimatorController& controller, PackingHints& hints) {
    const kinetra::ControllerConstant* constant = controller.GetAsset();
    for (uint32_t i = 0; constant && i < constant->m_StateMachineCount; ++i)
        for (const auto& state : constant->StateMachine(i).m_StateConstantArray)
            for (const auto& transition : state->m_TransitionConstantArray)
                if (transition->m_ConditionConstantArray.empty())
                    hints.Add("A transition from these states never starts, as it has no condition, such as ExitAt(1)",
                              controller.StringFromID(state->m_NameID) + " (of " + controller.GetName() + ")");
}
} // namespace

void AddAnimationHints(const GameContents& game, PackingHints& hints) {
    AddEventHints(game, hints);
    for (const AnimatorController* controller : game.Find<AnimatorController>()) AddTransitionHints(*controller, hints);
    std::vector<Component*> players;
    for (Animation* animation : game.Find<Animation>()) players.push_back(animation);
    for (Animator* animator : game.Find<Animator>()) {
        players.push_back(animator);
        AddClipTypeHints(*animator, hints);
    }
    AddMisfitHints(players, hints);
}
