#pragma once
#include "Runtime/Animation/WrapMode.h"
#include "Runtime/Core/MemberList.h"
#include "Runtime/Objects/PPtr.h"
#include "ScriptCore/Ref.h"
#include <string>

class AnimationClip;
class Component;
class Transform;

enum class AnimationBlendMode : int32_t {
    Blend,
    Additive // adds the difference from the clip's first keys to the blended pose
};

/// Wraps a time into the range. The mode Default and unknown modes leave it as it is.
float WrapTime(TimeRange range, AnimationWrapMode mode, float time);

/// What the component must redo before it samples again: bind the curves, or sort the states.
enum AnimationDirtyBits : uint32_t { kRebindDirty = 1, kOrderDirty = 2 };

/// How an Animation plays one clip: the time, the weight and its fade, and which event comes next. The component owns
/// it. Times are in seconds.
class AnimationState : public Labeled<MemLabel::Animation> {
public:
    static constexpr float kMinimumWeight = 0.0001f;     // a state is sampled only above this weight
    static constexpr float kShortestFadeLength = 0.001f; // in seconds; a fade up to this length is a jump

    AnimationState(std::string name, AnimationClip* clip, AnimationWrapMode wrapMode);
    ~AnimationState();
    /// A state for a queued play, with the same clip, layer and curves. It is deleted when it stops.
    AnimationState* MakeQueuedClone() const;

    const std::string& GetName() const { return m_Name; }
    AnimationClip* GetClip() const { return m_Clip; } // null once that is destroyed
    bool IsQueuedClone() const { return m_IsQueuedClone; }
    bool IsCloneOf(std::string_view name) const { return m_IsQueuedClone && m_ParentName == name; }
    void OnAnimationClipChanged(AnimationClip* clip); // the clip was read again, or destroyed if null

    // Time
    float GetTime() const { return float(m_Time); } // keeps counting through loops
    void SetTime(float time);
    float GetLength() const { return m_ClipRange.end; }
    float GetRemainingTime() const; // infinity when it never stops by itself
    float GetSpeed() const { return m_Speed; }
    void SetSpeed(float speed);
    void SetSyncedSpeed(float speed) { m_SyncedSpeed = speed; }
    void SetWrapMode(AnimationWrapMode mode);

    // Playing
    bool IsEnabled() const { return m_IsEnabled; }
    void SetEnabled(bool enabled);
    void SkipElapsedTime(); // the next step begins now, not where the last one ended
    void Stop();            // rewinds, and keeps the weight
    bool IsMarkedForDeletion() const { return m_IsMarkedForDeletion; }
    void MarkForDeletion() { m_IsMarkedForDeletion = true; }
    /// Advances the state to the game's time, and sends the events on the way to the target. Returns true if the state
    /// stopped.
    bool UpdateAnimation(double globalTime, Component& target);

    // Weight
    float GetWeight() const { return m_Weight; }
    void SetWeight(float weight) { m_Weight = weight; } // a running fade continues from there
    void SetWeightImmediate(float weight);              // ends a running fade
    void Fade(bool stopWhenFaded, float targetWeight, float length);
    /// In seconds. A clip that plays once must have faded in before it fades out, or a short jab would never be seen.
    float GetLongestFade() const;
    void SetFadeOutLength(float length) { m_FadeOutLength = length; } // the fade at the end of a clip that plays once
    /// Whether it has ended, and is only held there until another clip has faded it out.
    bool IsOver() const { return m_StopsWhenFaded && HasEnded(); }
    bool IsPlaying() const { return m_IsEnabled && !IsOver(); }

    // Blending
    int GetLayer() const { return m_Layer; }
    void SetLayer(int layer);
    AnimationBlendMode GetBlendMode() const { return m_BlendMode; }
    void SetBlendMode(AnimationBlendMode mode) { m_BlendMode = mode; }
    /// Once any transform has been added, the state moves only those that were.
    void AddMixingTransform(const Transform& transform, bool recursive);
    bool ShouldMixTransform(const Transform& transform) const;
    uint32_t TakeDirtyMask() { return std::exchange(m_DirtyMask, 0); }

