#pragma once
#include "Runtime/Math/AnimationCurve.h"
#include "Runtime/Modules/IAnimationBinding.h"

class ScriptAsset;

// The keyed curves of a clip. A path leads from the animated game object to one below it: "Hips/Spine", or "" for
// itself.

template <class T> struct TransformCurve {
    static constexpr const char* kTypeName = std::is_same_v<T, Quaternionf> ? "QuaternionCurve" : "Vector3Curve";
    std::string path;
    KeyedCurve<T> curve;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(curve, "curve");
        transfer.Transfer(path, "path");
    }
};

/// One property of a component, of the game object, or of a renderer's material.
template <class Curve> struct PropertyCurve {
    std::string path, attribute;
    ClassID classID = 0;
    PPtr<ScriptAsset> script{0}; // the script's class, for a field of a script
    Curve curve;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(curve, "curve");
        transfer.Transfer(attribute, "attribute");
        transfer.Transfer(path, "path");
        transfer.Transfer(classID, "classID");
        transfer.Transfer(script, "script");
    }
};

struct FloatCurve : PropertyCurve<AnimationCurve> {
    static constexpr const char* kTypeName = "FloatCurve";
};

struct PPtrKeyframe {
    static constexpr const char* kTypeName = "PPtrKeyframe";
    float time = 0;
    PPtr<Object> value;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(time, "time");
        transfer.Transfer(value, "value");
    }
};

struct PPtrCurve : PropertyCurve<Vector<PPtrKeyframe, MemLabel::DynamicArray>> {
    static constexpr const char* kTypeName = "PPtrCurve";
};

struct ClipCurves {
    Vector<TransformCurve<Quaternionf>, MemLabel::Animation> rotations;
    Vector<TransformCurve<Vector3f>, MemLabel::Animation> positions, scales;
    Vector<FloatCurve, MemLabel::Animation> floats;
    Vector<PPtrCurve, MemLabel::Animation> references;
};
