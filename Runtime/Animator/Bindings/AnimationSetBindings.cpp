#include "Runtime/Animator/Bindings/AnimationSetBindings.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animator/Bindings/BoundCurves.h"
#include "Runtime/Kinetra/Values/PredefinedIDs.h"
#include "Runtime/Modules/IAnimation.h"
#include "Runtime/Objects/KnownClasses.h"
#include <cstring>
#include <map>

using namespace kinetra;

namespace {
struct GenericBindingOrder {
    static auto KeyOf(const GenericBinding& b) {
        if (IsTransformBinding(b)) return std::tuple(-1, uint8_t(0), uint8_t(0), b.attribute, 0, b.path);
        return std::tuple(int(b.classID), b.isPPtrCurve, b.customType, b.path, b.script.GetInstanceID(), b.attribute);
    }
    bool operator()(const GenericBinding& a, const GenericBinding& b) const { return KeyOf(a) < KeyOf(b); }
};

struct SetBindingInfo {
    ValueType type = ValueType::None;
    uint32_t slot = 0;
    bool isVarying = false;
    float4 constant{};
};

ValueType GetValueType(const GenericBinding& binding) {
    if (!IsTransformBinding(binding)) {
        if (binding.isPPtrCurve) return ValueType::Int;
        return IsUnboundAnimatorBinding(binding) ? ValueType::None : ValueType::Float;
    }
    switch (TransformAttribute(binding.attribute)) {
    case TransformAttribute::Position: return ValueType::Position;
    case TransformAttribute::Rotation: return ValueType::Quaternion;
    case TransformAttribute::Scale: return ValueType::Scale;
    }
    return ValueType::None;
}

/// Calls visit(binding, index of its first curve).
template <class Visit> void ForEachBinding(const AnimationClip& clip, Visit visit) {
    uint32_t curve = 0;
    for (const GenericBinding& binding : clip.bindingConstant.genericBindings) {
        visit(binding, curve);
        curve += uint32_t(CountCurvesOfBinding(binding));
    }
}

class SetBuilder {
public:
    SetBuilder(const ControllerConstant& controller, AnimationSetBindings& result)
        : m_Controller(controller),
          m_Result(result),
          m_Set(*result.animationSet),
          m_Make(result.allocator) {}

    bool Build() {
        for (const AnimationClip* clip : m_Result.clips)
            if (clip) AddToUnion(*clip);
        AssignValues(true);
        m_Result.animatedTransformCount = m_Result.transformBindings.size();
        AssignValues(false);

        m_Set.intCurveStride = sizeof(InstanceID);
        for (uint32_t i = 0; i < m_Set.clipCount; ++i)
            if (m_Result.clips[i]) BindClip(i);
        MakeValueLayout();
        if (m_Make.HasFailed()) return false;
        for (uint32_t layer = 0; layer < m_Set.layerCount; ++layer) MakeLayerMask(layer);
        BindParameters();
        return !m_Make.HasFailed();
    }

private:
    uint32_t& SlotCount(ValueType type) { return m_SlotCounts[size_t(type)]; }

    void AddToUnion(const AnimationClip& clip) {
        const Clip& curves = GetClip(*clip.GetRuntimeAsset());
        ForEachBinding(clip, [&](const GenericBinding& binding, uint32_t curve) {
            const auto [entry, isNew] = m_Union.try_emplace(binding, SetBindingInfo{GetValueType(binding)});
            SetBindingInfo& info = entry->second;
            info.isVarying |= curve < curves.FirstConstantCurve() || !IsTransformBinding(binding);
            if (info.isVarying) return;

            float4 value;
            for (int lane = 0; lane < CountCurvesOfBinding(binding); ++lane)
                value[lane] = curves.m_ConstantClip.data[curve - curves.FirstConstantCurve() + uint32_t(lane)];
            info.isVarying = !isNew && memcmp(&value, &info.constant, sizeof value) != 0;
            info.constant = value;
        });
    }

    void AssignValues(bool varying) {
        for (auto& [binding, info] : m_Union) {
            if (info.isVarying != varying || info.type == ValueType::None) continue;
            info.slot = SlotCount(info.type)++;
            if (info.type == ValueType::Float)
                m_Result.floatBindings.push_back(binding);
            else if (info.type == ValueType::Int)
                m_Result.referenceBindings.push_back(binding);
            else {
                m_Result.transformBindings.push_back({binding.path, TransformAttribute(binding.attribute)});
                m_TransformValues.push_back({binding.path, 0, info.type, info.slot});
            }
            if (!varying) m_Result.constantValues.push_back(info.constant);
        }
    }

