#pragma once
#include "Runtime/Modules/IAnimationBinding.h"

class Transform;

// From a clip's GenericBinding to the property itself, and reading and writing that. Main thread only. Nothing is
// reported: what cannot be found stays unbound.

/// Makes what a clip stores for a property, such as "m_Intensity", "material._Color.r" or "blendShape.Smile".
GenericBinding MakeGenericBinding(std::string_view path, ClassID classID, PPtr<Object> script,
                                  std::string_view attribute, bool isPPtrCurve);

/// Whether it is a muscle or root-motion curve, which ClipMuscleConstant::m_IndexArray binds.
bool IsUnboundAnimatorBinding(const GenericBinding& binding);

/// `transform` is the one at the binding's path. Both return the same as IAnimationBinding::BindValue, and leave
/// `bound` unchanged if there is nothing to bind.
int BindGenericBinding(const GenericBinding& binding, Transform& transform, BoundCurve& bound);
int BindPPtrGenericBinding(const GenericBinding& binding, Transform& transform, BoundCurve& bound);

// The setters may run scripts. They return whether they changed a field, whose owner must then be told by
// NotifyAnimatedObjectChanged. An object that is not of the referenced class is set as null.
float GetBoundCurveFloatValue(const BoundCurve& bound);
bool SetBoundCurveFloatValue(const BoundCurve& bound, float value);
InstanceID GetBoundCurveInstanceID(const BoundCurve& bound);
bool SetBoundCurveInstanceID(const BoundCurve& bound, InstanceID id, ClassID referencedClass);
inline void NotifyAnimatedObjectChanged(Object& object) { object.AwakeAfterLoad(kAwakeAnimated); }

const IAnimationBinding& GetScriptBehaviourPropertyBinding(); // binds a script's "m_Enabled"
