/*
 * Hands out shared material copies with a stencil test and counts their users in m_List. Each
 * successful Add must be matched by one Remove with the returned copy, not with the base material.
 */
#include "ScriptApi/UI/StencilMaterial.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptApi/UI/Utilities/Misc.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine::UI {

static constexpr const char *kStencil = "_Stencil", *kStencilComp = "_StencilComp";
static constexpr int32_t kCompareEqual = 3; // value of CompareFunction::Equal

Ref<Material> StencilMaterial::Add(const Ref<Material>& baseMat, int32_t stencilID) {
    if (stencilID < 1 || !baseMat) return nullptr;
    // An entry whose copy has been destroyed elsewhere is passed over, so that a new copy is made.
    for (MatEntry& entry : m_List)
        if (entry.baseMat == baseMat && entry.stencilID == stencilID && entry.customMat) {
            ++entry.count;
            return entry.customMat;
        }
    if (!baseMat->HasProperty(kStencil)) {
        Debug::LogWarning(
            Format("The material {0} can't be masked: its shader has no property {1}.", baseMat->name(), kStencil),
            baseMat);
        return nullptr;
    }
    const Ref<Material> copy = Copy(baseMat, Format("Stencil {0} ({1})", stencilID, baseMat->name()));
    // This property is optional, unlike the one checked above: without it the copy only gets the
    // stencil value.
    if (baseMat->HasProperty(kStencilComp)) copy->SetInt(kStencilComp, kCompareEqual);
    copy->SetInt(kStencil, stencilID);
    m_List.Add({baseMat, copy, 1, stencilID});
    return copy;
}

Ref<Material> StencilMaterial::Copy(const Ref<Material>& baseMat, const String& name) {
    const auto copy = New<Material>(baseMat);
    // The copy needs the same keywords to select the same shader variant.
    for (const String& keyword : baseMat->shaderKeywords()) copy->EnableKeyword(keyword);
    copy->SetName(name);
    copy->SetHideFlags(HideFlags::HideAndDontSave);
    return copy;
}

// Null is ignored, so a caller can pass on whatever Add returned. After two Adds of the same pair,
// the first Remove lowers the count to 1 and the second destroys the copy.
void StencilMaterial::Remove(const Ref<Material>& customMat) {
    if (!customMat) return;
    const int index = m_List.FindIndex([&](const MatEntry& entry) { return entry.customMat == customMat; });
    if (index < 0 || --m_List[index].count > 0) return;
    Misc::DestroyImmediate(customMat);
    m_List.RemoveAt(index);
}

} // namespace UlmarEngine::UI
