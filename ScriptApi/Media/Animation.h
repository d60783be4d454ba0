#pragma once
#include "ScriptApi/Media/AnimationState.h"
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {

/// Which other animations stop when one is played.
enum class PlayMode { StopSameLayer = 0, StopAll = 4 };

/// Plays clips by name, each through a state of its own:
///     for (const auto& state : *animation) state->SetSpeed(2);
class Animation : public Behaviour {
public:
    static void Describe(Description<Animation>& type);

    bool Play(PlayMode mode = PlayMode::StopSameLayer); ///< the default clip; false when there is none
    /// A clip that is playing goes on: set its state's time to 0 to start it again. Always returns true: an unknown
    /// name is reported in the log.
    bool Play(const String& animation, PlayMode mode = PlayMode::StopSameLayer);
    void CrossFade(const String& animation) { CrossFade(animation, 0.3f, PlayMode::StopSameLayer); }
    /// The fade length is in seconds, and takes up to half of a clip that plays once.
    void CrossFade(const String& animation, float fadeLength, PlayMode mode);
    void Sample(); ///< applies the states' current times immediately
    bool isPlaying() const;
    bool IsPlaying(const String& name) const;

    int32_t GetStateCount() const;
    Ref<AnimationState> GetStateAtIndex(int32_t index) const; ///< throws UlmarException if the index is out of range

    /// Supports range-based for over the states. Changes during the loop take effect in it.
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
