#pragma once
#include "Runtime/Modules/IAnimationBinding.h"

namespace Script {
struct Type;
}

/// A stored field that a curve can write in place: a float, a flag, or a script's reference to an engine object.
struct AnimatableProperty {
    uint32_t attribute;           // CRC-32 of its dotted path: "m_Color.r"
    int32_t offset;               // in the object; for a script's field, in the script half
    BindKind kind;                // Float, Bool or ScriptReference
    bool isMarkedNotAnimated;     // animators leave it alone
    ClassID referencedClass = -1; // of a ScriptReference
};

struct FoundProperty {
    const AnimatableProperty* property = nullptr;
    void* address = nullptr; // for as long as the object lives
};

/// The first object of each class, and of each script class, is described once; from then on this is a binary search.
/// Of a script component it finds the script's own fields alone. Main thread only.
FoundProperty FindAnimatableProperty(Object& object, uint32_t attribute);
void ForgetAnimatableProperties(); // the engine ends

/// The TransformChange bit of a field of a transform's local pose, such as "m_LocalScale.x"; 0 for any other field.
int GetTransformChangeOfField(const Object& object, const void* field);

/// What a curve's value means to a flag.
inline bool AnimatedFloatToBool(float value) {
    constexpr float kThreshold = 0.001f;
    return value > kThreshold || value < -kThreshold;
}
