#include "Runtime/Animation/Legacy/Animation.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Modules/FilledSlots.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/Transfer.h"
#include <optional>

namespace {
struct LegacyAnimationLists {
    MemberList<Animation> update, fixedUpdate;
};
std::optional<LegacyAnimationLists> s_Lists;
} // namespace

template <class Kind> void Animation::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(3);
    transfer.Transfer(m_Animation, "m_Animation", kBasicField);
    transfer.Transfer(m_Animations, "m_Animations", kBasicField);
    transfer.Transfer(m_WrapMode, "m_WrapMode");
    transfer.Transfer(m_PlayAutomatically, "m_PlayAutomatically", kBasicField);
    transfer.Transfer(m_AnimatePhysics, "m_AnimatePhysics");
    transfer.Align();
    transfer.Transfer(m_CullingType, "m_CullingType");

    constexpr AnimationCullingType kBasedOnClipBounds{2}, kBasedOnUserBounds{3}; // in older files
    if (transfer.IsReading() && (m_CullingType == kBasedOnClipBounds || m_CullingType == kBasedOnUserBounds))
        m_CullingType = AnimationCullingType::BasedOnRenderers;
}
IMPLEMENT_TRANSFER(Animation)

// ---- life

static FilledSlots s_Slots;

void Animation::InitializeClass() {
    s_Lists.emplace();
    s_Slots.Fill(gPlayerLoopCallbacks.sendAnimationEvents, UpdateLegacyAnimations);
}

void Animation::CleanupClass() {
    s_Slots.Clear();
    s_Lists.reset();
}

void Animation::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    RegisterCullingRenderers();
    if (m_PlayAutomatically && mode & (kAwakeFromFile | kAwakeCreated | kAwakeActivated) && IsActive())
        PlayDefaultAnimation(PlayMode::StopAll);
}

void Animation::Deactivate(DeactivateMode mode) {
    Super::Deactivate(mode);
    Stop();
    m_Binder.DropBindings();
}

// The states stay until the frame ends: this may be called from within their update.
void Animation::ReleaseMainThreadResources() {
    m_UpdateNode.Leave();
    m_CullingRenderers.Clear();
    m_Binder.DropBindings();
    for (const auto& state : m_AnimationStates) state->ReleaseScriptHandle();
}

void Animation::JoinManager() {
    m_IsNew = true;
    for (const auto& state : m_AnimationStates) state->SkipElapsedTime(); // no time passes while it is disabled
    JoinUpdateList();
}

void Animation::JoinUpdateList() {
    m_UpdateNode.Leave();
    const bool isCulled = !m_Visible && m_CullingType != AnimationCullingType::AlwaysAnimate;
    if (!IsActiveAndEnabled() || isCulled || m_AnimationStates.empty()) return;
    (m_AnimatePhysics ? s_Lists->fixedUpdate : s_Lists->update).Add(m_UpdateNode);
}

// ---- states

Animation::States Animation::GetStates() {
    if (m_AnimationStates.empty() && !m_Animations.empty()) BuildAnimationStates();
    return m_AnimationStates;
}

bool Animation::ValidateLegacyClip(const AnimationClip& clip) const {
    if (clip.GetAnimationType() == AnimationType::Legacy) return true;
    ReportFormatted(__FILE__, __LINE__, kReportWarning, clip.GetInstanceID(),
                    "The AnimationClip '%s' used by the Animation component '%s' must be marked as Legacy.",
                    clip.GetName(), GetName());
    return false;
}

void Animation::BuildAnimationStates() {
    for (AnimationClip* clip : m_Animations) {
        if (!clip || !ValidateLegacyClip(*clip)) continue;
        const AnimationWrapMode mode = clip->wrapMode == AnimationWrapMode::Default ? m_WrapMode : clip->wrapMode;
        m_AnimationStates.push_back(std::make_unique<AnimationState>(clip->GetName(), clip, mode));
    }
    RegisterCullingRenderers();
    JoinUpdateList();
}

void Animation::SortStates() {
    std::ranges::sort(m_AnimationStates, [](const auto& a, const auto& b) {
        return a->GetLayer() != b->GetLayer() ? a->GetLayer() > b->GetLayer() : a->GetName() > b->GetName();
    });
    m_Binder.ForgetActiveStates();
}

void Animation::DeleteMarkedStates() {
    auto isMarked = [](const auto& state) { return state->IsMarkedForDeletion(); };
    if (std::ranges::none_of(m_AnimationStates, isMarked)) return;
    std::erase_if(m_Queue, [&](const QueuedAnimation& queued) { return isMarked(queued.state); });
    std::erase_if(m_AnimationStates, isMarked);
    m_Binder.ForgetActiveStates();
}

