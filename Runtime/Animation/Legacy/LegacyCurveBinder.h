#pragma once
#include "Runtime/Animation/Legacy/AnimationState.h"
#include "Runtime/Animation/WatchedObjects.h"
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"
#include <array>
#include <memory>

/// One animated property of one object.
struct LegacyBoundCurve {
    enum Kind : uint8_t {
        Unbound,
        Position,
        Rotation,
        Scale,
        FloatField,
        BoolField,
        BlendShapeWeight,
        GameObjectActive,
        MaterialFloat,
        MaterialComponent, // one component of a colour or a vector
        MaterialTexturePlacement
    };
    Kind kind = Unbound;
    uint8_t component = 0;  // of a colour, vector or texture placement
    uint32_t stateMask = 0; // the active states that have a curve for it
    Object* target = nullptr;
    void* field = nullptr;
    int index = 0;           // of the renderer's material
    uint32_t blendShape = 0; // hash of its name: the renderer may get another mesh
    FastPropertyName property{};

    bool IsTransform() const { return kind == Position || kind == Rotation || kind == Scale; }
    bool IsField() const { return kind == FloatField || kind == BoolField; }
    void SetValue(float value) const; // for all kinds except those of a transform
};

/// Connects the curves of an Animation's states to the properties in its hierarchy, by name and once; then blends the
/// states into those properties, by address. It records no defaults: what no state animates keeps its value.
class LegacyCurveBinder {
public:
    using States = std::span<const std::unique_ptr<AnimationState>>;

    /// False before RebuildBindings, after DropBindings, and once a bound object has been destroyed.
    bool IsBound() const { return m_IsBound; }
    void RebuildBindings(Transform& root, States states);
    void DropBindings();
    void ForgetActiveStates(); // must be called when the list of states changes

    /// The states must be sorted by layer, highest first. Writing runs scripts. If one of them causes any of the three
    /// calls above, the rest is not written, transforms are left with pending changes, and the result is false.
    bool Sample(Transform& root, States states, int extraTransformChanges);

private:
    static constexpr size_t kMaxActiveStates = 32; // the bits of a state mask

    struct Contribution {
        void* const* curves;
        float time, weight;
        int layer;
    };
    using Contributions = TempVector<Contribution>;

    void FindAffectedTransforms(Transform& root);
    void CollectAffectedTransforms(Transform& transform);
    bool BuildActiveStateMasks(States states); // false when there are too many
    static void CalculateLayerWeights(std::span<Contribution> contributions);
    template <class Collect> bool BlendCurves(Collect collect);
    bool BlendActiveStates();
    bool BlendStatesPerCurve(States states);
    void BlendAdditiveStates(States states);
    void NotifyAffectedTransforms(Transform& root, int changes);
    static void OnTargetEvent(void* self, Object& target, ObjectEvent event);

    Vector<LegacyBoundCurve, MemLabel::Animation> m_BoundCurves;
    Vector<Transform*, MemLabel::Animation> m_AffectedTransforms; // written transforms, without those below another
    bool m_AreAffectedTransformsKnown = false;                    // reset when a bound transform gets another parent
    int m_TransformChangeMask = 0;
    std::array<AnimationState*, kMaxActiveStates> m_ActiveStates{};
    size_t m_ActiveStateCount = 0;
    uint32_t m_Version = 0; // changes with the bindings and the active states
    bool m_IsBound = false;
    WatchedObjects m_Targets{OnTargetEvent, this};
};
