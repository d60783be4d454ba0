#pragma once
#include "ScriptApi/Graphics/TextGenerator.h"
#include "ScriptApi/UI/Layout/LayoutInterfaces.h"
#include "ScriptApi/UI/MaskableGraphic.h"
#include "ScriptApi/UI/Text/FontData.h"
#include "ScriptCore/ISerializationCallbackReceiver.h"

namespace UlmarEngine::UI {

/// Shows a string in a rectangle, at most 16382 characters of it. A dynamic font is rasterised at the canvas's scale,
/// so that it stays sharp. Without a font nothing is drawn; the built-in one is
/// Resources::GetBuiltinResource<Font>("Arial.ttf").
class Text : public MaskableGraphic, public ILayoutElement, public ISerializationCallbackReceiver {
public:
    static void Describe(Description<Text>& type);

    virtual String text() const { return m_Text; }
    virtual void SetText(const String& text); ///< null counts as empty

    Ref<Font> font() const { return m_FontData.font; }
    void SetFont(const Ref<Font>& font);
    int32_t fontSize() const { return m_FontData.fontSize; }
    void SetFontSize(int32_t size) { SetFontData(&FontData::fontSize, size); }
    FontStyle fontStyle() const { return m_FontData.fontStyle; }
    void SetFontStyle(FontStyle style) { SetFontData(&FontData::fontStyle, style); }
    bool supportRichText() const { return m_FontData.richText; } ///< tags such as <b> and <color=red>
    void SetSupportRichText(bool support) { SetFontData(&FontData::richText, support); }
    float lineSpacing() const { return m_FontData.lineSpacing; }
    void SetLineSpacing(float factor) { SetFontData(&FontData::lineSpacing, factor); }

    // How the text fills its rectangle
    TextAnchor alignment() const { return m_FontData.alignment; }
    void SetAlignment(TextAnchor anchor) { SetFontData(&FontData::alignment, anchor); }
    HorizontalWrapMode horizontalOverflow() const { return m_FontData.horizontalOverflow; }
    void SetHorizontalOverflow(HorizontalWrapMode mode) { SetFontData(&FontData::horizontalOverflow, mode); }
    VerticalWrapMode verticalOverflow() const { return m_FontData.verticalOverflow; }
    void SetVerticalOverflow(VerticalWrapMode mode) { SetFontData(&FontData::verticalOverflow, mode); }
    bool resizeTextForBestFit() const { return m_FontData.bestFit; }
    void SetResizeTextForBestFit(bool resize) { SetFontData(&FontData::bestFit, resize); }
    int32_t resizeTextMinSize() const { return m_FontData.minSize; }
    void SetResizeTextMinSize(int32_t size) { SetFontData(&FontData::minSize, size); }
    int32_t resizeTextMaxSize() const { return m_FontData.maxSize; }
    void SetResizeTextMaxSize(int32_t size) { SetFontData(&FontData::maxSize, size); }

    // Positions of glyphs
    const Ref<TextGenerator>& cachedTextGenerator() const; ///< layout of the text as drawn
    const Ref<TextGenerator>& cachedTextGeneratorForLayout() const;
    TextGenerationSettings GetGenerationSettings(const Vector2& extents) const;
    float pixelsPerUnit() const; ///< scale from local units to the pixels of the generators
    static Vector2 GetTextAnchorPivot(TextAnchor anchor);
    void FontTextureChanged();

    Ref<Material> defaultMaterial() const override;
    Ref<Texture> mainTexture() const override;

    void CalculateLayoutInputHorizontal() override {}
    void CalculateLayoutInputVertical() override {}
    float minWidth() const override { return 0; }
    float preferredWidth() const override; ///< width of the text without wrapping
    float flexibleWidth() const override { return kNoLayoutValue; }
    float minHeight() const override { return 0; }
    float preferredHeight() const override; ///< height of the text when wrapped at the current width
    float flexibleHeight() const override { return kNoLayoutValue; }
    int32_t layoutPriority() const override { return 0; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnFillVBO(List<UIVertex>& vbo) override;

    String m_Text = "";

private:
    void OnBeforeSerialize() override {}
    void OnAfterDeserialize() override { m_FontData.OnAfterDeserialize(); }

    template <class T> void SetFontData(T FontData::*field, T value) {
        if (m_FontData.*field == value) return;
        m_FontData.*field = value;
        SetVerticesDirty();
        SetLayoutDirty();
    }

    FontData m_FontData;
    mutable Ref<TextGenerator> m_TextCache, m_TextCacheForLayout;
    bool m_DisableFontTextureChangedCallback = false; ///< set while generating, which may rebuild the texture
    static inline Ref<Material> s_DefaultText;
};

} // namespace UlmarEngine::UI
