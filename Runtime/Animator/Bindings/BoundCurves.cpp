#include "Runtime/Animator/Bindings/BoundCurves.h"
#include "Runtime/Animation/AnimatableProperties.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Modules/IAnimation.h"
#include "Runtime/Objects/KnownClasses.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Sprites/SpriteRenderer.h"

namespace {
constexpr uint8_t kMuscleCustomType = 8;

class ScriptBehaviourPropertyBinding final : public IAnimationBinding {
    static constexpr std::string_view kAttribute = "m_Enabled";

    bool GenerateBinding(std::string_view attribute, bool isPPtrCurve, GenericBinding& binding) const override {
        if (isPPtrCurve || attribute != kAttribute) return false;
        binding.attribute = CRC32Name(attribute);
        return true;
    }
    int BindValue(Object& target, const GenericBinding& binding, BoundCurve&) const override {
        return DynamicCast<ScriptBehaviour>(&target) && binding.attribute == CRC32Name(kAttribute) ? kBoundBool
                                                                                                   : kNothingBound;
    }
    float GetFloatValue(const BoundCurve& bound) const override {
        return static_cast<ScriptBehaviour*>(bound.targetObject)->IsEnabled();
    }
    void SetFloatValue(const BoundCurve& bound, float value) const override {
        static_cast<ScriptBehaviour*>(bound.targetObject)->SetEnabled(AnimatedFloatToBool(value));
    }
};

Component* FindTarget(const GenericBinding& binding, const GameObject& gameObject) {
    if (!ClassRegistry::FindClassInfo(binding.classID)) return nullptr;
    if (binding.classID != ScriptBehaviour::kClassID) return gameObject.FindComponentDerivedFrom(binding.classID);
    const Script::Type* script = ScriptAsset::GetClassOfScript(binding.script.GetInstanceID());
    return script ? gameObject.FindComponentOfClassOrScript({binding.classID, script}) : nullptr;
}

int BindThroughBinder(const GenericBinding& binding, Component& target, BoundCurve& bound) {
    BoundCurve made{.kind = BindKind(binding.customType),
                    .binder = GetIAnimationBinding(binding.customType),
                    .targetObject = &target};
    const int type = made.binder ? made.binder->BindValue(target, binding, made) : kNothingBound;
    if (type != kNothingBound) bound = made;
    return type;
}

int BindFromPropertyTable(const GenericBinding& binding, Component& target, bool isReference, BoundCurve& bound) {
    const auto [property, address] = FindAnimatableProperty(target, binding.attribute);
    if (!property || property->isMarkedNotAnimated || (property->kind == BindKind::ScriptReference) != isReference)
        return kNothingBound;
    bound = {.target = uintptr_t(address), .kind = property->kind, .targetObject = &target};
    if (isReference) return property->referencedClass;
    return property->kind == BindKind::Bool ? kBoundBool : kBoundFloat;
}

int BindComponent(const GenericBinding& binding, Transform& transform, bool isReference, BoundCurve& bound) {
    Component* target = FindTarget(binding, *transform.GetGameObject());
    if (!target) return kNothingBound;
    return binding.customType ? BindThroughBinder(binding, *target, bound)
                              : BindFromPropertyTable(binding, *target, isReference, bound);
}

template <class T> T& FieldOf(const BoundCurve& bound) { return *reinterpret_cast<T*>(bound.target); }
} // namespace

const IAnimationBinding& GetScriptBehaviourPropertyBinding() {
    static const ScriptBehaviourPropertyBinding binding;
    return binding;
}

GenericBinding MakeGenericBinding(std::string_view path, ClassID classID, PPtr<Object> script,
                                  std::string_view attribute, bool isPPtrCurve) {
    static constexpr std::pair<BindKind, ClassID> kBinderClasses[] = {
        {BindKind::BlendShapeWeight, SkinnedMeshRenderer::kClassID},
        {BindKind::RendererMaterialSlot, Renderer::kClassID},
        {BindKind::RendererMaterialProperty, Renderer::kClassID},
        {BindKind::Sprite, SpriteRenderer::kClassID},
        {BindKind::ScriptBehaviourProperty, ScriptBehaviour::kClassID}};

    GenericBinding binding{.path = CRC32Name(path),
                           .attribute = CRC32Name(attribute),
                           .script = script,
                           .classID = uint16_t(classID),
                           .isPPtrCurve = isPPtrCurve};
    for (const auto& [kind, binderClass] : kBinderClasses) {
        const IAnimationBinding* binder = GetIAnimationBinding(uint8_t(kind));
        if (binder && ClassRegistry::IsDerivedFrom(classID, binderClass) &&
            binder->GenerateBinding(attribute, isPPtrCurve, binding))
            binding.customType = uint8_t(kind);
    }
    return binding;
}

bool IsUnboundAnimatorBinding(const GenericBinding& binding) {
    return binding.classID == KnownClasses::kAnimator && binding.customType == kMuscleCustomType;
}

int BindGenericBinding(const GenericBinding& binding, Transform& transform, BoundCurve& bound) {
    if (!binding.customType && binding.classID == KnownClasses::kAnimator)
        return kBoundFloat; // the curve drives a parameter
    if (!binding.customType && binding.classID == GameObject::kClassID) {
        // An animator can't switch off its own game object, as it could never switch it on again.
        if (binding.attribute != CRC32Name("m_IsActive") || !binding.path) return kNothingBound;
        bound = {.kind = BindKind::GameObjectActive, .targetObject = transform.GetGameObject()};
        return kBoundBool;
    }
    return BindComponent(binding, transform, false, bound);
}

int BindPPtrGenericBinding(const GenericBinding& binding, Transform& transform, BoundCurve& bound) {
    return BindComponent(binding, transform, true, bound);
}

float GetBoundCurveFloatValue(const BoundCurve& bound) {
    switch (bound.kind) {
    case BindKind::Float: return FieldOf<float>(bound);
    case BindKind::Bool: return FieldOf<uint8_t>(bound) != 0;
    case BindKind::GameObjectActive: return static_cast<GameObject*>(bound.targetObject)->IsActiveSelf();
    default: return bound.binder->GetFloatValue(bound);
    }
}

bool SetBoundCurveFloatValue(const BoundCurve& bound, float value) {
    const uint8_t flag = AnimatedFloatToBool(value);
    switch (bound.kind) {
    case BindKind::Float: return std::exchange(FieldOf<float>(bound), value) != value;
    case BindKind::Bool: return std::exchange(FieldOf<uint8_t>(bound), flag) != flag;
    case BindKind::GameObjectActive: static_cast<GameObject*>(bound.targetObject)->SetActive(flag); break;
    default: bound.binder->SetFloatValue(bound, value);
    }
    return false;
}

InstanceID GetBoundCurveInstanceID(const BoundCurve& bound) {
    return bound.binder ? bound.binder->GetPPtrValue(bound) : FieldOf<Script::AnyRef>(bound).GetStoredID();
}

bool SetBoundCurveInstanceID(const BoundCurve& bound, InstanceID id, ClassID referencedClass) {
    if (bound.binder) {
        bound.binder->SetPPtrValue(bound, id);
        return false;
    }
    auto& field = FieldOf<Script::AnyRef>(bound);
    if (field.GetStoredID() == id) return false;
    Object* object = PPtrToObject(id);
    const bool fits = object && ClassRegistry::IsDerivedFrom(object->GetClassID(), referencedClass);
    const Script::AnyRef reference(fits ? GetManagedWrapperForObject(object) : nullptr);
    return std::exchange(field, reference) != reference;
}
