/*
 * Turns a stored instance ID into its clip by asking the engine.
 */
#include "ScriptApi/Media/AnimationInfo.h"

namespace UlmarEngine {
namespace {
Native<Ref<AnimationClip>(int32_t instanceID)> clipInstanceToScriptingObject{
    "UlmarEngine.AnimationInfo::ClipInstanceToScriptingObject"};
} // namespace

Ref<AnimationClip> AnimationInfo::clip() const {
    // ID 0 means no clip and gives null without a call to the engine.
    return m_ClipInstanceID ? clipInstanceToScriptingObject(m_ClipInstanceID) : nullptr;
}

} // namespace UlmarEngine
