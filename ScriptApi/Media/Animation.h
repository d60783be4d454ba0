#pragma once
#include "ScriptApi/Media/AnimationState.h"
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {

/// Which others make way for an animation.
enum class PlayMode { StopSameLayer = 0, StopAll = 4 };

/// Plays clips by name, each through a state of its own:
///     for (const auto& state : *animation) state->SetSpeed(2);
class Animation : public Behaviour {
public:
    static void Describe(Description<Animation>& type);

    bool Play(PlayMode mode = PlayMode::StopSameLayer); ///< the default clip; false when there is none
    /// True even for a name that it doesn't have; the log tells.
    bool Play(const String& animation, PlayMode mode = PlayMode::StopSameLayer);
    void CrossFade(const String& animation) { CrossFade(animation, 0.3f, PlayMode::StopSameLayer); }
    void CrossFade(const String& animation, float fadeLength, PlayMode mode); ///< in seconds
    void Sample();                                                            ///< shows the states' times at once
    bool isPlaying() const;
    bool IsPlaying(const String& name) const;

    int32_t GetStateCount() const;
    Ref<AnimationState> GetStateAtIndex(int32_t index) const; ///< an UlmarException for one that it doesn't have

    /// For a range-based for over the states. What changes meanwhile shows.
    class Enumerator {
    public:
        explicit Enumerator(const Animation* animation) : m_Outer(animation) {}
        bool MoveNext() { return ++m_CurrentIndex < m_Outer->GetStateCount(); }
        Ref<AnimationState> Current() const { return m_Outer->GetStateAtIndex(m_CurrentIndex); }
        void Reset() { m_CurrentIndex = -1; }

        Ref<AnimationState> operator*() const { return Current(); }
        Enumerator& operator++() { return MoveNext(), *this; }
        bool operator!=(std::nullptr_t) const { return m_CurrentIndex < m_Outer->GetStateCount(); }

    private:
        const Animation* m_Outer;
        int32_t m_CurrentIndex = -1;
    };
    Enumerator GetEnumerator() const { return Enumerator(this); }
    Enumerator begin() const { return ++GetEnumerator(); }
    std::nullptr_t end() const { return nullptr; }
};

} // namespace UlmarEngine
