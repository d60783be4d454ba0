/*
 * Asks the engine what animation clips do to a transform, and returns the answer by value.
 */
#include "ScriptApi/Media/ClipMotion.h"

namespace UlmarEngine {
namespace {
Native<ClipMotion(const Transform*)> findClipMotion{"UlmarEngine.ClipMotion::Find"};
} // namespace

ClipMotion ClipMotion::Find(const Ref<Transform>& transform) { return findClipMotion(&*transform); }

} // namespace UlmarEngine
