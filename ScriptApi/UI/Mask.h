#pragma once
#include "ScriptApi/Graphics/ICanvasRaycastFilter.h"
#include "ScriptApi/UI/Graphic.h"
#include "ScriptApi/UI/GraphicInterfaces.h"

namespace UlmarEngine::UI {

/// Clips all graphics below it to the shape of the graphic on the same game object, and pointer hits to its rectangle.
/// Masks can be nested eight deep.
class Mask : public EventSystems::UIBehaviour,
             public IGraphicEnabledDisabled,
             public IMask,
             public ICanvasRaycastFilter,
             public IMaterialModifier {
public:
    static void Describe(Description<Mask>& type);

    /// If false, the mask's own graphic is invisible but still clips.
    bool showMaskGraphic() const { return m_ShowMaskGraphic; }
    void SetShowMaskGraphic(bool show);
    const Ref<Graphic>& graphic() const;
    const Ref<RectTransform>& rectTransform() const;

    bool MaskEnabled() const override { return IsActive() && graphic(); }
    void OnSiblingGraphicEnabledDisabled() override { NotifyMaskStateChanged(); }
    bool IsRaycastLocationValid(const Vector2& sp, const Ref<Camera>& eventCamera) const override;
    Ref<Material> GetModifiedMaterial(const Ref<Material>& baseMaterial) override;

protected:
    void OnEnable() override { NotifyMaskStateChanged(); }
    void OnDisable() override;
    void OnDidApplyAnimationProperties() override {
        if (graphic()) graphic()->SetMaterialDirty();
    }

private:
    void NotifyMaskStateChanged();
    void ClearCachedMaterial();

    bool m_ShowMaskGraphic = true;
    Ref<Material> m_RenderMaterial;
    mutable Ref<Graphic> m_Graphic;
    mutable Ref<RectTransform> m_RectTransform;
};

} // namespace UlmarEngine::UI
