#pragma once
#include "ScriptApi/EventSystems/UIBehaviour.h"
#include "ScriptApi/Graphics/Canvas.h"

namespace UlmarEngine::UI {

/// Put on a root canvas: sets every frame how many pixels a canvas unit covers. New settings take effect in the next
/// Update.
class CanvasScaler : public EventSystems::UIBehaviour {
public:
    static void Describe(Description<CanvasScaler>& type);
    enum class ScaleMode { ConstantPixelSize, ScaleWithScreenSize, ConstantPhysicalSize };
    enum class ScreenMatchMode {
        MatchWidthOrHeight,
        Expand, ///< all of the reference area stays visible
        Shrink  ///< the reference area covers the screen
    };
    enum class Unit { Centimeters, Millimeters, Inches, Points, Picas };

    ScaleMode uiScaleMode() const { return m_UiScaleMode; }
    void SetUiScaleMode(ScaleMode mode) { m_UiScaleMode = mode; }
    /// A sprite with this many pixels per unit shows one pixel per canvas unit.
    float referencePixelsPerUnit() const { return m_ReferencePixelsPerUnit; }
    void AssignReferencePixelsPerUnit(float pixels) { m_ReferencePixelsPerUnit = pixels; }

    // ConstantPixelSize
    float scaleFactor() const { return m_ScaleFactor; }
    void AssignScaleFactor(float factor) { m_ScaleFactor = factor; }

    // ScaleWithScreenSize
    Vector2 referenceResolution() const { return m_ReferenceResolution; }
    void SetReferenceResolution(const Vector2& resolution) { m_ReferenceResolution = resolution; }
    ScreenMatchMode screenMatchMode() const { return m_ScreenMatchMode; }
    void SetScreenMatchMode(ScreenMatchMode mode) { m_ScreenMatchMode = mode; }
    float matchWidthOrHeight() const { return m_MatchWidthOrHeight; } ///< 0 matches the width, 1 the height
    void SetMatchWidthOrHeight(float match) { m_MatchWidthOrHeight = match; }

    // ConstantPhysicalSize
    Unit physicalUnit() const { return m_PhysicalUnit; }
    void SetPhysicalUnit(Unit unit) { m_PhysicalUnit = unit; }
    float fallbackScreenDPI() const { return m_FallbackScreenDPI; } ///< used if the screen's DPI is unknown
    void SetFallbackScreenDPI(float dpi) { m_FallbackScreenDPI = dpi; }
    float defaultSpriteDPI() const { return m_DefaultSpriteDPI; }
    void SetDefaultSpriteDPI(float dpi) { m_DefaultSpriteDPI = dpi; }

    /// Resolution of text on a world-space canvas, for which the scale mode has no effect.
    float dynamicPixelsPerUnit() const { return m_DynamicPixelsPerUnit; }
    void SetDynamicPixelsPerUnit(float pixels) { m_DynamicPixelsPerUnit = pixels; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    virtual void Update() { Handle(); }
    virtual void Handle();
    virtual void HandleWorldCanvas();
    virtual void HandleConstantPixelSize();
    virtual void HandleScaleWithScreenSize();
    virtual void HandleConstantPhysicalSize();
    // Both write to the canvas only if the value has changed.
    void SetScaleFactor(float scaleFactor);
    void SetReferencePixelsPerUnit(float referencePixelsPerUnit);

    static constexpr float kDefaultPixelsPerUnit = 100;
    ScaleMode m_UiScaleMode = ScaleMode::ConstantPixelSize;
    float m_ReferencePixelsPerUnit = kDefaultPixelsPerUnit;
    float m_ScaleFactor = 1;
    Vector2 m_ReferenceResolution{800, 600};
    ScreenMatchMode m_ScreenMatchMode = ScreenMatchMode::MatchWidthOrHeight;
    float m_MatchWidthOrHeight = 0;
    Unit m_PhysicalUnit = Unit::Points;
    float m_FallbackScreenDPI = 96, m_DefaultSpriteDPI = 96;
    float m_DynamicPixelsPerUnit = 1;

private:
    Ref<Canvas> m_Canvas;
    float m_PrevScaleFactor = 1, m_PrevReferencePixelsPerUnit = kDefaultPixelsPerUnit;
};

} // namespace UlmarEngine::UI
