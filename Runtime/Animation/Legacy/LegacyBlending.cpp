// Blends the states' curves into the bound properties, without looking up names or allocating from the heap.
#include "Runtime/Animation/Legacy/LegacyCurveBinder.h"
#include "Runtime/Math/AnimationCurve.h"
#include "Runtime/Objects/Transform.h"
#include <cassert>

using Kind = LegacyBoundCurve::Kind;

template <class T> static KeyedCurve<T>& AsCurve(void* curve) { return *static_cast<KeyedCurve<T>*>(curve); }

// Forced inline, as both run once for each curve: calls would cost a fifth of the whole blend.
[[gnu::always_inline]] inline static Quaternionf NormalizeBlendedRotation(const Quaternionf& sum) {
    constexpr float kShortest = 0.00001f;
    const float length = Magnitude(sum);
    return length >= kShortest ? sum / length : Quaternionf();
}

template <class T> [[gnu::always_inline]] inline static T BlendSamples(const auto& contributions, size_t index) {
    T sum = T() * 0;
    for (const auto& each : contributions) {
        const T sample = AsCurve<T>(each.curves[index]).EvaluateClamp(each.time);
        if constexpr (std::is_same_v<T, Quaternionf>)
            sum += sample * (Dot(sum, sample) < 0 ? -each.weight : each.weight); // along the shorter arc
        else
            sum += sample * each.weight;
    }
    return sum;
}

static bool IsBlended(const AnimationState& state) {
    return state.IsSampled() && state.GetBlendMode() == AnimationBlendMode::Blend;
}

bool LegacyCurveBinder::Sample(Transform& root, States states, int extraTransformChanges) {
    assert(std::ranges::is_sorted(states, std::greater(), [](const auto& state) { return state->GetLayer(); }));
    if (m_BoundCurves.empty()) return true;
    const bool isWhole = BuildActiveStateMasks(states) ? BlendActiveStates() : BlendStatesPerCurve(states);
    if (!isWhole) return false;
    BlendAdditiveStates(states);
    NotifyAffectedTransforms(root, m_TransformChangeMask | extraTransformChanges);
    return m_IsBound;
}

void LegacyCurveBinder::ForgetActiveStates() {
    m_ActiveStateCount = 0;
    ++m_Version;
}

bool LegacyCurveBinder::BuildActiveStateMasks(States states) {
    size_t count = 0;
    bool hasChanged = false;
    for (const auto& state : states) {
        if (!IsBlended(*state)) continue;
        if (count == kMaxActiveStates) {
            ForgetActiveStates();
            return false;
        }
        hasChanged |= m_ActiveStates[count] != state.get();
        m_ActiveStates[count++] = state.get();
    }
    const bool areMasksStale = m_ActiveStateCount == 0; // the last states may have been forgotten
    if (!hasChanged && count == m_ActiveStateCount && !areMasksStale) return true;

    ForgetActiveStates();
    m_ActiveStateCount = count;
    for (size_t index = 0; index < m_BoundCurves.size(); ++index) {
        uint32_t mask = 0;
        for (size_t k = 0; k < count; ++k) mask |= uint32_t(m_ActiveStates[k]->curves[index] != nullptr) << k;
        m_BoundCurves[index].stateMask = mask;
    }
    return true;
}

/// The highest layer takes its share first, and those below get what is left. The weights then add up to 1.
void LegacyCurveBinder::CalculateLayerWeights(std::span<Contribution> contributions) {
    float remaining = 1, total = 0;
    for (auto first = contributions.begin(); first != contributions.end();) {
        float sum = 0;
        auto last = first;
        for (; last != contributions.end() && last->layer == first->layer; ++last) sum += last->weight;
        const float factor = remaining / std::max(sum, 1.f);
        for (; first != last; ++first) {
            first->weight *= factor;
            total += first->weight;
        }
        remaining = std::max(0.f, remaining * (1 - sum));
    }
    for (Contribution& each : contributions) each.weight = total > 0 ? each.weight / total : 0;
}

