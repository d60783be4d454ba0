#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Graphics/RegisterGraphicsTypes.h"
#include "ScriptApi/Input/RegisterInputTypes.h"
#include "ScriptApi/Math/RegisterMathTypes.h"
#include "ScriptApi/Media/AnimationCurve.h"
#include "ScriptApi/Object/RegisterObjectTypes.h"
#include "ScriptApi/Services/RegisterServiceTypes.h"

namespace Api = UlmarEngine;

void BindCore() {
    Api::RegisterMathTypes();
    Api::RegisterObjectTypes();
    Api::RegisterInputTypes();
    Api::RegisterServiceTypes();
    Api::RegisterGraphicsTypes();
    Script::RegisterTypes<Api::AnimationCurve>();
    BindNatives(BindObjectNatives);
    BindNatives(BindObjectSearchNatives);
    BindNatives(BindScriptableObjectNatives);
    BindNatives(BindGameObjectNatives);
    BindNatives(BindComponentNatives);
    BindNatives(BindScriptBehaviourNatives);
    BindNatives(BindAsyncOperationNatives);
    BindNatives(BindTransformNatives);
    BindNatives(BindLayerMaskNatives);
    BindNatives(BindMathNatives);
    BindNatives(BindDebugNatives);
    BindNatives(BindApplicationNatives);
    BindNatives(BindSystemInfoNatives);
    BindNatives(BindScreenNatives);
    BindNatives(BindGradientNatives);
    BindNatives(BindAnimationCurveNatives);
}
