#pragma once
#include "ScriptApi/Media/Keyframe.h"

namespace UlmarEngine {

/// A smooth curve through keys, held by the engine. It is constant before the first key and after the last one, and 0
/// without keys. Fields of this type are stored with their script.
///     auto ease = New<AnimationCurve>(Array<Keyframe>{{0, 0}, {1, 1}});
class AnimationCurve : public ScriptObject {
public:
    static void Describe(Description<AnimationCurve>& type);
    explicit AnimationCurve(const Array<Keyframe>& keys = {}); ///< accepts keys in any order
    AnimationCurve(const AnimationCurve&) = delete;
    ~AnimationCurve() override { Cleanup(); }

    float Evaluate(float time) const;
    void Cleanup(); ///< releases the curve; afterwards, Evaluate throws NullReferenceException

private:
    void* m_Ptr; ///< the engine object behind this one
};

} // namespace UlmarEngine
