/*
 * Checks a transition's two names by hash; each method looks at its own field, so the names aren't
 * interchangeable.
 */
#include "ScriptApi/Media/AnimatorTransitionInfo.h"
#include "ScriptApi/Media/Animator.h"

namespace UlmarEngine {

bool AnimatorTransitionInfo::IsName(const String& name) const { return Animator::StringToHash(name) == m_Name; }
bool AnimatorTransitionInfo::IsUserName(const String& name) const { return Animator::StringToHash(name) == m_UserName; }

} // namespace UlmarEngine
