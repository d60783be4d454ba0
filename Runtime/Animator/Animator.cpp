#include "Runtime/Animator/Animator.h"
#include "Runtime/Animator/AnimatorManager.h"
#include "Runtime/Animator/AnimatorRuntime.h"
#include "Runtime/Animator/Assets/Avatar.h"
#include "Runtime/Animator/Assets/RuntimeAnimatorController.h"
#include "Runtime/Animator/Bindings/KinetraConversion.h"
#include "Runtime/Animator/UpdateAnimators.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/Transfer.h"

static const kinetra::AvatarConstant kEmptyAvatar{};

Animator::Animator() = default;
Animator::~Animator() = default;

template <class Kind> void Animator::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(3);
    transfer.Transfer(m_Avatar, "m_Avatar");
    transfer.Transfer(m_Controller, "m_Controller");
    transfer.Transfer(m_CullingMode, "m_CullingMode");
    transfer.Transfer(m_UpdateMode, "m_UpdateMode");
    transfer.Transfer(m_ApplyRootMotion, "m_ApplyRootMotion", kNotAnimated);
    transfer.Align();
    transfer.Transfer(m_HasTransformHierarchy, "m_HasTransformHierarchy", kNotAnimated);
    transfer.Transfer(m_AllowConstantClipSamplingOptimization, "m_AllowConstantClipSamplingOptimization");
}
IMPLEMENT_TRANSFER(Animator)

RuntimeAnimatorController* Animator::GetRuntimeAnimatorController() const { return m_Controller; }
Avatar* Animator::GetAvatar() const { return m_Avatar; }

// ---- life

void Animator::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    JoinManager(); // the update mode or the controller may have changed
    // A curve on m_Enabled must not send it back to its default states in every frame.
    if (mode == kAwakeFieldsWritten || mode == kAwakeAnimated) return;
    Rebind();
    RefreshRenderers();
}

void Animator::JoinManager() {
    const bool wasPaused = !m_ManagerNode.IsInList();
    m_ManagerNode.Leave();
    if (!IsActiveAndEnabled() || !HasController()) return;
    GetAnimatorManager()->AddAnimator(m_ManagerNode, m_UpdateMode);
    // Its bones may be anywhere, such as those of a hero who lay limp, and no motion leads from there to the next pose.
    if (wasPaused && m_Runtime) m_Runtime->memory->m_FirstEval = true;
}

void Animator::Deactivate(DeactivateMode mode) {
    Super::Deactivate(mode);
    ClearBindings();
    m_Renderers.Clear();
}

void Animator::ReleaseMainThreadResources() { Deactivate(DeactivateMode::ComponentDestroyed); }

// ---- binding

bool Animator::IsControllerBound() const { return m_Runtime && m_Runtime->HasController(); }

bool Animator::IsInitialized() {
    if (IsControllerBound()) [[likely]]
        return true;
    RuntimeAnimatorController* controller = m_Controller;
    if (!m_Runtime || (controller && controller->GetAnimationSetBindings())) Rebind();
    return IsControllerBound();
}

void Animator::Rebind() {
    if (IsDestroyed() || !IsActive()) return;
    // Assets are loaded before anything is bound, as a waking asset makes its users clear their bindings.
    Avatar* avatarAsset = m_Avatar;
    RuntimeAnimatorController* controller = m_Controller;
    const AnimationSetBindings* set = controller ? controller->GetAnimationSetBindings() : nullptr;
    ClearBindings();
    if (avatarAsset) avatarAsset->AddUser(m_AvatarLink);
    if (controller) controller->AddUser(m_ControllerLink);

    const auto& avatar = avatarAsset && avatarAsset->GetAsset() ? *avatarAsset->GetAsset() : kEmptyAvatar;
    Transform& transform = *GetGameObject()->GetTransform();
    Transform* root = FindAvatarRoot(avatar, transform, m_HasTransformHierarchy);
    const auto transforms = GenerateTransformBindingList(root ? *root : transform, avatar, m_HasTransformHierarchy);

    auto runtime = std::make_unique<AnimatorRuntime>();
    if (!runtime->BindAvatar(avatar, transforms, m_HasTransformHierarchy)) return;
    if (set &&
        !runtime->BindController({.set = *set,
                                  .controller = *controller->GetAsset(),
                                  .avatar = avatar,
                                  .transforms = transforms,
                                  .animatorTransform = transform,
                                  .hasTransformHierarchy = m_HasTransformHierarchy,
                                  .allowConstantClipSamplingOptimization = m_AllowConstantClipSamplingOptimization}))
        return;
    runtime->transform = &transform;
    runtime->memory->m_AvatarX = GetWorldXForm(transform);
    m_Runtime = std::move(runtime);
}

void Animator::ClearBindings() {
    if (m_Runtime) InvokeEventListeners(ObjectEvent::LostBindings);
    ++m_BindingsVersion;
    m_Runtime.reset();
    m_ControllerLink.Unlink();
    m_AvatarLink.Unlink();
}

const kinetra::AvatarConstant* Animator::GetAvatarConstant() {
    if (!m_Runtime) Rebind();
    return m_Runtime ? m_Runtime->avatar : nullptr;
}

const kinetra::SkeletonPose* Animator::GetSkeletonPoseOutput() const {
    return m_Runtime && m_Runtime->memory->m_SkeletonPoseOutputReady ? m_Runtime->output->skeletonPose : nullptr;
}

void Animator::TransformChanged(int changes) {
    if (!IsControllerBound()) return;
    const Transform& transform = *GetGameObject()->GetTransform();
    kinetra::xform& root = m_Runtime->memory->m_AvatarX;
    if (changes & kPositionChanged) root.t = ToFloat4(transform.GetPosition());
    if (changes & kRotationChanged) root.q = ToFloat4(transform.GetRotation());
    if (changes & kScaleChanged) root.s = ToFloat4(transform.GetLossyScale(), 1);
}

// ---- culling

void Animator::ComponentAdded(Component* component) {
    if (DynamicCast<Renderer>(component)) RefreshRenderers();
    // A rect transform has taken the place of the plain one, which is destroyed.
    if (auto* transform = DynamicCast<Transform>(component); transform && m_Runtime) m_Runtime->transform = transform;
}

void Animator::RefreshRenderers() {
    if (!IsActive()) return;
    m_Renderers.Clear();
    const bool isCulled = m_CullingMode == AnimatorCullingMode::BasedOnRenderers;
    if (isCulled) WatchRenderersBelow(m_Renderers, *GetGameObject()->GetTransform());
    m_Visible = !isCulled || IsAnyRendererVisible(m_Renderers);
}

void Animator::OnRendererEvent(void* self, Object&, ObjectEvent event) {
    auto& animator = *static_cast<Animator*>(self);
    animator.SetVisible(event == ObjectEvent::BecameVisible || IsAnyRendererVisible(animator.m_Renderers));
}

/// An animator becomes visible after this frame's updates, so its pose is applied at once.
void Animator::SetVisible(bool visible) {
    if (std::exchange(m_Visible, visible) || !visible) return;
    const float deltaTime = GetTimeManager().GetDeltaTime();
    if (deltaTime == 0 || !m_ManagerNode.IsInList() || !IsInitialized()) return;

    Animator* const self = this;
    // The feet must not be stabilized against where they were before it was culled.
    const bool wasFirstEval = std::exchange(m_Runtime->memory->m_FirstEval, true);
    if (wasFirstEval && !m_Runtime->hasUnappliedResult) EvaluateAnimators({&self, 1}, deltaTime, deltaTime);
    ApplyAnimators({&self, 1}, deltaTime);
}
