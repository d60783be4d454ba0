#pragma once
#include "Runtime/Modules/IAnimationBinding.h"

/// Lets animation clips drive a skinned mesh renderer's blend-shape weights, as the float "blendShape.<channel name>".
class BlendshapePropertyBinding final : public IAnimationBinding {
public:
    float GetFloatValue(const BoundCurve& bound) const override;
    void SetFloatValue(const BoundCurve& bound, float value) const override;
    bool GenerateBinding(std::string_view attribute, bool isPPtrCurve, GenericBinding& binding) const override;
    int BindValue(Object& target, const GenericBinding& binding, BoundCurve& bound) const override;
    std::string SerializedPropertyPathToCurveAttribute(Object& target, std::string_view path) const override;
    std::string CurveAttributeToSerializedPropertyPath(const BoundCurve& bound) const override;
};
