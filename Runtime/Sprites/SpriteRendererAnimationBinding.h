#pragma once
#include "Runtime/Modules/IAnimationBinding.h"
#include "Runtime/Sprites/Sprite.h"
#include "Runtime/Sprites/SpriteRenderer.h"

/// Lets a reference curve named "m_Sprite" swap a renderer's sprite.
class SpriteRendererAnimationBinding final : public IAnimationBinding {
public:
    void SetPPtrValue(const BoundCurve& bound, InstanceID sprite) const override {
        GetTarget(bound).SetSprite(PPtr<Sprite>(sprite));
    }
    InstanceID GetPPtrValue(const BoundCurve& bound) const override {
        return GetTarget(bound).GetSprite().GetInstanceID();
    }
    bool GenerateBinding(std::string_view attribute, bool isPPtrCurve, GenericBinding& binding) const override {
        if (!isPPtrCurve || attribute != "m_Sprite") return false;
        binding.attribute = 0;
        return true;
    }
    int BindValue(Object& target, const GenericBinding&, BoundCurve&) const override {
        return DynamicCast<SpriteRenderer>(&target) ? int(Sprite::kClassID) : kNothingBound;
    }

private:
    static SpriteRenderer& GetTarget(const BoundCurve& bound) {
        return static_cast<SpriteRenderer&>(*bound.targetObject);
    }
};
