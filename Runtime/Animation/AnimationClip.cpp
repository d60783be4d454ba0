#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animation/Legacy/AnimationState.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Kinetra/Clips/ClipMuscleConstant.h"
#include "Runtime/Meshes/Compression/CompressedAnimationCurve.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptAsset.h"
#include "Runtime/Transfer/Transfer.h"

bool IsTransformBinding(const GenericBinding& binding) { return binding.classID == Transform::kClassID; }

int CountCurvesOfBinding(const GenericBinding& binding) {
    return IsTransformBinding(binding) ? GetTransformBindingFloatCount(TransformAttribute(binding.attribute)) : 1;
}

// ---- the stored form

template <> struct StoredForm<GenericBinding> {
    static constexpr const char* kTypeName = "GenericBinding";
    template <class Kind> static void Transfer(GenericBinding& binding, Kind& transfer) {
        transfer.Transfer(binding.path, "path");
        transfer.Transfer(binding.attribute, "attribute");
        transfer.Transfer(binding.script, "script");
        transfer.Transfer(binding.classID, "classID");
        transfer.Transfer(binding.customType, "customType");
        transfer.Transfer(binding.isPPtrCurve, "isPPtrCurve");
    }
};
template <class T> constexpr bool kIsPlainData<TransformCurve<T>> = true;
template <> constexpr bool kIsPlainData<CompressedAnimationCurve> = true;

template <class Kind> void Motion::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(Motion)

template <class Kind> void AnimationClip::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(4);
    transfer.Transfer(m_AnimationType, "m_AnimationType");
    transfer.Transfer(isCompressed, "m_Compressed", kReadOnlyField);
    transfer.Transfer(m_UseHighQualityCurve, "m_UseHighQualityCurve", kReadOnlyField);
    transfer.Align();
    TransferRotationCurves(transfer);
    transfer.Transfer(curves.positions, "m_PositionCurves", kHiddenField);
    transfer.Transfer(curves.scales, "m_ScaleCurves", kHiddenField);
    transfer.Transfer(curves.floats, "m_FloatCurves", kHiddenField);
    transfer.Transfer(curves.references, "m_PPtrCurves", kHiddenField);
    transfer.Transfer(sampleRate, "m_SampleRate");
    transfer.Transfer(wrapMode, "m_WrapMode");
    transfer.Transfer(m_Bounds, "m_Bounds");
    m_MuscleClip.Transfer(transfer, "m_MuscleClipSize", "m_MuscleClip");
    transfer.Transfer(bindingConstant, "m_ClipBindingConstant");
    transfer.Transfer(events, "m_Events", kHiddenField);
}

/// Both lists are stored, and one of them is empty.
template <class Kind> void AnimationClip::TransferRotationCurves(Kind& transfer) {
    decltype(curves.rotations) none;
    CompressedCurves compressed;
    if (isCompressed && transfer.IsWriting()) CompressRotationCurves(compressed);
    transfer.Transfer(isCompressed ? none : curves.rotations, "m_RotationCurves", kHiddenField);
    transfer.TransferTemporary(compressed, "m_CompressedRotationCurves", kHiddenField, nullptr);
    if (isCompressed && transfer.IsReading()) DecompressRotationCurves(compressed);
}
IMPLEMENT_TRANSFER(AnimationClip)

void AnimationClip::CompressRotationCurves(CompressedCurves& compressed) const {
    constexpr float kEarliestTime = -0.00001f;
    bool startsTooEarly = false;
    for (const auto& [path, curve] : curves.rotations) {
        compressed.emplace_back().CompressQuatCurve(path, curve);
        startsTooEarly |= curve.GetRange().first < kEarliestTime;
    }
    if (startsTooEarly)
        ReportFormatted(__FILE__, __LINE__, kReportLog, GetInstanceID(),
                        "Animation Clip %s contains negative time keys. This may cause your animation to look wrong, "
                        "as negative time keys are not supported in compressed animation clips!",
                        GetName());
}

