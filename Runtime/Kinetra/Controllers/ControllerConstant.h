#pragma once
#include "Runtime/Kinetra/Controllers/StateMachineConstant.h"
#include "Runtime/Kinetra/Humans/HumanPose.h"
#include "Runtime/Kinetra/Values/ValueArray.h"

namespace kinetra {

struct SkeletonMaskElement {
    static constexpr const char* kTypeName = "SkeletonMaskElement";
    uint32_t m_PathHash = 0;
    float m_Weight = 0;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_PathHash, "m_PathHash");
        t.Transfer(m_Weight, "m_Weight");
    }
};

/// The transforms that a layer may animate. An empty mask allows all.
struct SkeletonMask {
    static constexpr const char* kTypeName = "SkeletonMask";
    BlobArray<SkeletonMaskElement> m_Data;

    template <class Kind> void Transfer(Kind& t) { t.Transfer(m_Data, "m_Data"); }
};

inline bool IsEmpty(const SkeletonMask* mask) { return !mask || mask->m_Data.empty(); }
bool SkeletonMaskHolds(const SkeletonMask* mask, uint32_t pathHash); // whether it is listed with a weight above 0

enum class LayerBlendingMode : int32_t { Override = 0, Additive = 1 };

struct LayerConstant {
    static constexpr const char* kTypeName = "LayerConstant";
    uint32_t m_StateMachineIndex = 0;          // kNone for a layer without states
    uint32_t m_StateMachineMotionSetIndex = 0; // 0 for the layer that owns the machine, more for a synced layer
    HumanPoseMask m_BodyMask;
    OffsetPtr<SkeletonMask> m_SkeletonMask;
    uint32_t m_Binding = 0; // CRC-32 of the layer's name
    LayerBlendingMode m_LayerBlendingMode = LayerBlendingMode::Override;
    float m_DefaultWeight = 0; // the first layer always weighs 1
    bool m_IKPass = true;
    bool m_SyncedLayerAffectsTiming = false;

    bool IsAdditive() const { return m_LayerBlendingMode == LayerBlendingMode::Additive; }

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_StateMachineIndex, "m_StateMachineIndex");
        t.Transfer(m_StateMachineMotionSetIndex, "m_StateMachineMotionSetIndex");
        t.Transfer(m_BodyMask, "m_BodyMask");
        t.Transfer(m_SkeletonMask, "m_SkeletonMask");
        t.Transfer(m_Binding, "m_Binding");
        t.Transfer(m_LayerBlendingMode, "(int&)m_LayerBlendingMode");
        t.Transfer(m_DefaultWeight, "m_DefaultWeight");
        t.Transfer(m_IKPass, "m_IKPass");
        t.Transfer(m_SyncedLayerAffectsTiming, "m_SyncedLayerAffectsTiming");
        t.Align();
    }
};

/// A compiled animator controller. Its clips are not part of it: it names them by leaf slot.
struct ControllerConstant {
    static constexpr const char* kTypeName = "ControllerConstant";
    uint32_t m_LayerCount = 0;
    OffsetPtr<OffsetPtr<LayerConstant>> m_LayerArray;
    uint32_t m_StateMachineCount = 0;
    OffsetPtr<OffsetPtr<StateMachineConstant>> m_StateMachineArray;
    OffsetPtr<ValueArrayConstant> m_Values; // the layout of the parameters
    OffsetPtr<ValueArray> m_DefaultValues;

    const LayerConstant& Layer(uint32_t index) const { return *m_LayerArray[index]; }
    const StateMachineConstant& StateMachine(uint32_t index) const { return *m_StateMachineArray[index]; }
    const ValueArrayConstant& Parameters() const; // empty ones for null pointers
    const ValueArray& DefaultParameters() const;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(CountedArray(m_LayerCount, m_LayerArray), "m_LayerArray");
        t.Transfer(CountedArray(m_StateMachineCount, m_StateMachineArray), "m_StateMachineArray");
        t.Transfer(m_Values, "m_Values");
        t.Transfer(m_DefaultValues, "m_DefaultValues");
    }
};

/// What is wrong with a stored controller, or null when it can be evaluated with any list of clips.
const char* FindFault(const ControllerConstant& controller);

void RegisterControllerConstantRenames(); // for files with former field names, also those of StateConstant

} // namespace kinetra

template <> inline constexpr bool kIsPlainData<kinetra::ControllerConstant> = true;
