#pragma once
#include "ScriptApi/Script.h"
#include "Toolkit/Core/FixedTexts.h"

namespace UlmarEngine::Brix {

/// One image of an atlas, in pixels from the top left of its texture.
class UISpriteData : public ScriptObject {
public:
    static void Describe(Description<UISpriteData>& type);

    String name = FixedTexts::kDefaultSpriteName;
    int x = 0, y = 0, width = 0, height = 0;
    // The border doesn't stretch. The padding was transparent, and is trimmed off.
    int borderLeft = 0, borderRight = 0, borderTop = 0, borderBottom = 0;
    int paddingLeft = 0, paddingRight = 0, paddingTop = 0, paddingBottom = 0;

    bool hasBorder() const { return borderLeft || borderRight || borderTop || borderBottom; }
    bool hasPadding() const { return paddingLeft || paddingRight || paddingTop || paddingBottom; }
    void SetRect(int x, int y, int width, int height);
    void SetPadding(int left, int bottom, int right, int top);
    void SetBorder(int left, int bottom, int right, int top);
    void CopyFrom(const Ref<UISpriteData>& sd);
    void CopyBorderFrom(const Ref<UISpriteData>& sd);
};

} // namespace UlmarEngine::Brix