// ---- the update

void Animation::UpdateLegacyAnimations() {
    const double time = GetTimeManager().GetTime();
    MemberList<Animation>& list = GetTimeManager().IsInFixedStep() ? s_Lists->fixedUpdate : s_Lists->update;
    list.ForEach([&](Animation& animation) { animation.UpdateAnimation(time); });
}

void Animation::SyncLayer(int layer) {
    if (std::ranges::find(m_SyncedLayers, layer) == m_SyncedLayers.end()) m_SyncedLayers.push_back(layer);
}

void Animation::SyncLayerTime(int layer) {
    auto takesPart = [&](const AnimationState& state) {
        return state.IsEnabled() && state.GetLayer() == layer && state.GetLength() != 0;
    };
    float weightSum = 0, speedSum = 0, timeSum = 0; // speed and time in units of each clip's length
    for (const auto& state : m_AnimationStates) {
        if (!takesPart(*state)) continue;
        const float weight = std::max(state->GetWeight(), 0.f);
        weightSum += weight;
        speedSum += weight * (state->GetSpeed() / state->GetLength());
        timeSum += weight * (state->GetTime() / state->GetLength());
    }
    if (weightSum <= AnimationState::kMinimumWeight) return;
    for (const auto& state : m_AnimationStates) {
        if (!takesPart(*state)) continue;
        state->SetSyncedSpeed(speedSum / weightSum * state->GetLength());
        state->SetTime(timeSum / weightSum * state->GetLength());
    }
}

void Animation::UpdateAnimation(double globalTime) {
    if (m_IsUpdating) return; // re-entered: a script that the update runs has made a renderer visible
    m_IsUpdating = true;
    for (int layer : m_SyncedLayers) SyncLayerTime(layer);

    // Event handlers may add and sort states, so the loop runs over a copy of the list.
    TempVector<AnimationState*> states;
    states.reserve(m_AnimationStates.size());
    for (const auto& state : m_AnimationStates) states.push_back(state.get());
    for (AnimationState* state : states)
        if (state->IsEnabled() && state->UpdateAnimation(globalTime, *this)) state->BeginFinalSample();

    DeleteMarkedStates();
    UpdateQueue();
    Sample();
    for (const auto& state : m_AnimationStates) state->EndFinalSample();
    m_IsUpdating = false;
}

void Animation::Sample() {
    if (IsDestroyed() || std::ranges::none_of(m_AnimationStates, &AnimationState::IsSampled)) return;
    const bool isNew = std::exchange(m_IsNew, false);
    uint32_t dirtyMask = 0;
    for (const auto& state : m_AnimationStates) dirtyMask |= state->TakeDirtyMask();

    Transform& root = *GetGameObject()->GetTransform();
    if (dirtyMask & kRebindDirty || !m_Binder.IsBound()) m_Binder.RebuildBindings(root, m_AnimationStates);
    if (dirtyMask & kOrderDirty) SortStates();
    // A body appears in a first pose. If it moved there within one step, a platform would throw off what lies on it,
    // and a sword would fling away who stands in between.
    const int changes = m_AnimatePhysics && !isNew ? kChangedByPhysicsAnimation : 0;
    const bool isWhole = m_Binder.Sample(root, m_AnimationStates, changes);
    if (!isWhole && !root.IsDestroyed()) root.FlushPendingChanges();
}

// ---- culling

void Animation::RegisterCullingRenderers() {
    m_CullingRenderers.Clear();
    if (m_CullingType != AnimationCullingType::BasedOnRenderers || m_AnimationStates.empty()) return;
    WatchRenderersBelow(m_CullingRenderers, *GetGameObject()->GetTransform());
    SetVisible(IsAnyRendererVisible(m_CullingRenderers));
}

void Animation::OnRendererEvent(void* self, Object&, ObjectEvent event) {
    auto& animation = *static_cast<Animation*>(self);
    animation.SetVisible(event == ObjectEvent::BecameVisible || IsAnyRendererVisible(animation.m_CullingRenderers));
}

void Animation::SetVisible(bool visible) {
    if (std::exchange(m_Visible, visible) == visible) return;
    JoinUpdateList();
    // The states catch up with the time that they were culled for, before this frame is drawn.
    if (m_UpdateNode.IsInList()) UpdateAnimation(GetTimeManager().GetTime());
}
