#pragma once
#include "ScriptApi/Graphics/ICanvasRaycastFilter.h"
#include "ScriptApi/Graphics/Sprite.h"
#include "ScriptApi/UI/Layout/LayoutInterfaces.h"
#include "ScriptApi/UI/MaskableGraphic.h"
#include "ScriptCore/ISerializationCallbackReceiver.h"

namespace UlmarEngine::UI {

/// Shows a sprite in its rectangle, or a plain colour if it has no sprite.
class Image : public MaskableGraphic,
              public ISerializationCallbackReceiver,
              public ILayoutElement,
              public ICanvasRaycastFilter {
public:
    static void Describe(Description<Image>& type);

    enum class Type {
        Simple, ///< stretched
        Sliced, ///< nine-slice: the sprite's border keeps its size
        Tiled,  ///< nine-slice with the centre and the edges repeated
        Filled  ///< only a part of it, for progress bars and dials
    };
    enum class FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 };
    // Meaning of fillOrigin for each fill method.
    enum class OriginHorizontal { Left, Right };
    enum class OriginVertical { Bottom, Top };
    enum class Origin90 { BottomLeft, TopLeft, TopRight, BottomRight };
    enum class Origin180 { Bottom, Left, Top, Right };
    enum class Origin360 { Bottom, Right, Top, Left };

    Ref<Sprite> sprite() const { return m_Sprite; }
    void SetSprite(const Ref<Sprite>& sprite);
    /// The sprite that is shown.
    Ref<Sprite> overrideSprite() const { return m_OverrideSprite ? m_OverrideSprite : m_Sprite; }
    void SetOverrideSprite(const Ref<Sprite>& sprite);
    Ref<Texture> mainTexture() const override;
    bool hasBorder() const;
    float pixelsPerUnit() const; ///< sprite pixels per canvas unit

    Type type() const { return m_Type; }
    void SetType(Type type);
    bool preserveAspect() const { return m_PreserveAspect; } ///< for simple and filled images
    void SetPreserveAspect(bool preserve);
    bool fillCenter() const { return m_FillCenter; } ///< for sliced and tiled images
    void SetFillCenter(bool fill);
    FillMethod fillMethod() const { return m_FillMethod; }
    void SetFillMethod(FillMethod method);            ///< changing it resets fillOrigin
    float fillAmount() const { return m_FillAmount; } ///< from 0 to 1; needs a sprite
    void SetFillAmount(float amount);
    bool fillClockwise() const { return m_FillClockwise; }
    void SetFillClockwise(bool clockwise);
    int32_t fillOrigin() const { return m_FillOrigin; }
    void SetFillOrigin(int32_t origin);
    void SetNativeSize() override;

    /// If below 1, only pixels with at least this alpha can be hit. This needs a texture that scripts can read.
    float eventAlphaThreshold() const { return m_EventAlphaThreshold; }
    void SetEventAlphaThreshold(float alpha) { m_EventAlphaThreshold = alpha; }
    bool IsRaycastLocationValid(const Vector2& screenPoint, const Ref<Camera>& eventCamera) const override;

    void OnBeforeSerialize() override {}
    void OnAfterDeserialize() override;

    void CalculateLayoutInputHorizontal() override {}
    void CalculateLayoutInputVertical() override {}
    float minWidth() const override { return 0; }
    float preferredWidth() const override { return GetPreferredSize().x; }
    float flexibleWidth() const override { return kNoLayoutValue; }
    float minHeight() const override { return 0; }
    float preferredHeight() const override { return GetPreferredSize().y; }
    float flexibleHeight() const override { return kNoLayoutValue; }
    int32_t layoutPriority() const override { return 0; }

protected:
    void OnFillVBO(List<UIVertex>& vbo) override;

private:
    Vector2 GetPreferredSize() const;
    bool IsStretched() const { return m_Type == Type::Simple || m_Type == Type::Filled; }
    Vector2 MapCoordinate(Vector2 local, const Rect& rect) const;

    Rect GetSpriteRect(bool shouldPreserveAspect) const;
    Vector4 GetDrawingDimensions(bool shouldPreserveAspect) const; // as minimum x and y, maximum x and y
    static Vector4 GetAdjustedBorders(Vector4 border, const Rect& rect);
    void GenerateSimpleSprite(List<UIVertex>& vbo, bool shouldPreserveAspect) const;
    void GenerateSlicedSprite(List<UIVertex>& vbo) const;
    void GenerateTiledSprite(List<UIVertex>& vbo) const;
    void GenerateFilledSprite(List<UIVertex>& vbo, bool shouldPreserveAspect) const;

    Ref<Sprite> m_Sprite, m_OverrideSprite;
    Type m_Type = Type::Simple;
    bool m_PreserveAspect = false;
    bool m_FillCenter = true;
    FillMethod m_FillMethod = FillMethod::Radial360;
    float m_FillAmount = 1;
    bool m_FillClockwise = true;
    int32_t m_FillOrigin = 0;
    float m_EventAlphaThreshold = 1;
};

} // namespace UlmarEngine::UI