    // Sampling. A state that has stopped by itself is sampled once more at its end, with the lowest weight that is
    // sampled: alone it shows in full, and beside others hardly at all.
    void BeginFinalSample() { m_HasFinalSample = true; }
    void EndFinalSample() { m_HasFinalSample = false; }
    bool IsSampled() const { return m_Clip && (m_IsEnabled ? m_Weight > kMinimumWeight : m_HasFinalSample); }
    float GetSampleTime() const { return m_IsEnabled ? m_WrappedTime : m_SavedWrappedTime; }
    float GetSampleWeight() const { return m_IsEnabled ? m_Weight : m_SavedWeight; }

    /// For each bound curve of the component: the clip's KeyedCurve of the type that it takes, or null.
    Vector<void*, MemLabel::Animation> curves;

    Script::AnyRef GetScriptHandle(); // returns the same UlmarEngine::AnimationState each time
    void ReleaseScriptHandle();       // scripts' references to it then read as null

private:
    static constexpr float kFinalSampleWeight = 0.0001001f;
    // After a long step, such as that of a foe who comes into view, the clip that he died by may have ended together
    // with the one that it replaced.
    static constexpr float kReplacedSampleWeight = 0.000001f;

    enum class EventCursor : uint8_t {
        Valid,
        MustSeek,     // after a change of time or direction
        NothingAhead, // the search found no event
        PausedOnEvent
    };
    /// A stretch of the clip that a step passes over in one direction.
    struct EventWindow {
        bool forward;   // through the clip
        bool timeGrows; // the direction of the state's time, which differs on the way back of a ping-pong
        float end;      // in clip time, like the times of events
        // One moment of the pass, in clip time and in the state's time, which counts on through loops.
        float clipTime;
        double stateTime;

        double GetStateTime(float eventTime) const;
    };

    bool IsFinite() const { return m_WrapMode <= AnimationWrapMode::Once; }
    double GetTimeLeft() const; // in seconds; infinity when it never stops by itself
    bool HasEnded() const { return GetTimeLeft() < 0; }
    int GetPingPongCycle(double time) const;
    void AdvanceTime(float delta, Component& target);
    float FoldTime(float unfolded) const;
    bool UpdateWeight(float deltaTime); // returns true if the state stopped

    void FireEventsOfStep(double oldTime, float unfolded, float wrapped, Component& target);
    /// Fires events up to a clip time, in modes in which clip and state run in the same direction. startTime is the
    /// state's time at the clip's start. Returns false when a handler has ended the step.
    bool FireEventsUpTo(float end, double startTime, bool forward, Component& target);
    void FireLoopEvents(float unfolded, float wrapped, Component& target);
    void FirePingPongEvents(double oldTime, float wrapped, Component& target);
    bool FireEvents(const EventWindow& window, Component& target); // returns false when a handler has ended the step
    void SeekEvent(bool forward);
    void SetEventIndex(int index);
    void AnchorOnEvent(const EventWindow& window, float eventTime);

    AnimationClip* m_Clip = nullptr;
    float m_Weight = 0, m_SavedWeight = 0;
    float m_WrappedTime = 0, m_SavedWrappedTime = 0;
    int m_Layer = 0;
    AnimationBlendMode m_BlendMode = AnimationBlendMode::Blend;
    AnimationWrapMode m_WrapMode;
    TimeRange m_ClipRange;
    double m_Time = 0, m_LastGlobalTime = 0;
    double m_FadeStart = 0;               // in the game's time
    float m_Speed = 1, m_SyncedSpeed = 1; // time advances at the synced speed, which SyncLayer adjusts
    float m_TargetWeight = 0, m_FadeSpeed = 0, m_FadeOutLength = 0;
    int m_EventIndex = -1; // the next event to fire
    uint32_t m_DirtyMask = kRebindDirty | kOrderDirty;
    EventCursor m_EventCursor = EventCursor::MustSeek;
    bool m_IsEnabled = false, m_HasFinalSample = false;
    bool m_IsFading = false, m_StopsWhenFaded = false;
    bool m_IsQueuedClone = false, m_IsMarkedForDeletion = false;
    bool m_WasTimeSet = false; // whether an event handler has set the time during this step

    struct MixingTransform {
        PPtr<Transform> transform;
        bool recursive;
    };
    Vector<MixingTransform, MemLabel::Animation> m_MixingTransforms;
    MemberList<AnimationState>::Node m_StateListNode{this};
    std::string m_Name, m_ParentName;
    Script::AnyRef m_ScriptHandle;
};
