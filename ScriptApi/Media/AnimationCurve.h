#pragma once
#include "ScriptApi/Media/Keyframe.h"

namespace UlmarEngine {

/// A smooth line through keys, as the engine has it. Before the first key and behind the last one it stays level;
/// without keys it is 0. Fields of this type are stored with their script.
///     auto ease = New<AnimationCurve>(Array<Keyframe>{{0, 0}, {1, 1}});
class AnimationCurve : public ScriptObject {
public:
    static void Describe(Description<AnimationCurve>& type);
    explicit AnimationCurve(const Array<Keyframe>& keys = {}); ///< in any order
    AnimationCurve(const AnimationCurve&) = delete;
    ~AnimationCurve() override { Cleanup(); }

    float Evaluate(float time) const;
    void Cleanup(); ///< from then on Evaluate throws NullReferenceException

private:
    void* m_Ptr; ///< the engine's half
};

} // namespace UlmarEngine
