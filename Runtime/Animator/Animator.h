#pragma once
#include "Runtime/Animation/WatchedObjects.h"
#include "Runtime/Animator/Bindings/BindingsGuard.h"
#include "Runtime/Core/MemberList.h"
#include "Runtime/Objects/Behaviour.h"
#include "Runtime/Objects/Loading/DependencyList.h"
#include <memory>

struct AnimatorRuntime;
class Avatar;
class RuntimeAnimatorController;
namespace kinetra {
struct AvatarConstant;
struct SkeletonPose;
} // namespace kinetra

enum class AnimatorCullingMode : int32_t {
    AlwaysAnimate = 0,
    BasedOnRenderers = 1 // while no renderer below it is visible, only states, events and root motion go on
};
enum class AnimatorUpdateMode : int32_t { Normal = 0, AnimatePhysics = 1, UnscaledTime = 2 };

struct AnimatorStateInfo {
    uint32_t m_Name = 0, m_Path = 0;
    float m_NormalizedTime = 0, m_Length = 0;
    uint32_t m_Tag = 0;
    int32_t m_Loop = 0;
};

/// Plays a controller on its game object's hierarchy, through an avatar if it has one. It binds them to the hierarchy
/// in AwakeAfterLoad. A change of the avatar, the controller or a clip clears the bindings; the next update binds
/// again, and starts in the default states. UpdateAnimators.h describes a frame.
class Animator : public Behaviour {
    ENGINE_CLASS(Animator, Behaviour, 95)
public:
    static constexpr MemLabel kMemLabel = MemLabel::Animation;
    Animator();

    RuntimeAnimatorController* GetRuntimeAnimatorController() const;
    bool HasController() const { return m_Controller.GetInstanceID(); }
    Avatar* GetAvatar() const;
    AnimatorUpdateMode GetUpdateMode() const { return m_UpdateMode; }
    bool AppliesRootMotion() const { return m_ApplyRootMotion; }
    bool HasTransformHierarchy() const { return m_HasTransformHierarchy; }
    bool IsVisible() const { return m_Visible; }

    // Parameters and states, by the CRC-32 of their names. Nothing happens while no controller is bound.
    enum class ParameterResult { Done, TypeMismatch, DoesNotExist, NotBound, ControlledByCurve };
    ParameterResult SetBoolByID(uint32_t id, bool value); // sets a bool or a trigger
    void ReportParameterResult(ParameterResult result, const char* name) const;
    bool GetCurrentStateInfo(int layer, AnimatorStateInfo& info) const;
    /// Takes effect at the next evaluation. Layer -1 is the first that has the state. With a time of minus infinity,
    /// the state plays on if it is the current one.
    void GotoState(int layer, uint32_t stateID, float normalizedTime, float transitionDuration = 0,
                   float transitionTime = 0);

    // Binding
    bool IsInitialized(); // binds if necessary; true when there is a controller to evaluate
    void Rebind();
    void ClearBindings();
    AnimatorRuntime* GetRuntime() const { return m_Runtime.get(); } // null while it is not bound
    BindingsGuard GuardBindings() const { return BindingsGuard(m_BindingsVersion); }
    const kinetra::AvatarConstant* GetAvatarConstant();         // binds if necessary
    const kinetra::SkeletonPose* GetSkeletonPoseOutput() const; // in world space; null for a rig with transforms

    void TransformChanged(int changes);
    void ComponentAdded(Component* component);
    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode mode) override;
    void ReleaseMainThreadResources() override;
    unsigned GetWantedMessagesMask() const override { return kWantsOnTransformChanged; }

protected:
    ~Animator() override;
    void JoinManager() override;
    void LeaveManager() override { m_ManagerNode.Leave(); }

private:
    bool IsControllerBound() const;
    bool IsValidLayer(int layer) const; // reports a layer that the bound controller lacks
    int FindLayerOfState(uint32_t stateID) const;

    void RefreshRenderers();
    static void OnRendererEvent(void* self, Object& renderer, ObjectEvent event);
    void SetVisible(bool visible);

    PPtr<Avatar> m_Avatar{0};
    PPtr<RuntimeAnimatorController> m_Controller{0};
    AnimatorCullingMode m_CullingMode = AnimatorCullingMode::AlwaysAnimate;
    AnimatorUpdateMode m_UpdateMode = AnimatorUpdateMode::Normal;
    bool m_ApplyRootMotion = true;
    bool m_HasTransformHierarchy = true; // the bones are game objects; else it poses a skeleton for skinned meshes
    bool m_AllowConstantClipSamplingOptimization = true;

    bool m_Visible = false;
    uint32_t m_BindingsVersion = 0;
    std::unique_ptr<AnimatorRuntime> m_Runtime;
    WatchedObjects m_Renderers{OnRendererEvent, this};
    DependencyNode m_AvatarLink{this}, m_ControllerLink{this};
    MemberList<Animator>::Node m_ManagerNode{this};
};
