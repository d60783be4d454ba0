#pragma once
#include "ScriptApi/Math/Rect.h"

namespace UlmarEngine::Brix {

class UIAtlas;

/// A run of characters, such as ":)", that a bitmap font draws as one sprite of its atlas. Its measures are in pixels,
/// and valid once Validate has succeeded.
class BMSymbol : public ScriptObject {
public:
    static void Describe(Description<BMSymbol>& type);

    int length() const { return int(sequence.View().size()); }
    int offsetX() const { return mOffsetX; }
    int offsetY() const { return mOffsetY; }
    int width() const { return mWidth; }
    int height() const { return mHeight; }
    int advance() const { return mAdvance; }
    const Rect& uvRect() const { return mUV; }

    bool Validate(const Ref<UIAtlas>& atlas); ///< finds the sprite, and keeps it until MarkAsChanged
    void MarkAsChanged() { mIsValid = false; }

    String sequence, spriteName;

private:
    bool mIsValid = false;
    int mOffsetX = 0, mOffsetY = 0, mWidth = 0, mHeight = 0, mAdvance = 0;
    Rect mUV;
};

} // namespace UlmarEngine::Brix
