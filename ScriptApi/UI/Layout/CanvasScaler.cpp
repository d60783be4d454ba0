/*
 * Computes a canvas's scale factor and reference pixels per unit from the chosen mode and the
 * screen. Handle runs on enabling and in Update, and picks one handler, by render mode first and
 * then by scale mode. Each handler ends in SetScaleFactor and SetReferencePixelsPerUnit, which
 * share the cached canvas and remember the last values passed to it. OnDisable goes through the
 * same two methods to put the defaults back.
 */
#include "ScriptApi/UI/Layout/CanvasScaler.h"
#include "ScriptApi/Graphics/Screen.h"

namespace UlmarEngine::UI {

// Any base above 1 gives the same factor, because the power undoes the logarithm. What matters is
// that all three calls use the same one.
static constexpr float kLogBase = 2;

void CanvasScaler::Describe(Description<CanvasScaler>& type) {
    using Self = CanvasScaler;
    type.Class<UIBehaviour>("UlmarEngine.UI.CanvasScaler");
    type.Field("m_UiScaleMode", &Self::m_UiScaleMode, SerializeField());
    type.Field("m_ReferencePixelsPerUnit", &Self::m_ReferencePixelsPerUnit, SerializeField());
    type.Field("m_ScaleFactor", &Self::m_ScaleFactor, SerializeField());
    type.Field("m_ReferenceResolution", &Self::m_ReferenceResolution, SerializeField());
    type.Field("m_ScreenMatchMode", &Self::m_ScreenMatchMode, SerializeField());
    type.Field("m_MatchWidthOrHeight", &Self::m_MatchWidthOrHeight, SerializeField());
    type.Field("m_PhysicalUnit", &Self::m_PhysicalUnit, SerializeField());
    type.Field("m_FallbackScreenDPI", &Self::m_FallbackScreenDPI, SerializeField());
    type.Field("m_DefaultSpriteDPI", &Self::m_DefaultSpriteDPI, SerializeField());
    type.Field("m_DynamicPixelsPerUnit", &Self::m_DynamicPixelsPerUnit, SerializeField());
    type.Property("uiScaleMode", &Self::uiScaleMode, &Self::SetUiScaleMode);
    // The Assign methods store a setting, while the similarly named Set methods write to the
    // canvas. Binding a Set method here would lose the value at the next Update.
    type.Property("referencePixelsPerUnit", &Self::referencePixelsPerUnit, &Self::AssignReferencePixelsPerUnit);
    type.Property("scaleFactor", &Self::scaleFactor, &Self::AssignScaleFactor);
    type.Property("referenceResolution", &Self::referenceResolution, &Self::SetReferenceResolution);
    type.Property("screenMatchMode", &Self::screenMatchMode, &Self::SetScreenMatchMode);
    type.Property("matchWidthOrHeight", &Self::matchWidthOrHeight, &Self::SetMatchWidthOrHeight);
    type.Property("physicalUnit", &Self::physicalUnit, &Self::SetPhysicalUnit);
    type.Property("fallbackScreenDPI", &Self::fallbackScreenDPI, &Self::SetFallbackScreenDPI);
    type.Property("defaultSpriteDPI", &Self::defaultSpriteDPI, &Self::SetDefaultSpriteDPI);
    type.Property("dynamicPixelsPerUnit", &Self::dynamicPixelsPerUnit, &Self::SetDynamicPixelsPerUnit);
    type.Method("Update", &Self::Update);
}

void CanvasScaler::OnEnable() {
    // Must precede Handle, which returns at once without a canvas.
    m_Canvas = GetComponent<Canvas>();
    Handle();
}
void CanvasScaler::OnDisable() {
    // Going through the setter also resets the remembered value. If the factor was 1.5, enabling
    // again sees 1.5 differ from 1 and writes it anew.
    SetScaleFactor(1);
    SetReferencePixelsPerUnit(kDefaultPixelsPerUnit);
}

void CanvasScaler::Handle() {
    // On a nested canvas nothing is written, whatever the settings are.
    if (!m_Canvas || !m_Canvas->isRootCanvas()) return;
    if (m_Canvas->renderMode() == RenderMode::WorldSpace) return HandleWorldCanvas();
    switch (m_UiScaleMode) {
    case ScaleMode::ConstantPixelSize: return HandleConstantPixelSize();
    case ScaleMode::ScaleWithScreenSize: return HandleScaleWithScreenSize();
    case ScaleMode::ConstantPhysicalSize: return HandleConstantPhysicalSize();
    }
}

void CanvasScaler::HandleWorldCanvas() {
    SetScaleFactor(m_DynamicPixelsPerUnit);
    SetReferencePixelsPerUnit(m_ReferencePixelsPerUnit);
}

void CanvasScaler::HandleConstantPixelSize() {
    SetScaleFactor(m_ScaleFactor);
    SetReferencePixelsPerUnit(m_ReferencePixelsPerUnit);
}

void CanvasScaler::HandleScaleWithScreenSize() {
    // With a reference of 800 x 600 and a screen of 1600 x 900, byWidth is 2 and byHeight 1.5.
    // Expand takes 1.5, Shrink takes 2, and a match of 0.5 gives the square root of 2 * 1.5, about
    // 1.73.
    const float byWidth = float(Screen::width()) / m_ReferenceResolution.x;
    const float byHeight = float(Screen::height()) / m_ReferenceResolution.y;
    float factor = 0;
    switch (m_ScreenMatchMode) {
    case ScreenMatchMode::MatchWidthOrHeight: // in log space, so that halfway between 0.5 and 2 is 1
        factor = Mathf::Pow(
            kLogBase, Mathf::Lerp(Mathf::Log(byWidth, kLogBase), Mathf::Log(byHeight, kLogBase), m_MatchWidthOrHeight));
        break;
    case ScreenMatchMode::Expand: factor = Mathf::Min(byWidth, byHeight); break;
    case ScreenMatchMode::Shrink: factor = Mathf::Max(byWidth, byHeight); break;
    }
    SetScaleFactor(factor);
    SetReferencePixelsPerUnit(m_ReferencePixelsPerUnit);
}

static float GetUnitsPerInch(CanvasScaler::Unit unit) {
    switch (unit) {
    case CanvasScaler::Unit::Centimeters: return 2.54f;
    case CanvasScaler::Unit::Millimeters: return 25.4f;
    case CanvasScaler::Unit::Points: return 72;
    case CanvasScaler::Unit::Picas: return 6;
    // Inches end up here.
    default: return 1;
    }
}

// Makes one canvas unit equal one physical unit. At 192 DPI in points, the factor is 192 / 72,
// about 2.67 pixels per point. With 100 reference pixels and a sprite DPI of 96, the second value
// is 100 * 72 / 96 = 75, so a 96-pixel sprite of 100 pixels per unit measures 72 points, one inch.
void CanvasScaler::HandleConstantPhysicalSize() {
    const float dpi = Screen::dpi() > 0 ? Screen::dpi() : m_FallbackScreenDPI;
    const float targetDPI = GetUnitsPerInch(m_PhysicalUnit);
    SetScaleFactor(dpi / targetDPI);
    SetReferencePixelsPerUnit(m_ReferencePixelsPerUnit * targetDPI / m_DefaultSpriteDPI);
}

void CanvasScaler::SetScaleFactor(float scaleFactor) {
    // The exchange stores the new value and returns the old one for the comparison. Without a
    // canvas it is skipped, so a value that was never written isn't remembered as written.
    if (m_Canvas && std::exchange(m_PrevScaleFactor, scaleFactor) != scaleFactor) m_Canvas->SetScaleFactor(scaleFactor);
}
void CanvasScaler::SetReferencePixelsPerUnit(float referencePixelsPerUnit) {
    if (m_Canvas && std::exchange(m_PrevReferencePixelsPerUnit, referencePixelsPerUnit) != referencePixelsPerUnit)
        m_Canvas->SetReferencePixelsPerUnit(referencePixelsPerUnit);
}

} // namespace UlmarEngine::UI
