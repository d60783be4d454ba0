#pragma once
#include "Packer/Animation/Curves.h"
#include "Runtime/Kinetra/Blobs/OwnedConstant.h"
#include "Runtime/Kinetra/Clips/ClipMuscleConstant.h"
#include "Runtime/Modules/IAnimationBinding.h"

/// A compiled clip. Its bindings say what each curve drives, in the order of the curves.
struct BuiltMuscleClip {
    kinetra::OwnedConstant<kinetra::ClipMuscleConstant> constant;
    std::vector<GenericBinding> genericBindings;
    std::vector<PPtr<Object>> pptrCurveMapping;
};

/// Compiles curves into a clip for the animator:
///     MuscleClipBuilder swing;
///     swing.Rotation("Arm/Hand", LoopingCurve<Quaternionf>({{0, back}, {1, forth}, {2, back}}));
///     swing.Float("Lamp", Light::kClassID, "m_Intensity", LinearCurve<float>({{0, 1}, {2, 0}}));
///     swing.Loop();
/// Paths lead down from the animator, whose own is "". The clip runs from 0 to its last key. What never changes becomes
/// a constant curve; the rest is streamed, or dense while a sample rate is set.
class MuscleClipBuilder {
public:
    /// The loop, mirror and bake options. Build fills in the curves and all that follows from them.
    kinetra::ClipMuscleConstant options;
    float sampleRate = 0; // frames a second, for the curves added from now on; all dense curves take the last one set

    MuscleClipBuilder& Loop();

    MuscleClipBuilder& Position(std::string_view path, const KeyedCurve<Vector3f>& curve);
    MuscleClipBuilder& Rotation(std::string_view path, const KeyedCurve<Quaternionf>& curve);
    MuscleClipBuilder& Scale(std::string_view path, const KeyedCurve<Vector3f>& curve);

    /// A stored float or bool of a component other than a Transform. Script fields and what a binder serves need the
    /// whole binding.
    MuscleClipBuilder& Float(std::string_view path, int classID, std::string_view field,
                             const KeyedCurve<float>& curve);
    MuscleClipBuilder& Float(const GenericBinding& binding, const KeyedCurve<float>& curve);
    /// Drives the controller's float parameter of that name.
    MuscleClipBuilder& Parameter(std::string_view name, const KeyedCurve<float>& curve);
    /// Switches a reference between objects. For the frames of a sprite, the binding is {.classID =
    /// SpriteRenderer::kClassID, .customType = uint8_t(BindKind::Sprite)}, and the last frame has a second key where it
    /// ends.
    MuscleClipBuilder& References(GenericBinding binding, const TimedValues<InstanceID>& keys);

    /// Root motion: the character's position and heading in the clip's space.
    MuscleClipBuilder& Motion(const KeyedCurve<Vector3f>& position, const KeyedCurve<Quaternionf>& rotation);

    // For humanoids. HumanMotion.h works these out from poses.
    MuscleClipBuilder& Muscle(kinetra::HumanDoF muscle, const KeyedCurve<float>& curve);
    MuscleClipBuilder& Slot(int muscleCurveSlot, const KeyedCurve<float>& curve);

    BuiltMuscleClip Build() const;

private:
    /// One bound property, with a curve for each of its components.
    struct Track {
        GenericBinding binding;
        std::vector<KeyedCurve<float>> curves;
        bool isDense = false;
        int muscleCurveSlot = -1;
    };
    MuscleClipBuilder& Add(const GenericBinding& binding, std::vector<KeyedCurve<float>> curves, int slot = -1);

    std::vector<Track> m_Tracks;
    std::vector<PPtr<Object>> m_References;
    float m_DenseRate = 0;
};
