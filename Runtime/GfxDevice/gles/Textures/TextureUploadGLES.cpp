#include "Runtime/GfxDevice/gles/Textures/TextureUploadGLES.h"
#include "Runtime/Core/Memory/TrackedAllocations.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/TextureIdMap.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/Textures/TextureFormatsGLES.h"
#include "Runtime/Images/Codecs/ImageDecoder.h"
#include "Runtime/Images/Image.h"
#include <algorithm>
#include <limits>

uint32_t BindTextureForUpload(TextureID texture, TextureDimension dimension) {
    GLuint name = GLuint(FindNativeTexture(texture));
    if (!name) {
        gl.GenTextures(1, &name);
        SetNativeTexture(texture, name);
    }
    GetExecutingGfxDevice().SetTexture(kShaderStageFragment, 0, 0, texture, dimension,
                                       std::numeric_limits<float>::infinity());
    gl.PixelStorei(GL_UNPACK_ALIGNMENT, 1);
    return name;
}

void SetPlainSamplingGLES(int filter) {
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

void GenerateMipMapsGLES(TextureID texture, TextureDimension dimension) {
    const bool isCube = dimension == kTexDimCube;
    const GLenum target = isCube ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D;
    GLint before = 0;
    gl.GetIntegerv(isCube ? GL_TEXTURE_BINDING_CUBE_MAP : GL_TEXTURE_BINDING_2D, &before);
    gl.BindTexture(target, GLuint(FindNativeTexture(texture)));
    gl.GenerateMipmap(target);
    gl.BindTexture(target, GLuint(before));
}

namespace {
/// Converts and uploads images of one format, one after the other, through the same buffer.
class UploadImages {
public:
    UploadImages(TextureFormat format, int colorSpace)
        : m_Format(format),
          m_Upload(ChooseTextureUploadFormatGLES(format, colorSpace)) {}

    const TextureUploadFormatGLES& GetFormat() const { return m_Upload; }
    bool IsSupported() const {
        if (!m_Upload.internalFormat) ReportError("Format not supported: %u!", unsigned(m_Upload.format));
        return m_Upload.internalFormat;
    }

    /// Returns the pixels to upload, which are valid until the next call.
    const uint8_t* Prepare(const uint8_t* source, int width, int height, int level = -1) {
        if (m_Upload.way == TextureUploadFormatGLES::kAsItIs || !source) return source;
        m_Pixels.resize(std::max(m_Pixels.size(), size_t(GetSize(width, height))));
        if (m_Upload.way == TextureUploadFormatGLES::kConverted) {
            ImageView(width, height, GetRowBytes(width, m_Upload.format), m_Upload.format, m_Pixels.data())
                .BlitImage({width, height, GetRowBytes(width, m_Format), m_Format, source});
        } else if (!DecompressImage(m_Format, width, height, source, width, height, m_Pixels.data())) {
            std::fill(m_Pixels.begin(), m_Pixels.end(), 0);
            if (level < 0)
                ReportError("Decompressing texture data failed!");
            else
                ReportError("Decompressing level %d failed!", level);
        }
        return m_Pixels.data();
    }
    int64_t GetSize(int width, int height) const { return CalculateImageSize(width, height, m_Upload.format); }

    void Upload(GLenum target, int level, int width, int height, const uint8_t* source) {
        const uint8_t* pixels = Prepare(source, width, height, level);
        if (m_Upload.isCompressed)
            gl.CompressedTexImage2D(target, level, m_Upload.internalFormat, width, height, 0,
                                    GLsizei(GetSize(width, height)), pixels);
        else
            gl.TexImage2D(target, level, GLint(m_Upload.internalFormat), width, height, 0, m_Upload.pixelFormat,
                          m_Upload.type, pixels);
        m_Total += GetSize(width, height);
    }
    void AddToTotal(int64_t size) { m_Total += size; }

    void Finish(TextureID texture, GLenum target, int levelCount) const {
        if (gGraphicsCaps.hasMipMaxLevel) gl.TexParameteri(target, GL_TEXTURE_MAX_LEVEL, std::max(levelCount - 1, 0));
        UnregisterTrackedAllocation(size_t(texture), __FILE__, __LINE__);
        RegisterTrackedAllocation(size_t(texture), m_Total, nullptr, __FILE__, __LINE__);
    }

private:
    TextureFormat m_Format;
    TextureUploadFormatGLES m_Upload;
    Vector<uint8_t, MemLabel::Texture> m_Pixels;
    int64_t m_Total = 0;
};

int Halve(int size) { return std::max(size / 2, 1); }
} // namespace

void UploadTexture2DGLES(TextureID texture, TextureDimension dimension, const uint8_t* data, int width, int height,
                         TextureFormat format, int mipCount, int skipMipLevels, int colorSpace) {
    if (dimension != kTexDim2D) {
        ReportError("Incorrect texture dimension! (dimension = %d)", dimension);
        return;
    }
    UploadImages images(format, colorSpace);
    if (!images.IsSupported()) return;
    BindTextureForUpload(texture, dimension);
    int skip = std::min(skipMipLevels, mipCount - 1), uploaded = 0;
    for (int i = 0; i < mipCount; ++i) {
        if (i >= skip && std::max(width, height) <= gGraphicsCaps.maxTextureSize)
            images.Upload(GL_TEXTURE_2D, uploaded++, width, height, data);
        if (data) data += CalculateImageSize(width, height, format);
        width = Halve(width);
        height = Halve(height);
    }
    images.Finish(texture, GL_TEXTURE_2D, uploaded);
}

void UploadTextureSubData2DGLES(TextureID texture, const uint8_t* data, int mipLevel, int x, int y, int width,
                                int height, TextureFormat format, int colorSpace) {
    if (!FindNativeTexture(texture)) return;
    UploadImages images(format, colorSpace);
    if (!images.IsSupported()) return;
    BindTextureForUpload(texture, kTexDim2D);
    const uint8_t* pixels = images.Prepare(data, width, height);
    const TextureUploadFormatGLES& upload = images.GetFormat();
    if (upload.isCompressed)
        gl.CompressedTexSubImage2D(GL_TEXTURE_2D, mipLevel, x, y, width, height, upload.internalFormat,
                                   GLsizei(images.GetSize(width, height)), pixels);
    else
        gl.TexSubImage2D(GL_TEXTURE_2D, mipLevel, x, y, width, height, upload.pixelFormat, upload.type, pixels);
}

void UploadTextureCubeGLES(TextureID texture, const uint8_t* data, int faceDataSize, int size, TextureFormat format,
                           int mipCount, int colorSpace) {
    UploadImages images(format, colorSpace);
    if (!images.IsSupported()) return;
    BindTextureForUpload(texture, kTexDimCube);
    for (int face = 0; face < 6; ++face) {
        const uint8_t* source = data ? data + ptrdiff_t(face) * faceDataSize : nullptr;
        for (int level = 0, side = size; level < mipCount; ++level, side = Halve(side)) {
            images.Upload(GLenum(GL_TEXTURE_CUBE_MAP_POSITIVE_X + face), level, side, side, source);
            if (source) source += CalculateImageSize(side, side, format);
        }
    }
    images.Finish(texture, GL_TEXTURE_CUBE_MAP, mipCount);
}

void UploadTexture3DGLES(TextureID texture, const uint8_t* data, int width, int height, int depth, TextureFormat format,
                         int mipCount) {
    if (IsCompressedTextureFormat(format)) {
        ReportError("Compressed 3D textures are not supported!");
        return;
    }
    UploadImages images(format, 0);
    if (!images.IsSupported()) return;
    BindTextureForUpload(texture, kTexDim3D);
    const TextureUploadFormatGLES& upload = images.GetFormat();
    for (int level = 0; level < mipCount; ++level) {
        const uint8_t* pixels = images.Prepare(data, width, height * depth); // all slices as one tall image
        gl.TexImage3D(GL_TEXTURE_3D, level, GLint(upload.internalFormat), width, height, depth, 0, upload.pixelFormat,
                      upload.type, pixels);
        images.AddToTotal(images.GetSize(width, height) * depth);
        if (data) data += CalculateImageSize(width, height, format) * depth;
        width = Halve(width);
        height = Halve(height);
        depth = Halve(depth);
    }
    images.Finish(texture, GL_TEXTURE_3D, mipCount);
}
