#include "Runtime/MeshRenderers/BlendshapePropertyBinding.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"
#include <charconv>

static constexpr std::string_view kAttributePrefix = "blendShape.";
static constexpr std::string_view kPathPrefix = "m_BlendShapeWeights.Array.data[";

static const Mesh* FindMesh(Object& target) {
    const auto* renderer = DynamicCast<SkinnedMeshRenderer>(&target);
    return renderer ? renderer->GetMesh() : nullptr;
}

/// A bound curve keeps the hash of the name, as scripts may give the renderer another mesh at any time.
static int FindChannel(const BoundCurve& bound) {
    return static_cast<SkinnedMeshRenderer*>(bound.targetObject)->FindBlendShape(uint32_t(bound.target));
}

float BlendshapePropertyBinding::GetFloatValue(const BoundCurve& bound) const {
    return static_cast<SkinnedMeshRenderer*>(bound.targetObject)->GetBlendShapeWeight(FindChannel(bound));
}

void BlendshapePropertyBinding::SetFloatValue(const BoundCurve& bound, float value) const {
    static_cast<SkinnedMeshRenderer*>(bound.targetObject)->AnimateBlendShape(uint32_t(bound.target), value);
}

bool BlendshapePropertyBinding::GenerateBinding(std::string_view attribute, bool isPPtrCurve,
                                                GenericBinding& binding) const {
    if (isPPtrCurve || !attribute.starts_with(kAttributePrefix)) return false;
    binding.attribute = CRC32Name(attribute.substr(kAttributePrefix.size()));
    return true;
}

int BlendshapePropertyBinding::BindValue(Object& target, const GenericBinding& binding, BoundCurve& bound) const {
    if (!DynamicCast<SkinnedMeshRenderer>(&target)) return kNothingBound;
    bound.target = binding.attribute;
    return kBoundFloat;
}

std::string BlendshapePropertyBinding::SerializedPropertyPathToCurveAttribute(Object& target,
                                                                              std::string_view path) const {
    const Mesh* mesh = FindMesh(target);
    if (!mesh || !path.starts_with(kPathPrefix)) return {};
    int channel = -1;
    std::from_chars(path.data() + kPathPrefix.size(), path.data() + path.size(), channel);
    if (channel < 0 || channel >= mesh->GetBlendShapeCount()) return {};
    return std::string(kAttributePrefix) + mesh->GetBlendShapeData().GetChannelName(channel);
}

std::string BlendshapePropertyBinding::CurveAttributeToSerializedPropertyPath(const BoundCurve& bound) const {
    const int channel = FindChannel(bound);
    return channel < 0 ? std::string() : std::string(kPathPrefix) + std::to_string(channel) + "]";
}
