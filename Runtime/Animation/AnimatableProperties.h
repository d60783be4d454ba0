#pragma once
#include "Runtime/Modules/IAnimationBinding.h"

namespace Script {
struct Type;
}

/// A stored field that a curve can write in place: a float, a flag, or a script's reference to an engine object.
struct AnimatableProperty {
    uint32_t attribute;           // CRC-32 of its dotted path: "m_Color.r"
    int32_t offset;               // in bytes from the object; for a script's field, from its script half
    BindKind kind;                // Float, Bool or ScriptReference
    bool isMarkedNotAnimated;     // animators must not write it
    ClassID referencedClass = -1; // the class that a ScriptReference accepts
};

struct FoundProperty {
    const AnimatableProperty* property = nullptr;
    void* address = nullptr; // valid for as long as the object lives
};

/// The first object of each class, and of each script class, is described once; from then on this is a binary search.
/// In a script component it finds only the script's own fields. Main thread only.
FoundProperty FindAnimatableProperty(Object& object, uint32_t attribute);
void ForgetAnimatableProperties(); // frees all descriptions when the engine ends

/// The TransformChange bit of a field of a transform's local pose, such as "m_LocalScale.x"; 0 for any other field.
int GetTransformChangeOfField(const Object& object, const void* field);

/// How a float curve sets a flag: it is true for every value that is not close to 0.
inline bool AnimatedFloatToBool(float value) {
    constexpr float kThreshold = 0.001f;
    return value > kThreshold || value < -kThreshold;
}
