/*
 * Answers name and tag queries by hashing the given text and comparing numbers, as the struct
 * holds no strings.
 */
#include "ScriptApi/Media/AnimatorStateInfo.h"
#include "ScriptApi/Media/Animator.h"

namespace UlmarEngine {

bool AnimatorStateInfo::IsName(const String& name) const {
    // Hashed once for both comparisons: "Jump" is matched by m_Name, "Base Layer.Jump" by m_Path.
    const int32_t hash = Animator::StringToHash(name);
    return hash == m_Name || hash == m_Path;
}
bool AnimatorStateInfo::IsTag(const String& tag) const { return Animator::StringToHash(tag) == m_Tag; }

} // namespace UlmarEngine
