#pragma once
#include "Runtime/Objects/PPtr.h"
#include <string>
#include <string_view>

// Lets animation clips drive properties that aren't plain stored fields: blend shape weights, material slots and
// values, sprites. The area that owns the property registers a binder, whether or not the engine has an animator:
//     static BlendshapePropertyBinding binding;
//     RegisterIAnimationBinding(BindKind::BlendShapeWeight, &binding); // as the class starts; null as it ends
// Main thread only.

class IAnimationBinding;

/// How a bound curve reaches its property. Clips store the binders' kinds as GenericBinding::customType.
enum class BindKind : uint8_t {
    Unbound = 0,
    Float = 5,
    Bool = 6,
    GameObjectActive = 7,
    ScriptReference = 9,
    // Through a registered binder:
    BlendShapeWeight = 20,
    RendererMaterialSlot = 21,
    RendererMaterialProperty = 22,
    Sprite = 23,
    ScriptBehaviourProperty = 24
};

/// The result of binding a curve: one of these, or for an object reference the class ID of the referenced object.
enum BoundValueType : int { kNothingBound = -1, kBoundBool = 100001, kBoundFloat = 100002 };

/// One animated property, as a clip stores it.
struct GenericBinding {
    uint32_t path = 0;      // CRC-32 of the transform's path below the animator
    uint32_t attribute = 0; // CRC-32 of the field's path, or what the binder's GenerateBinding made
    PPtr<Object> script{};  // for a field of a script
    uint16_t classID = 0;
    uint8_t customType = 0; // a BindKind; 0 for a stored field
    uint8_t isPPtrCurve = 0;
};

/// A direct handle on one property of one object. The animator clears it when the object is destroyed.
struct BoundCurve {
    uintptr_t target = 0; // the field's address, or whatever the binder's BindValue left here, such as an index
    BindKind kind = BindKind::Unbound;
    const IAnimationBinding* binder = nullptr;
    Object* targetObject = nullptr;
};

/// Binds curves to one kind of property. A binder has no state, and overrides the accessors of either floats or
/// references.
class IAnimationBinding {
public:
    virtual ~IAnimationBinding() = default;

    virtual float GetFloatValue(const BoundCurve&) const { return 0; }
    virtual void SetFloatValue(const BoundCurve&, float) const {}
    virtual void SetPPtrValue(const BoundCurve&, InstanceID) const {}
    virtual InstanceID GetPPtrValue(const BoundCurve&) const { return 0; }

    /// Turns a name such as "blendShape.Smile" into binding.attribute. Returns false if the name isn't this binder's.
    virtual bool GenerateBinding(std::string_view attribute, bool isPPtrCurve, GenericBinding& binding) const = 0;
    /// Fills bound.target and returns a BoundValueType or a class ID. It checks the target's class, since a damaged
    /// clip may name any object; the accessors then rely on it.
    virtual int BindValue(Object& target, const GenericBinding& binding, BoundCurve& bound) const = 0;

    // Convert between the name of a curve and the path of the stored field behind it. Empty if there is none.
    virtual std::string SerializedPropertyPathToCurveAttribute(Object&, std::string_view /*path*/) const { return {}; }
    virtual std::string CurveAttributeToSerializedPropertyPath(const BoundCurve&) const { return {}; }
};

/// Replaces the binder of that kind. The caller owns it, and registers null before destroying it.
void RegisterIAnimationBinding(BindKind kind, const IAnimationBinding* binder);
const IAnimationBinding* GetIAnimationBinding(uint8_t customType); // null for unknown types, which files may hold
