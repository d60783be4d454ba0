// Binds curves to properties by name. LegacyBlending.cpp writes the properties.
#include "Runtime/Animation/Legacy/LegacyCurveBinder.h"
#include "Runtime/Animation/AnimatableProperties.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Objects/ReparentedEvent.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptAsset.h"
#include "Runtime/Shaders/Material.h"
#include <charconv>
#include <map>

namespace {
using Kind = LegacyBoundCurve::Kind;

/// Curves with equal IDs animate the same property.
struct CurveID {
    std::string_view path;
    Kind transformKind; // Unbound for a float curve, which the other fields identify
    ClassID classID = Transform::kClassID;
    std::string_view attribute{};
    InstanceID script = 0;
    auto operator<=>(const CurveID&) const = default;
};
using CurveIDLookup =
    std::map<CurveID, size_t, std::less<>, LabelAllocator<std::pair<const CurveID, size_t>, MemLabel::TempAlloc>>;

template <class Visit> void ForEachCurve(const AnimationState& state, Visit visit) {
    if (!state.GetClip()) return;
    ClipCurves& curves = state.GetClip()->curves;
    for (auto& each : curves.rotations) visit(CurveID{each.path, Kind::Rotation}, each.curve);
    for (auto& each : curves.positions) visit(CurveID{each.path, Kind::Position}, each.curve);
    for (auto& each : curves.scales) visit(CurveID{each.path, Kind::Scale}, each.curve);
    for (FloatCurve& each : curves.floats)
        visit(CurveID{each.path, Kind::Unbound, each.classID, each.attribute, each.script.GetInstanceID()}, each.curve);
}

/// Binds attributes like "_Shininess", "_Color.r", "_MainTex.scale.x" and "_MainTex.offset.y". A prefix like "[1]."
/// selects another material than the first.
LegacyBoundCurve BindMaterialCurve(Renderer& renderer, std::string_view attribute) {
    LegacyBoundCurve bound{.kind = Kind::MaterialFloat, .target = &renderer};
    if (attribute.starts_with('[')) {
        const size_t dot = attribute.find('.');
        if (dot == attribute.npos) return {};
        std::from_chars(attribute.data() + 1, attribute.data() + dot, bound.index);
        if (bound.index < 0) return {};
        attribute.remove_prefix(dot + 1);
    }

    const size_t dot = attribute.find('.');
    if (dot != attribute.npos) {
        const std::string_view part = attribute.substr(dot + 1);
        const size_t letter = part.empty() ? part.npos : std::string_view("xyzwrgba").find(part.front());
        if (part.starts_with('s') || part.starts_with('o')) {
            bound.kind = Kind::MaterialTexturePlacement;
            bound.component = uint8_t((part.starts_with('o') ? 2 : 0) + (part.ends_with('x') ? 0 : 1));
        } else if (letter != part.npos && (part.front() != 'r' || part.size() == 1)) {
            bound.kind = Kind::MaterialComponent;
            bound.component = uint8_t(letter % 4);
        } else
            return {};
    }
    bound.property.Init(attribute.substr(0, dot));
    return bound;
}

Object* FindTarget(GameObject& gameObject, const CurveID& id) {
    if (id.classID == GameObject::kClassID) return &gameObject;
    if (id.classID == Material::kClassID) return gameObject.FindComponent<Renderer>();
    const Script::Type* script = ScriptAsset::GetClassOfScript(id.script);
    if ((id.script && !script) || !ClassRegistry::FindClassInfo(id.classID)) return nullptr;
    return gameObject.FindComponentOfClassOrScript({id.classID, script});
}

LegacyBoundCurve BindCurve(Transform& root, const CurveID& id) {
    Transform* transform = root.FindDescendantByPath(id.path);
    if (!transform) return {};
    if (id.transformKind != Kind::Unbound) return {.kind = id.transformKind, .target = transform};

    Object* target = FindTarget(*transform->GetGameObject(), id);
    if (!target) return {};
    if (id.classID == Material::kClassID) return BindMaterialCurve(*static_cast<Renderer*>(target), id.attribute);
    if (id.classID == GameObject::kClassID && id.attribute == "m_IsActive")
        return {.kind = Kind::GameObjectActive, .target = target};
    constexpr std::string_view kBlendShape = "blendShape.";
    if (DynamicCast<SkinnedMeshRenderer>(target) && id.attribute.starts_with(kBlendShape))
        return {.kind = Kind::BlendShapeWeight,
                .target = target,
                .blendShape = CRC32Name(id.attribute.substr(kBlendShape.size()))};

    const auto [property, address] = FindAnimatableProperty(*target, CRC32Name(id.attribute));
    if (!property || property->kind == BindKind::ScriptReference) return {};
    const Kind kind = property->kind == BindKind::Float ? Kind::FloatField : Kind::BoolField;
    return {.kind = kind, .target = target, .field = address};
}

int GetTransformChange(const LegacyBoundCurve& bound) {
    switch (bound.kind) {
    case Kind::Position: return kPositionChanged;
    case Kind::Rotation: return kRotationChanged;
    case Kind::Scale: return kScaleChanged;
    case Kind::FloatField: return GetTransformChangeOfField(*bound.target, bound.field);
    default: return 0;
    }
}
} // namespace

