#pragma once
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine {

/// What the clips of an Animation or Animator do to a transform's scale and rotation.
struct ClipMotion {
    static void Describe(Description<ClipMotion>& type) { type.Struct("UlmarEngine.ClipMotion"); }
    static ClipMotion Find(const Ref<Transform>& transform);

    bool isTurned = false, isScaled = false;
    bool isPlaying = false; ///< whether a clip changes the scale now; otherwise one could be played
    Vector3 from, to;       ///< the scale at the clip's start and end
};

} // namespace UlmarEngine
