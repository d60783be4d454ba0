#pragma once
#include "Runtime/Modules/IAnimationBinding.h"

/// GenericBinding::attribute, where the class is Transform.
enum class TransformAttribute : uint32_t { Position = 1, Rotation = 2, Scale = 3 };

constexpr int GetTransformBindingFloatCount(TransformAttribute attribute) {
    if (attribute == TransformAttribute::Rotation) return 4;
    return attribute == TransformAttribute::Position || attribute == TransformAttribute::Scale ? 3 : 1;
}

bool IsTransformBinding(const GenericBinding& binding);
int CountCurvesOfBinding(const GenericBinding& binding);

/// What the curves of a muscle clip drive.
struct AnimationClipBindingConstant {
    static constexpr const char* kTypeName = "AnimationClipBindingConstant";
    Vector<GenericBinding, MemLabel::DynamicArray> genericBindings; // in the order of the curves that they cover
    Vector<PPtr<Object>, MemLabel::DynamicArray> pptrCurveMapping;  // a reference curve's value is an index into it

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(genericBindings, "genericBindings");
        transfer.Transfer(pptrCurveMapping, "pptrCurveMapping");
    }
};
