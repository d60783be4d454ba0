#pragma once
#include "ScriptApi/Math/Rect.h"
#include "Toolkit/Core/UIWidget.h"

namespace UlmarEngine::Brix {

/// The base of the image widgets: lays a rectangle of a texture out as quads. A derived class says in OnFill where the
/// image lies, and calls Fill.
class UIBasicSprite : public UIWidget {
public:
    static void Describe(Description<UIBasicSprite>& type);

    enum class Type { Simple, Sliced, Tiled, Filled, Advanced };
    enum class FillDirection { Horizontal, Vertical, Radial90, Radial180, Radial360 };
    enum class AdvancedType { Invisible, Sliced, Tiled };
    enum class Flip { Nothing, Horizontally, Vertically, Both };

    // How the parts of an Advanced sprite are drawn. In a Sliced sprite only an Invisible centre counts.
    AdvancedType centerType = AdvancedType::Sliced;
    AdvancedType leftType = AdvancedType::Sliced, rightType = AdvancedType::Sliced;
    AdvancedType bottomType = AdvancedType::Sliced, topType = AdvancedType::Sliced;

    virtual Type type() { return mType; }
    virtual void SetType(Type type);
    Flip flip() const { return mFlip; }
    void SetFlip(Flip flip);

    // For Filled sprites
    FillDirection fillDirection() const { return mFillDirection; }
    void SetFillDirection(FillDirection direction);
    float fillAmount() const { return mFillAmount; } ///< 0 to 1
    void SetFillAmount(float amount);
    bool invert() const { return mInvert; }
    void SetInvert(bool invert);

    int minWidth() override;
    int minHeight() override;
    bool hasBorder();
    virtual bool premultipliedAlpha() { return false; }
    virtual float pixelSize() { return 1; } ///< a texel's size in widget units
    Vector4 drawingUVs() const;             ///< left, bottom, right, top, after flipping
    Color32 drawingColor();

    /// Appends one quad.
    static void Fill(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols, float v0x,
                     float v1x, float v0y, float v1y, float u0x, float u1x, float u0y, float u1y, const Color& col);

protected:
    /// Appends the image, and calls onPostFill. Both rectangles are texture coordinates; `inner` excludes the borders.
    void Fill(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols, const Rect& outer,
              const Rect& inner);
    /// Appends the image from a rectangle in texels, counted from the bottom left. Its borders are border().
    void FillFromTexels(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols,
                        const Texture& texture, const Rect& outer);

    /// Moves the edges of the place for an image inwards by the transparent margins that were trimmed off it. `size` is
    /// the image's size with these margins.
    Vector4 PaddedEdges(const Vector4& edges, Vector4 padding, const Vector2& size);
    Vector4 ApplyDrawRegion(const Vector4& edges, const Vector4& border) const; ///< leaves room for the border
    void FitDrawRegion(const Vector2& size);                                    ///< letterboxes an image of this size
    bool HasNativeSize(); ///< whether MakePixelPerfect gives the widget its image's size
    void SetEvenSize(const Vector2& size);
    bool IsStretched() { return type() == Type::Simple || type() == Type::Filled; }
    bool KeepsBorders() { return type() == Type::Sliced || type() == Type::Advanced; }

    Type mType = Type::Simple;
    FillDirection mFillDirection = FillDirection::Radial360;
    float mFillAmount = 1;
    bool mInvert = false;
    Flip mFlip = Flip::Nothing;

private:
    struct Span;
    struct Quads;
    struct Slices;
    bool FlipsHorizontally() const { return mFlip == Flip::Horizontally || mFlip == Flip::Both; }
    bool FlipsVertically() const { return mFlip == Flip::Vertically || mFlip == Flip::Both; }
    Vector4 Flipped(const Rect& uv) const;
    Slices GetSlices();
    Vector2 GetTileSize(const Texture& texture);
    void SimpleFill(Quads& quads);
    void SlicedFill(Quads& quads);
    void TiledFill(Quads& quads);
    void FilledFill(Quads& quads);
    void AdvancedFill(Quads& quads);

    Rect mInnerUV, mOuterUV;
};

} // namespace UlmarEngine::Brix