void LegacyBoundCurve::SetValue(float value) const {
    switch (kind) {
    case FloatField: *static_cast<float*>(field) = value; return;
    case BoolField: *static_cast<uint8_t*>(field) = AnimatedFloatToBool(value); return;
    case BlendShapeWeight: return static_cast<SkinnedMeshRenderer*>(target)->AnimateBlendShape(blendShape, value);
    case GameObjectActive: return static_cast<GameObject*>(target)->SetActive(AnimatedFloatToBool(value));
    default: break;
    }
    auto& renderer = *static_cast<Renderer*>(target);
    Material* material = index < renderer.GetMaterialCount() ? renderer.GetInstantiatedMaterial(index) : nullptr;
    if (!material) return;
    if (kind == MaterialFloat)
        material->SetFloat(property, value);
    else if (kind == MaterialComponent)
        material->SetColorComponent(property, component, value);
    else
        material->SetTextureScaleOffsetComponent(property, component, value);
}

void LegacyCurveBinder::RebuildBindings(Transform& root, States states) {
    DropBindings();
    m_IsBound = true;

    CurveIDLookup lookup;
    for (const auto& state : states)
        ForEachCurve(*state, [&](const CurveID& id, auto&) {
            if (lookup.try_emplace(id, lookup.size()).second) m_BoundCurves.push_back(BindCurve(root, id));
        });

    for (const auto& state : states) {
        state->curves.assign(m_BoundCurves.size(), nullptr);
        ForEachCurve(*state, [&](const CurveID& id, auto& curve) {
            const size_t index = lookup[id];
            const LegacyBoundCurve& bound = m_BoundCurves[index];
            if (bound.kind == Kind::Unbound || curve.GetKeys().size() < 2) return;
            if (!bound.IsTransform() || state->ShouldMixTransform(*static_cast<Transform*>(bound.target)))
                state->curves[index] = &curve;
        });
    }

    for (const LegacyBoundCurve& bound : m_BoundCurves) {
        if (!bound.target) continue;
        m_Targets.Add(*bound.target);
        m_TransformChangeMask |= GetTransformChange(bound);
    }
}

void LegacyCurveBinder::FindAffectedTransforms(Transform& root) {
    m_AffectedTransforms.clear();
    for (const LegacyBoundCurve& bound : m_BoundCurves)
        if (GetTransformChange(bound)) bound.target->SetMarked(true);
    CollectAffectedTransforms(root);
    for (Transform* stray : m_Targets.FindStrays(root))
        if (stray->IsMarked()) m_AffectedTransforms.push_back(stray);
    for (Object* target : m_Targets.Get()) target->SetMarked(false);
}

void LegacyCurveBinder::CollectAffectedTransforms(Transform& transform) {
    if (transform.IsMarked()) return m_AffectedTransforms.push_back(&transform);
    for (size_t i = 0; i < transform.GetChildCount(); ++i) CollectAffectedTransforms(*transform.GetChild(i));
}

void LegacyCurveBinder::DropBindings() {
    m_IsBound = false;
    m_BoundCurves.clear();
    m_AffectedTransforms.clear();
    m_AreAffectedTransformsKnown = false;
    m_TransformChangeMask = 0;
    m_Targets.Clear();
    ForgetActiveStates();
}

void LegacyCurveBinder::OnTargetEvent(void* self, Object&, ObjectEvent event) {
    auto& binder = *static_cast<LegacyCurveBinder*>(self);
    if (event == ObjectEvent::WillBeDestroyed) binder.DropBindings();
    if (event == kReparentedEvent) binder.m_AreAffectedTransformsKnown = false;
}
