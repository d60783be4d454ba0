/*
 * Gathers animation tracks and compiles them into one muscle clip constant. Every call that brings
 * a curve ends in Add, which keeps a track with its binding, its scalar curves and perhaps a
 * muscle slot. Build sorts the tracks into streamed, dense and constant sections, numbers the
 * curves in that order, and stores each section in its own form. StoreEnds comes after the
 * numbering, because it finds the body, goals and motion by the curve numbers of their slots.
 * sampleRate counts at the moment of each call, so it has to be set before the curves that it
 * should make dense.
 */
#include "Packer/Animation/MuscleClipBuilder.h"
#include "Packer/Animation/BlobParts.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Kinetra/Clips/ClipMotion.h"
#include "Runtime/Kinetra/Clips/HumanClip.h"

using namespace kinetra;
using Curves = std::vector<KeyedCurve<float>>;

// Stored codes for what a curve drives.
static constexpr uint16_t kTransformClass = 4, kAnimatorClass = 95;
static constexpr uint32_t kPositionAttribute = 1, kRotationAttribute = 2, kScaleAttribute = 3;
static constexpr uint8_t kMuscleCustomType = 8;

// ---- collecting

template <class T> static Curves SplitIntoComponents(const KeyedCurve<T>& curve) {
    Curves components;
    // Build serves as a loop over the components: the lambda gets each one as a member pointer,
    // adds a curve for it, and returns a 0 that goes unused. The order of these visits is the
    // order of the curves.
    T::Build([&](auto field) {
        auto& keys = components.emplace_back().ChangeKeys();
        for (const auto& key : curve.GetKeys())
            keys.push_back({key.time, key.value.*field, key.inSlope.*field, key.outSlope.*field});
        return 0.f;
    });
    return components;
}

static GenericBinding MakeBinding(std::string_view path, int classID, uint32_t attribute) {
    GenericBinding binding;
    binding.path = CRC32Name(path);
    binding.classID = uint16_t(classID);
    binding.attribute = attribute;
    return binding;
}

MuscleClipBuilder& MuscleClipBuilder::Add(const GenericBinding& binding, Curves curves, int slot) {
    const bool isDense = sampleRate > 0 && !binding.isPPtrCurve; // dense curves can't step
    // All dense tracks share one rate in Build, that of the last dense track added.
    if (isDense) m_DenseRate = sampleRate;
    m_Tracks.push_back({binding, std::move(curves), isDense, slot});
    return *this;
}

MuscleClipBuilder& MuscleClipBuilder::Loop() {
    options.m_LoopTime = true;
    return *this;
}

MuscleClipBuilder& MuscleClipBuilder::Position(std::string_view path, const KeyedCurve<Vector3f>& curve) {
    return Add(MakeBinding(path, kTransformClass, kPositionAttribute), SplitIntoComponents(curve));
}

MuscleClipBuilder& MuscleClipBuilder::Rotation(std::string_view path, const KeyedCurve<Quaternionf>& curve) {
    return Add(MakeBinding(path, kTransformClass, kRotationAttribute), SplitIntoComponents(curve));
}

MuscleClipBuilder& MuscleClipBuilder::Scale(std::string_view path, const KeyedCurve<Vector3f>& curve) {
    return Add(MakeBinding(path, kTransformClass, kScaleAttribute), SplitIntoComponents(curve));
}

MuscleClipBuilder& MuscleClipBuilder::Float(std::string_view path, int classID, std::string_view field,
                                            const KeyedCurve<float>& curve) {
    if (classID == kTransformClass)
        ReportError("An animator moves a Transform by Position, Rotation and Scale, and not by \"%s\".",
                    std::string(field).c_str());
    return Float(MakeBinding(path, classID, CRC32Name(field)), curve);
}

MuscleClipBuilder& MuscleClipBuilder::Float(const GenericBinding& binding, const KeyedCurve<float>& curve) {
    return Add(binding, {curve});
}

MuscleClipBuilder& MuscleClipBuilder::Parameter(std::string_view name, const KeyedCurve<float>& curve) {
    return Float("", kAnimatorClass, name, curve);
}

MuscleClipBuilder& MuscleClipBuilder::References(GenericBinding binding, const TimedValues<InstanceID>& keys) {
    TimedValues<float> indices;
    for (const auto& [time, object] : keys) {
        // The curve holds indices into m_References, which all calls share: after a first call
        // with three keys, the next begins at 3. An object that comes twice gets two entries.
        indices.push_back({time, float(m_References.size())});
        m_References.emplace_back(object);
    }
    // This is set before Add, which could otherwise make the track dense and so interpolate
    // between indices.
    binding.isPPtrCurve = true;
    return Add(binding, {SteppedCurve(indices)});
}