    void BindClip(uint32_t index) {
        const AnimationClip& clip = *m_Result.clips[index];
        AnimationSetClip& record = m_Set.clips[index];
        record.constant = clip.GetRuntimeAsset();
        m_Result.hasEvents |= clip.HasAnimationEvents();
        record.clipID = int32_t(index);
        record.bindings.intRemap = std::as_bytes(std::span(clip.bindingConstant.pptrCurveMapping));

        std::span<int16_t> curveIndices[kTypeCount];
        auto makeIndices = [&](ValueType type) {
            std::span<int16_t>& indices = curveIndices[size_t(type)];
            indices = m_Make.Span<int16_t>(SlotCount(type));
            std::ranges::fill(indices, -1);
            return indices.data();
        };
        record.bindings.positionIndices = makeIndices(ValueType::Position);
        record.bindings.quaternionIndices = makeIndices(ValueType::Quaternion);
        record.bindings.scaleIndices = makeIndices(ValueType::Scale);
        record.bindings.floatIndices = makeIndices(ValueType::Float);
        record.bindings.intIndices = makeIndices(ValueType::Int);
        if (m_Make.HasFailed()) return;

        ForEachBinding(clip, [&](const GenericBinding& binding, uint32_t curve) {
            const SetBindingInfo& info = m_Union[binding];
            if (info.type != ValueType::None) curveIndices[size_t(info.type)][info.slot] = int16_t(curve);
            if (info.isVarying) record.usedCurveCount = curve + uint32_t(CountCurvesOfBinding(binding));
        });
        for (int32_t muscleCurve : record.constant->m_IndexArray)
            record.usedCurveCount = std::max(record.usedCurveCount, uint32_t(muscleCurve + 1));
    }

    void MakeValueLayout() {
        TempVector<ValueConstant> values;
        auto add = [&](std::span<const GenericBinding> bindings, ValueType type) {
            for (uint32_t slot = 0; slot < bindings.size(); ++slot)
                values.push_back({bindings[slot].attribute, 0, type, slot});
        };
        add(m_Result.floatBindings, ValueType::Float);
        add(m_Result.referenceBindings, ValueType::Int);
        values.insert(values.end(), m_TransformValues.begin(), m_TransformValues.end());

        m_Set.valuesConstant =
            m_Make.Part(CreateValueArrayConstant(ValueType::None, uint32_t(values.size()), m_Result.allocator));
        if (m_Set.valuesConstant) std::ranges::copy(values, m_Set.valuesConstant->m_ValueArray.begin());
    }

    /// Floats are never masked. Transforms and references, such as sprites, are looked up by the hash of their path.
    void MakeLayerMask(uint32_t layer) {
        ValueArrayMask* mask = m_Make.Part(CreateValueArrayMask(*m_Set.valuesConstant, m_Result.allocator));
        m_Set.layerMasks[layer] = mask;
        if (!mask) return;
        ValueArrayMaskFill(*mask, true);

        const SkeletonMask* skeletonMask = m_Controller.Layer(layer).m_SkeletonMask.Get();
        if (IsEmpty(skeletonMask)) return;
        for (const ValueConstant& value : m_Set.valuesConstant->m_ValueArray) {
            const bool isReference = value.m_Type == ValueType::Int;
            const uint32_t path = isReference ? m_Result.referenceBindings[value.m_Index].path : value.m_ID;
            const bool isOn = SkeletonMaskHolds(skeletonMask, path);
            if (isReference) mask->Ints()[value.m_Index] = isOn;
            if (value.m_Type == ValueType::Position) mask->Positions()[value.m_Index] = isOn;
            if (value.m_Type == ValueType::Quaternion) mask->Quaternions()[value.m_Index] = isOn;
            if (value.m_Type == ValueType::Scale) mask->Scales()[value.m_Index] = isOn;
        }
    }

    void BindParameters() {
        for (size_t slot = 0; slot < m_Result.floatBindings.size(); ++slot) {
            const GenericBinding& binding = m_Result.floatBindings[slot];
            if (binding.classID != KnownClasses::kAnimator) continue;
            if (const int32_t parameter = FindValueIndex(&m_Controller.Parameters(), binding.attribute); parameter >= 0)
                m_Set.additionalIndexArray[parameter] = int32_t(slot);
        }
        const ValueConstant* gravityWeight = FindValue(m_Set.valuesConstant, GetPredefinedID(kGravityWeightID));
        if (gravityWeight && gravityWeight->m_Type == ValueType::Float)
            m_Set.gravityWeightIndex = int32_t(gravityWeight->m_Index);
    }

    static constexpr size_t kTypeCount = size_t(ValueType::None);

    const ControllerConstant& m_Controller;
    AnimationSetBindings& m_Result;
    AnimationSet& m_Set;
    PartMaker m_Make;
    std::map<GenericBinding, SetBindingInfo, GenericBindingOrder> m_Union;
    std::vector<ValueConstant> m_TransformValues;
    uint32_t m_SlotCounts[kTypeCount] = {};
};
} // namespace

std::unique_ptr<AnimationSetBindings> CreateAnimationSetBindings(const ControllerConstant& controller,
                                                                 std::span<AnimationClip* const> clips) {
    auto bindings = std::make_unique<AnimationSetBindings>();
    for (AnimationClip* clip : clips) bindings->clips.push_back(clip && clip->GetRuntimeAsset() ? clip : nullptr);
    bindings->animationSet = CreateAnimationSet(controller, uint32_t(clips.size()), bindings->allocator);
    if (!bindings->animationSet || !SetBuilder(controller, *bindings).Build()) return nullptr;
    return bindings;
}
