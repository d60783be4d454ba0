#pragma once
#include "Runtime/Animation/Legacy/LegacyCurveBinder.h"
#include "Runtime/Objects/Behaviour.h"

enum class AnimationPlayMode : int32_t {
    StopSameLayer = 0,
    Queued = 1, // only for Play: a clone of the state waits until the others in its layer complete
    StopAll = 4
};
enum class AnimationQueueMode : int32_t { CompleteOthers = 0, PlayNow = 2 };
enum class AnimationCullingType : int32_t { AlwaysAnimate = 0, BasedOnRenderers = 1 };

/// Plays legacy clips on its hierarchy, each through an AnimationState that is named after it:
///     animation.Play("Idle");
///     animation.CrossFade("Walk", 0.3f);
/// After the scripts' Update, or in each fixed step, the states move on and fire their events, and those that have a
/// weight are blended. Event handlers may call anything here.
class Animation : public Behaviour {
    ENGINE_CLASS(Animation, Behaviour, 111)
public:
    static constexpr MemLabel kMemLabel = MemLabel::Animation;
    using States = LegacyCurveBinder::States;
    using PlayMode = AnimationPlayMode;

    // The states are made on first use. The list is valid until the component samples or queues again.
    States GetStates();
    void SortStates(); // by layer and name, the highest first, as sampling does
    AnimationState* GetState(std::string_view name);
    AnimationState* GetStateWithClip(const AnimationClip& clip);

    // A state plays on from its time. An unknown name is reported.
    bool Play(std::string_view name, PlayMode mode = PlayMode::StopSameLayer); // true, also if it reports the name
    bool PlayDefaultAnimation(PlayMode mode);                                  // returns false without a default clip
    void CrossFade(std::string_view name, float fadeLength, PlayMode mode = PlayMode::StopSameLayer);
    AnimationState* QueueCrossFade(std::string_view name, float fadeLength, AnimationQueueMode queueMode,
                                   PlayMode mode = PlayMode::StopSameLayer); // returns the clone that will play
    void PlayState(AnimationState& state, PlayMode mode);
    void CrossFadeState(AnimationState& target, float fadeLength, PlayMode mode, bool dequeue);
    AnimationState* QueueCrossFadeState(AnimationState& state, float fadeLength, AnimationQueueMode queueMode,
                                        PlayMode mode);
    void Stop();
    bool IsAnyStatePlaying() const;
    bool IsPlaying(std::string_view name); // true also while a clone of it plays

    /// The layer's states keep in step from now on, each at the same fraction of its length.
    void SyncLayer(int layer);
    void Sample(); // writes the pose of the states as they are, without advancing time or firing events

    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode mode) override;
    void ReleaseMainThreadResources() override;
    static void InitializeClass();
    static void CleanupClass();

protected:
    void JoinManager() override;
    void LeaveManager() override { m_UpdateNode.Leave(); }

private:
    struct QueuedAnimation {
        PlayMode mode;
        float fadeLength;
        AnimationState* state; // a clone
    };

    void JoinUpdateList(); // leaves it if there is nothing to update
    void BuildAnimationStates();
    bool ValidateLegacyClip(const AnimationClip& clip) const;
    AnimationState* FindStateToPlay(std::string_view name);
    bool ValidateAttached(const AnimationState& state) const;
    float ComputeRemainingTime(const QueuedAnimation& queued) const;
    void UpdateQueue();

    static void UpdateLegacyAnimations();
    void UpdateAnimation(double globalTime);
    void SyncLayerTime(int layer);
    void DeleteMarkedStates();

    void RegisterCullingRenderers();
    static void OnRendererEvent(void* self, Object& renderer, ObjectEvent event);
    void SetVisible(bool visible);

    PPtr<AnimationClip> m_Animation{0}; // the default clip
    Vector<PPtr<AnimationClip>, MemLabel::Animation> m_Animations;
    AnimationWrapMode m_WrapMode = AnimationWrapMode::Default; // for clips without a wrap mode
    AnimationCullingType m_CullingType = AnimationCullingType::AlwaysAnimate;
    bool m_PlayAutomatically = true;
    bool m_AnimatePhysics = false; // updates in the fixed steps

    bool m_Visible = false, m_IsUpdating = false;
    bool m_IsNew = true; // whether its next pose is a first one, which doesn't follow from the last
    Vector<std::unique_ptr<AnimationState>, MemLabel::Animation> m_AnimationStates;
    Vector<QueuedAnimation, MemLabel::Animation> m_Queue;
    Vector<int, MemLabel::Animation> m_SyncedLayers;
    LegacyCurveBinder m_Binder;
    WatchedObjects m_CullingRenderers{OnRendererEvent, this};
    MemberList<Animation>::Node m_UpdateNode{this};
};