MuscleClipBuilder& MuscleClipBuilder::Motion(const KeyedCurve<Vector3f>& position,
                                             const KeyedCurve<Quaternionf>& rotation) {
    // The slots follow one another: first the components of the position, then those of the
    // rotation.
    int slot = kMotionSlots;
    for (const auto& curve : SplitIntoComponents(position)) Slot(slot++, curve);
    for (const auto& curve : SplitIntoComponents(rotation)) Slot(slot++, curve);
    return *this;
}

MuscleClipBuilder& MuscleClipBuilder::Muscle(HumanDoF muscle, const KeyedCurve<float>& curve) {
    return Slot(kMuscleSlots + muscle, curve);
}

MuscleClipBuilder& MuscleClipBuilder::Slot(int muscleCurveSlot, const KeyedCurve<float>& curve) {
    // The binding knows the curve by the hash of its name, while the slot goes along so that Build
    // can enter the curve in m_IndexArray.
    GenericBinding binding = MakeBinding("", kAnimatorClass, CRC32Name(GetMuscleCurveName(muscleCurveSlot)));
    binding.customType = kMuscleCustomType;
    return Add(binding, {curve}, muscleCurveSlot);
}

// ---- compiling

static bool NeverChanges(const KeyedCurve<float>& curve) {
    // An infinite slope steps, and a step between equal values changes nothing. Equal values alone
    // aren't enough, as other slopes can make the curve swing out between its keys. A curve
    // without keys counts as unchanging.
    const auto isFlat = [](float slope) { return slope == 0 || std::isinf(slope); };
    return std::ranges::all_of(curve.GetKeys(), [&](const CurveKey<float>& key) {
        return key.value == curve.GetKeys()[0].value && isFlat(key.inSlope) && isFlat(key.outSlope);
    });
}

/// A cubic for each curve and the span that begins at a key, by the keys' times. Curves hold still outside their keys.
static std::map<float, std::vector<StreamedKey>> CollectStreamedKeys(std::span<KeyedCurve<float>> curves) {
    constexpr float kBeforeAll = std::numeric_limits<float>::lowest(), kAfterAll = std::numeric_limits<float>::max();
    std::map<float, std::vector<StreamedKey>> frames;
    for (uint32_t i = 0; i < curves.size(); ++i) {
        const auto& keys = curves[i].GetKeys();
        const auto hold = [&](float time) {
            frames[time].push_back({.curve = i, .a = 0, .b = 0, .c = 0, .d = curves[i].EvaluateClamp(time)});
        };
        hold(kBeforeAll);
        for (int k = 0; k + 1 < int(keys.size()); ++k) {
            KeyedCurve<float>::Cache cubic;
            curves[i].CalculateCacheData(cubic, k, k + 1, 0);
            const float* c = cubic.coefficients;
            // Curves with keys at the same time share a frame. With keys at 0 and 1 in one curve
            // and at 0 and 2 in another, the frame at 0 gets two cubics, and those at 1 and 2 get
            // one hold each.
            frames[keys[k].time].push_back({i, c[0], c[1], c[2], c[3]});
        }
        if (!keys.empty()) hold(keys.back().time);
        if (i == 0) hold(kAfterAll); // the stream ends with a frame that is never reached
    }
    return frames;
}

static void StoreStreamed(StreamedClip& clip, std::span<KeyedCurve<float>> curves, Allocator& arena) {
    std::vector<uint32_t> words;
    const auto append = [&]<class T>(const T& value) {
        for (uint32_t word : std::bit_cast<std::array<uint32_t, sizeof(T) / sizeof(uint32_t)>>(value))
            words.push_back(word);
    };
    // Frames lie one after another in a single array of words, each as its time and key count and
    // then its keys. The map yields them by ascending time.
    for (const auto& [time, keys] : CollectStreamedKeys(curves)) {
        append(StreamedFrame{time, uint32_t(keys.size())});
        for (const StreamedKey& key : keys) append(key);
    }
    clip.curveCount = uint32_t(curves.size());
    CopyArray(clip.data, words, arena);
}

static void StoreDense(DenseClip& clip, std::span<KeyedCurve<float>> curves, float length, float rate,
                       Allocator& arena) {
    if (curves.empty()) return;
    const int steps = std::max(1, int(std::lround(length * rate))); // the last frame falls on the stop time
    clip.m_FrameCount = steps + 1;
    clip.m_CurveCount = uint32_t(curves.size());
    // The rate bends to fit a whole number of steps: 0.51 seconds at 30 gives 15 steps and a rate
    // of 15 / 0.51 = 29.4.
    clip.m_SampleRate = length > 0 ? float(steps) / length : rate;
    float* sample = MakeArray(clip.m_SampleArray, clip.m_FrameCount * curves.size(), arena).data();
    for (int frame = 0; frame <= steps; ++frame)
        for (auto& curve : curves) *sample++ = curve.EvaluateClamp(length * float(frame) / float(steps));
}