void AnimationClip::DecompressRotationCurves(const CompressedCurves& compressed) {
    curves.rotations.clear();
    for (const CompressedAnimationCurve& record : compressed) {
        if (!record.IsConsistent()) continue;
        auto& [path, curve] = curves.rotations.emplace_back();
        record.DecompressQuatCurve(path, curve);
    }
    if (curves.rotations.size() < compressed.size())
        ReportErrorAbout(
            GetInstanceID(),
            "The animation clip '%s' is damaged: the counts of a compressed rotation curve don't match its "
            "data. That curve is left out.",
            GetName());
}

// ---- life

void AnimationClip::SetMuscleClip(kinetra::OwnedConstant<kinetra::ClipMuscleConstant> muscleClip, AnimationType type) {
    m_ObjectUsers.SendMessageToAll(kOnDidModifyMotion());
    m_MuscleClip = std::move(muscleClip);
    m_AnimationType = type;
}

const char* AnimationClip::FindMuscleClipFault() const {
    if (!m_MuscleClip) return nullptr;
    if (const char* fault = FindFault(*m_MuscleClip)) return fault;
    size_t boundCurves = 0;
    for (const GenericBinding& binding : bindingConstant.genericBindings)
        boundCurves += size_t(CountCurvesOfBinding(binding));
    return boundCurves > ClipCurveCount(*m_MuscleClip) ? "it binds more curves than it has" : nullptr;
}

void AnimationClip::DropMuscleClip() {
    m_MuscleClip.Release();
    bindingConstant = {};
}

void AnimationClip::CheckConsistency() {
    if (m_AnimationType < AnimationType::Legacy || m_AnimationType > AnimationType::Humanoid) {
        m_AnimationType = AnimationType::Legacy;
        DropMuscleClip();
    } else if (const char* fault = FindMuscleClipFault()) {
        ReportErrorAbout(GetInstanceID(), "The animation clip '%s' is damaged, and no animator will play it: %s.",
                         GetName(), fault);
        DropMuscleClip();
    }
}

void AnimationClip::AwakeAfterLoad(AwakeMode) {
    m_ObjectUsers.SendMessageToAll(kOnDidModifyMotion());
    m_Range = ComputeRange();
    m_States.ForEach([&](AnimationState& state) { state.OnAnimationClipChanged(this); });
}

// The curves and events stay until the frame ends: a sample or an event handler may be under way.
void AnimationClip::ReleaseMainThreadResources() {
    m_States.ForEach([](AnimationState& state) { state.OnAnimationClipChanged(nullptr); });
    m_ObjectUsers.SendMessageToAll(kOnDidModifyMotion());
    m_ObjectUsers.Clear();
    DropMuscleClip();
}

// ---- times

TimeRange AnimationClip::ComputeRange() const {
    constexpr float kInfinity = std::numeric_limits<float>::infinity();
    TimeRange range{kInfinity, -kInfinity};
    auto widen = [&](std::pair<float, float> times) {
        range = {std::min(range.start, times.first), std::max(range.end, times.second)};
    };
    for (const auto& each : curves.rotations) widen(each.curve.GetRange());
    for (const auto& each : curves.positions) widen(each.curve.GetRange());
    for (const auto& each : curves.scales) widen(each.curve.GetRange());
    for (const auto& each : curves.floats) widen(each.curve.GetRange());
    for (const auto& each : curves.references) // the last object is shown for one frame
        if (!each.curve.empty()) widen({each.curve.front().time, each.curve.back().time + 1 / sampleRate});
    if (!events.empty()) widen({events.front().time, events.back().time});
    return range.start == kInfinity && range.end == -kInfinity ? TimeRange{0, 1} : range;
}

float AnimationClip::GetLength() const {
    return IsAnimatorMotion() && m_MuscleClip ? m_MuscleClip->Length() : m_Range.end;
}

void AnimationClip::FireAnimationEvents(float from, float to, Component& target) {
    auto fireWhere = [&](auto isPassed) {
        for (size_t i = 0; i < events.size(); ++i)
            if (isPassed(events[i].time)) FireAnimationEvent(events[i], nullptr, target);
    };
    // Events at 0 belong to the step that leaves 0, not to one that arrives there.
    if (from < to) fireWhere([&](float time) { return time == 0 ? from <= 0 && to > 0 : time > from && time <= to; });
    if (from > to) {
        fireWhere([&](float time) { return time > from; });
        fireWhere([&](float time) { return time < to || (time == to && time != 0); });
    }
}
