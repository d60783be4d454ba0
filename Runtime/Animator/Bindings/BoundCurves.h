#pragma once
#include "Runtime/Modules/IAnimationBinding.h"

class Transform;

// From a clip's GenericBinding to the property itself, and reading and writing that. Main thread only. Nothing is
// reported: what cannot be found stays unbound.

/// What a clip stores for a property, such as "m_Intensity", "material._Color.r" or "blendShape.Smile".
GenericBinding MakeGenericBinding(std::string_view path, ClassID classID, PPtr<Object> script,
                                  std::string_view attribute, bool isPPtrCurve);

/// A muscle or root-motion curve, which the runtime finds by itself.
bool IsUnboundAnimatorBinding(const GenericBinding& binding);

/// `transform` is where the binding's path leads. Both answer as IAnimationBinding::BindValue does, and leave `bound`
/// as it is when they bind nothing.
int BindGenericBinding(const GenericBinding& binding, Transform& transform, BoundCurve& bound);
int BindPPtrGenericBinding(const GenericBinding& binding, Transform& transform, BoundCurve& bound);

// The setters may run scripts. They answer whether they changed a field, whose owner then has to be told.
float GetBoundCurveFloatValue(const BoundCurve& bound);
bool SetBoundCurveFloatValue(const BoundCurve& bound, float value);
InstanceID GetBoundCurveInstanceID(const BoundCurve& bound);
bool SetBoundCurveInstanceID(const BoundCurve& bound, InstanceID id, ClassID referencedClass); // null for another class
inline void NotifyAnimatedObjectChanged(Object& object) { object.AwakeAfterLoad(kAwakeAnimated); }

const IAnimationBinding& GetScriptBehaviourPropertyBinding(); // of a script's "m_Enabled"
