#pragma once
#include "Runtime/Textures/Texture.h"

/// What the engine draws at a lower resolution than the screen's, for materials that show it. The shell owns the image.
class LowerResBlitTexture : public Texture {
    ENGINE_CLASS(LowerResBlitTexture, Texture, 4095) // no file holds one, or the number
public:
    int width = 0, height = 0;

    TextureDimension GetDimension() const override { return kTexDim2D; }
    bool ExtractImage(const ImageView&, int) override { return false; }
    int GetDataWidth() const override { return width; }
    int GetDataHeight() const override { return height; }
    bool HasMipMap() const override { return false; }
    int CountMipmaps() const override { return 1; }
    void ApplySettings() override {}
    void UnloadFromGfxDevice(bool) override {}
    void UploadToGfxDevice() override {}
};

/// The one of this engine, made when it is first asked for.
LowerResBlitTexture* GetLowerResBlitTexture();
