/*
 * Turns the graphic on the same object into a mask and keeps the graphics below informed.
 * Enabling, disabling or a change of the sibling graphic runs NotifyMaskStateChanged, which flags
 * the renderer, marks the material dirty and has maskable descendants recount their masks.
 * GetModifiedMaterial supplies the graphic with a private material copy that decides whether its
 * colours are drawn.
 */
#include "ScriptApi/UI/Mask.h"
#include "ScriptApi/Object/RectTransformUtility.h"
#include "ScriptApi/UI/StencilMaterial.h"
#include "ScriptApi/UI/Utilities/ListPool.h"
#include "ScriptApi/UI/Utilities/Misc.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine::UI {

static constexpr const char* kColorMask = "_ColorMask";
// One bit for each colour channel: 1 + 2 + 4 + 8.
static constexpr int32_t kAllChannels = 15;

void Mask::Describe(Description<Mask>& type) {
    type.Class<UIBehaviour>("UlmarEngine.UI.Mask", ExecuteInEditMode(), AddComponentMenu{"UI/Mask"});
    EventSystems::Implements<IGraphicEnabledDisabled, IMask, ICanvasRaycastFilter, IMaterialModifier>(type);
    type.Field("m_ShowMaskGraphic", &Mask::m_ShowMaskGraphic, SerializeField(),
               FormerlySerializedAsAttribute{"m_ShowGraphic"});
    type.Property("showMaskGraphic", &Mask::showMaskGraphic, &Mask::SetShowMaskGraphic);
}

const Ref<Graphic>& Mask::graphic() const {
    // Looked up again as long as there is none, so a graphic added after the mask is found.
    if (!m_Graphic) m_Graphic = GetComponent<Graphic>();
    return m_Graphic;
}
const Ref<RectTransform>& Mask::rectTransform() const {
    if (!m_RectTransform.Record()) m_RectTransform = GetComponent<RectTransform>();
    return m_RectTransform;
}

void Mask::SetShowMaskGraphic(bool show) {
    // The flag takes effect only in GetModifiedMaterial, so the material has to be requested
    // again.
    if (std::exchange(m_ShowMaskGraphic, show) != show && graphic()) graphic()->SetMaterialDirty();
}

void Mask::OnDisable() {
    ClearCachedMaterial();
    NotifyMaskStateChanged();
}

void Mask::NotifyMaskStateChanged() {
    if (graphic()) {
        // When called from OnDisable, the mask is no longer active and this removes the flag from
        // the renderer.
        graphic()->canvasRenderer()->SetIsMask(IsActive());
        graphic()->SetMaterialDirty();
    }
    const Ref<GameObject> own = gameObject();
    const PooledList<Ref<Component>> maskables;
    own->GetComponentsForListInternal(&TypeOf<IMaskable>(), true, false, false, *maskables);
    // The mask's own object is left out, as a mask doesn't clip its own graphic. Each entry is
    // tested because an earlier callback may have destroyed it.
    for (const Ref<Component>& maskable : maskables)
        if (maskable && maskable->gameObject() != own) maskable.As<IMaskable>()->ParentMaskStateChanged();
}

bool Mask::IsRaycastLocationValid(const Vector2& sp, const Ref<Camera>& eventCamera) const {
    // An inactive mask restricts nothing and accepts every location.
    return !IsActive() || RectTransformUtility::RectangleContainsScreenPoint(rectTransform(), sp, eventCamera);
}

void Mask::ClearCachedMaterial() { Misc::DestroyImmediate(std::exchange(m_RenderMaterial, nullptr)); }

// Each call destroys the copy returned by the one before, so callers must not hold on to it. While
// the mask is active, the base material must not be null.
Ref<Material> Mask::GetModifiedMaterial(const Ref<Material>& baseMaterial) {
    ClearCachedMaterial();
    if (!IsActive()) return baseMaterial;
    m_RenderMaterial = StencilMaterial::Copy(baseMaterial, Format("Mask ({0})", baseMaterial->name()));
    // A colour mask of 0 writes no channel, so the graphic stays invisible while it is still
    // rendered as a mask.
    if (m_RenderMaterial->HasProperty(kColorMask))
        m_RenderMaterial->SetInt(kColorMask, m_ShowMaskGraphic ? kAllChannels : 0);
    else
        Debug::LogWarning(Format("A mask can't hide {0}: its shader has no property {1}.", baseMaterial, kColorMask),
                          baseMaterial);
    return m_RenderMaterial;
}

} // namespace UlmarEngine::UI