static void StoreConstant(ConstantClip& clip, std::span<KeyedCurve<float>> curves, Allocator& arena) {
    // Time 0 is as good as any other, as NeverChanges held for each of these curves.
    std::ranges::transform(curves, MakeArray(clip.data, curves.size(), arena).begin(),
                           [](KeyedCurve<float>& curve) { return curve.EvaluateClamp(0); });
}

/// Stores the values and poses at both ends of the clip, which loop blends, root motion and additive layers need.
static void StoreEnds(ClipMuscleConstant& clip, std::span<KeyedCurve<float>> curves, Allocator& arena) {
    // Both arrays go by the same curve numbers that m_IndexArray holds, and so need the curves of
    // all sections.
    std::vector<float> starts, stops;
    for (KeyedCurve<float>& curve : curves) {
        starts.push_back(curve.EvaluateClamp(clip.m_StartTime));
        stops.push_back(curve.EvaluateClamp(clip.m_StopTime));
    }
    const auto deltas = MakeArray(clip.m_ValueArrayDelta, curves.size(), arena);
    for (size_t i = 0; i < deltas.size(); ++i) deltas[i] = {starts[i], stops[i]};

    HumanPose start, stop;
    HumanPoseFromValues(clip, starts.data(), start);
    HumanPoseFromValues(clip, stops.data(), stop);
    HumanPoseSub(clip.m_DeltaPose, start, stop);
    clip.m_StartX = start.m_RootX;
    clip.m_LeftFootStartX = start.m_GoalArray[kLeftFootGoal].m_X;
    clip.m_RightFootStartX = start.m_GoalArray[kRightFootGoal].m_X;
    clip.m_MotionStartX = XFormFromSlots(clip, kMotionSlots, [&](int32_t curve) { return starts[curve]; });
    clip.m_MotionStopX = XFormFromSlots(clip, kMotionSlots, [&](int32_t curve) { return stops[curve]; });

    // The speeds below divide by the length.
    if (clip.Length() == 0) return;
    // Travel is measured in the frame of the start pose, by the motion curves if there are any and
    // otherwise by the body. Only the ends count: 3 units in 2 seconds give 1.5, whatever lies
    // between.
    const xform travel = HasMotionCurves(clip) ? xformInvMul(clip.m_MotionStartX, clip.m_MotionStopX)
                                               : xformInvMul(start.m_RootX, stop.m_RootX);
    clip.m_AverageSpeed = travel.t / clip.Length();
    clip.m_AverageAngularSpeed = quatToAngles(quatYaw(travel.q)).y / clip.Length();
}

BuiltMuscleClip MuscleClipBuilder::Build() const {
    enum Section { kStreamed, kDense, kConstant, kSectionCount };
    const auto sectionOf = [](const Track& track) {
        // A track goes to one section as a whole, since it has a single binding: if only y of a
        // position moves, x and z stay out of the constant section too.
        return std::ranges::all_of(track.curves, NeverChanges) ? kConstant : track.isDense ? kDense : kStreamed;
    };

    BuiltMuscleClip built;
    built.pptrCurveMapping = m_References;
    ClipMuscleConstant& constant = MakeConstant(built.constant) = options;
    Allocator& arena = built.constant.GetAllocator();

    // Curves are numbered section after section.
    Curves curves;
    size_t counts[kSectionCount] = {};
    for (const Section section : {kStreamed, kDense, kConstant}) {
        for (const Track& track : m_Tracks) {
            if (sectionOf(track) != section) continue;
            // This is the number of the track's first curve, taken before its curves are added.
            // With 3 streamed, 2 dense and 4 constant curves, the sections begin at 0, 3 and 5.
            if (track.muscleCurveSlot >= 0) constant.m_IndexArray[track.muscleCurveSlot] = int32_t(curves.size());
            built.genericBindings.push_back(track.binding);
            curves.insert(curves.end(), track.curves.begin(), track.curves.end());
            counts[section] += track.curves.size();
        }
    }

    constant.m_StartTime = constant.m_StopTime = 0;
    // The latest key of any curve ends the clip, even that of a constant one. StoreDense and
    // StoreEnds need this time, so it is settled before them.
    for (const auto& curve : curves) constant.m_StopTime = std::max(constant.m_StopTime, curve.GetRange().second);

    Clip& clip = MakePart(constant.m_Clip, arena);
    const std::span all(curves);
    StoreStreamed(clip.m_StreamedClip, all.first(counts[kStreamed]), arena);
    StoreDense(clip.m_DenseClip, all.subspan(counts[kStreamed], counts[kDense]), constant.Length(), m_DenseRate, arena);
    StoreConstant(clip.m_ConstantClip, all.last(counts[kConstant]), arena);
    StoreEnds(constant, all, arena);
    MeasureConstant(built.constant);
    return built;
}
