#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/Images/TextureFormat.h"
#include "Runtime/Textures/Texture.h"

/// A texture whose image changes with every frame of a video. The frames either go through memory and are uploaded from
/// there, or are put on the device directly.
class BaseVideoTexture : public Texture {
public:
    virtual void InitVideoMemory(int width, int height); // the image is black until the first frame
    virtual void ReleaseVideoMemory();
    /// Rows of GetPaddedWidth() pixels, the lowest first; null when memory holds no frame.
    virtual uint32_t* GetImageBuffer() { return m_Frame.empty() ? nullptr : m_Frame.data(); }
    virtual TextureFormat GetBufferTextureFormat() const { return ARGB32; }
    int GetPaddedWidth() const { return m_PaddedWidth; }

    virtual void UpdateFrame() = 0; // fetches the newest frame
    virtual void Play() { m_IsPlaying = true; }
    virtual void Pause() { m_IsPlaying = false; }
    virtual void Stop() { m_IsPlaying = false; }
    virtual bool IsPlaying() const { return m_IsPlaying; }
    bool HasNewFrame() const { return m_HasNewFrame; } // since the last update

    virtual int GetVideoRotationAngle() const { return 0; } // degrees to rotate the picture by when it is shown
    virtual bool IsVideoVerticallyMirrored() const { return false; }
    virtual bool CanSetReadable(bool readable) const { return readable; } // reports why not

    TextureDimension GetDimension() const override { return kTexDim2D; }
    bool ExtractImage(const ImageView& destination, int imageIndex) override;
    int GetDataWidth() const override { return m_Width; }
    int GetDataHeight() const override { return m_Height; }
    bool HasMipMap() const override { return false; }
    int CountMipmaps() const override { return 1; }
    void UnloadFromGfxDevice(bool) override {}
    void UploadToGfxDevice() override {}

    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;
    size_t GetExtraMemoryUsed() const override { return size_t(m_GLWidth) * size_t(m_GLHeight) * 4; }

protected:
    ~BaseVideoTexture() override;
    void UploadFrame(); // uploads m_Frame

    Vector<uint32_t, MemLabel::Texture> m_Frame;
    int m_Width = 16, m_Height = 16;
    int m_GLWidth = 16, m_GLHeight = 16;       // on the device
    int m_PaddedWidth = 0, m_PaddedHeight = 0; // in memory: with a border, if the device's texture has room for one
    bool m_IsPlaying = false, m_HasNewFrame = false;
    bool m_IsReadable = true; // frames go through memory, where they can be read

private:
    friend struct VideoTextures;
    void CreateGPUTexture();
    void UploadBuffer(const uint32_t* pixels);

    MemberList<BaseVideoTexture>::Node m_Node{this};
};

/// Steps of the player that concern all video textures.
struct VideoTextures {
    static void UpdateAll();
    static void PauseAll();
    static void StopAll();
};