/// collect(index) returns the contributions to a bound curve. BlendCurves returns false if a script changed the
/// bindings or the states, which ends the blend.
template <class Collect> bool LegacyCurveBinder::BlendCurves(Collect collect) {
    const uint32_t version = m_Version;
    Object* changed = nullptr; // a component is told once after a run of its own fields
    auto tellChanged = [&] {
        if (changed) std::exchange(changed, nullptr)->AwakeAfterLoad(kAwakeFieldsWritten);
        return m_Version == version;
    };

    for (size_t index = 0; index < m_BoundCurves.size(); ++index) {
        const Contributions& contributions = collect(index);
        if (contributions.empty()) continue;
        const LegacyBoundCurve& bound = m_BoundCurves[index];
        auto transform = [&] { return static_cast<Transform*>(bound.target); };
        if (bound.kind == Kind::Rotation)
            transform()->SetLocalRotationIfChanged(
                NormalizeBlendedRotation(BlendSamples<Quaternionf>(contributions, index)));
        else if (bound.kind == Kind::Position)
            transform()->SetLocalPositionIfChanged(BlendSamples<Vector3f>(contributions, index));
        else if (bound.kind == Kind::Scale)
            transform()->SetLocalScaleIfChanged(BlendSamples<Vector3f>(contributions, index));
        else {
            const float value = BlendSamples<float>(contributions, index);
            if (bound.IsField() && bound.target != changed) {
                if (!tellChanged()) return false;
                changed = bound.target;
            }
            bound.SetValue(value);
            if (m_Version != version) return false;
        }
    }
    return tellChanged();
}

static void AddContribution(const AnimationState& state, auto& contributions) {
    contributions.push_back({.curves = state.curves.data(),
                             .time = state.GetSampleTime(),
                             .weight = state.GetSampleWeight(),
                             .layer = state.GetLayer()});
}

bool LegacyCurveBinder::BlendActiveStates() {
    Contributions contributions;
    contributions.reserve(m_ActiveStateCount);
    uint32_t mask = 0;
    return BlendCurves([&](size_t index) -> const Contributions& {
        if (m_BoundCurves[index].stateMask == mask) return contributions;
        mask = m_BoundCurves[index].stateMask;
        contributions.clear();
        for (uint32_t left = mask; left; left &= left - 1)
            AddContribution(*m_ActiveStates[size_t(std::countr_zero(left))], contributions);
        CalculateLayerWeights(contributions);
        return contributions;
    });
}

bool LegacyCurveBinder::BlendStatesPerCurve(States states) {
    Contributions contributions;
    contributions.reserve(states.size());
    return BlendCurves([&](size_t index) -> const Contributions& {
        contributions.clear();
        for (const auto& state : states)
            if (IsBlended(*state) && state->curves[index]) AddContribution(*state, contributions);
        CalculateLayerWeights(contributions);
        std::erase_if(contributions,
                      [](const Contribution& each) { return each.weight <= AnimationState::kMinimumWeight; });
        return contributions;
    });
}

static Vector3f GetAddedVector(void* curve, float time, float weight) {
    Vector3Curve& keyed = AsCurve<Vector3f>(curve);
    return (keyed.EvaluateClamp(time) - keyed.GetKeys().front().value) * weight;
}

static Quaternionf GetAddedRotation(void* curve, float time, float weight) {
    QuaternionCurve& keyed = AsCurve<Quaternionf>(curve);
    const Quaternionf delta = Conjugate(keyed.GetKeys().front().value) * keyed.EvaluateClamp(time);
    return NormalizeBlendedRotation(Lerp(Quaternionf(), delta.w < 0 ? -delta : delta, weight));
}

void LegacyCurveBinder::BlendAdditiveStates(States states) {
    for (const auto& state : states) {
        if (!state->IsSampled() || state->GetBlendMode() != AnimationBlendMode::Additive) continue;
        const float time = state->GetSampleTime(), weight = std::min(state->GetSampleWeight(), 1.f);
        for (size_t index = 0; index < m_BoundCurves.size(); ++index) {
            const LegacyBoundCurve& bound = m_BoundCurves[index];
            void* curve = state->curves[index];
            if (!curve || !bound.IsTransform()) continue;
            auto& transform = *static_cast<Transform*>(bound.target);
            if (bound.kind == Kind::Position)
                transform.SetLocalPositionIfChanged(transform.GetLocalPosition() + GetAddedVector(curve, time, weight));
            else if (bound.kind == Kind::Scale)
                transform.SetLocalScaleIfChanged(transform.GetLocalScale() + GetAddedVector(curve, time, weight));
            else
                transform.SetLocalRotationIfChanged(
                    NormalizeBlendedRotation(transform.GetLocalRotation() * GetAddedRotation(curve, time, weight)));
        }
    }
}

void LegacyCurveBinder::NotifyAffectedTransforms(Transform& root, int changes) {
    if (!std::exchange(m_AreAffectedTransformsKnown, true)) FindAffectedTransforms(root);
    for (size_t i = 0; i < m_AffectedTransforms.size(); ++i) // a listener may empty the list
        m_AffectedTransforms[i]->NotifyTransformChange(changes);
}
