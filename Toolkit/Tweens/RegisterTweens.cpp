/*
 * Registers the tween components, together with the fields that animations drive and the position
 * spring, in a single call.
 */
#include "Toolkit/Tweens/RegisterTweens.h"
#include "Toolkit/Tweens/AnimatedAlpha.h"
#include "Toolkit/Tweens/AnimatedColor.h"
#include "Toolkit/Tweens/AnimatedWidget.h"
#include "Toolkit/Tweens/SpringPosition.h"
#include "Toolkit/Tweens/TweenAlpha.h"
#include "Toolkit/Tweens/TweenColor.h"
#include "Toolkit/Tweens/TweenFOV.h"
#include "Toolkit/Tweens/TweenHeight.h"
#include "Toolkit/Tweens/TweenOrthoSize.h"
#include "Toolkit/Tweens/TweenPosition.h"
#include "Toolkit/Tweens/TweenRotation.h"
#include "Toolkit/Tweens/TweenScale.h"
#include "Toolkit/Tweens/TweenTransform.h"
#include "Toolkit/Tweens/TweenVolume.h"
#include "Toolkit/Tweens/TweenWidth.h"
#include "Toolkit/Tweens/UITweener.h"

void UlmarEngine::Brix::RegisterToolkitTweens() {
    // The types are template arguments, so each one needs its header included above. A new
    // component of this folder has to be added in both places; its own Describe then supplies the
    // details.
    RegisterTypes<AnimatedAlpha, AnimatedColor, AnimatedWidget, SpringPosition, TweenAlpha, TweenColor, TweenFOV,
                  TweenHeight, TweenOrthoSize, TweenPosition, TweenRotation, TweenScale, TweenTransform, TweenVolume,
                  TweenWidth, UITweener>();
}
