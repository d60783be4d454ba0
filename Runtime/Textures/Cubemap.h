#pragma once
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Textures/Texture2D.h"

/// Six square images, for the directions +x, -x, +y, -y, +z and -z.
class Cubemap : public Texture2D {
    ENGINE_CLASS(Cubemap, Texture2D, 89)
public:
    TextureDimension GetDimension() const override { return kTexDimCube; }
    bool InitTexture(int width, int height, TextureFormat format, uint32_t flags = 0, int imageCount = 6,
                     NativeTexture nativeTexture = 0) override; // imageCount is ignored: there are always six
    void UploadTexture(bool dontUseSubImage) override;
    void RebuildMipMap() override;

private:
    std::vector<PPtr<Texture2D>> m_SourceTextures = std::vector<PPtr<Texture2D>>(6); // the faces' sources
};
