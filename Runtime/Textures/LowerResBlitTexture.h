#pragma once
#include "Runtime/Textures/Texture.h"

/// The frame that the engine draws at a lower resolution than the screen's, as a texture. The shell owns the image.
class LowerResBlitTexture : public Texture {
    ENGINE_CLASS(LowerResBlitTexture, Texture, 4095) // never stored: no file uses this class ID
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

/// The only instance, created on first use.
LowerResBlitTexture* GetLowerResBlitTexture();
