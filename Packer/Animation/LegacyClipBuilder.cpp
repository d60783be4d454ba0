/*
 * Gathers curves and events through chained calls, and copies them into a new AnimationClip in
 * Build. Build leaves the builder as it was, so one builder can make several clips with the same
 * content.
 */
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptingManager.h"

LegacyClipBuilder& LegacyClipBuilder::Position(std::string path, Vector3Curve curve) {
    m_Curves.positions.push_back({std::move(path), std::move(curve)});
    return *this;
}

LegacyClipBuilder& LegacyClipBuilder::Rotation(std::string path, QuaternionCurve curve) {
    m_Curves.rotations.push_back({std::move(path), std::move(curve)});
    return *this;
}

LegacyClipBuilder& LegacyClipBuilder::Scale(std::string path, Vector3Curve curve) {
    m_Curves.scales.push_back({std::move(path), std::move(curve)});
    return *this;
}

LegacyClipBuilder& LegacyClipBuilder::Float(std::string path, const char* className, std::string attribute,
                                            AnimationCurve curve) {
    const ClassID id = ClassRegistry::NameToClassID(className);
    if (id < 0) ReportError("The engine has no class \"%s\" to animate.", className);
    m_Curves.floats.push_back({{std::move(path), std::move(attribute), id, nullptr, std::move(curve)}});
    return *this;
}

LegacyClipBuilder& LegacyClipBuilder::Float(std::string path, const Script::Type& script, std::string field,
                                            AnimationCurve curve) {
    if (field == "m_Enabled")
        ReportError("An Animation can't switch the script \"%s\": switch its game object, by \"m_IsActive\".",
                    script.name.c_str());
    // Curves of all scripts carry the class ID of ScriptBehaviour, so the asset is what tells this
    // script's field from another's.
    const PPtr<ScriptAsset> asset = &GetScriptingManager().GetScriptAssetOfClass(script);
    m_Curves.floats.push_back(
        {{std::move(path), std::move(field), ScriptBehaviour::kClassID, asset, std::move(curve)}});
    return *this;
}

LegacyClipBuilder& LegacyClipBuilder::Event(AnimationEvent event) {
    // Events stay sorted by time. upper_bound puts a new event after those of the same time, so
    // these keep the order in which they were added.
    const auto later = std::ranges::upper_bound(m_Events, event.time, {}, &AnimationEvent::time);
    m_Events.insert(later, std::move(event));
    return *this;
}

LegacyClipBuilder& LegacyClipBuilder::Compress() {
    m_IsCompressed = true;
    return *this;
}

/// Stepped curves have infinite slopes, which the compressed form can't store.
static bool IsStepped(const TransformCurve<Quaternionf>& rotation) {
    // Looking at x is enough for a SteppedCurve, which makes the slopes of all components infinite
    // together.
    return std::ranges::any_of(rotation.curve.GetKeys(), [](const QuaternionCurve::Key& key) {
        return std::isinf(key.inSlope.x) || std::isinf(key.outSlope.x);
    });
}

PackedObject LegacyClipBuilder::Build(const char* name) const {
    auto* clip = CreateObjectAsleep<AnimationClip>();
    clip->SetName(name);
    clip->wrapMode = m_WrapMode;
    // One stepped rotation leaves all rotations of the clip uncompressed, even after Compress.
    clip->isCompressed = m_IsCompressed && std::ranges::none_of(m_Curves.rotations, IsStepped);
    clip->curves = m_Curves;
    clip->events.assign(m_Events.begin(), m_Events.end());
    // The clip is created asleep and woken only here, once its fields are filled in.
    clip->AwakeAfterLoad(kAwakeCreated);
    return clip;
}
