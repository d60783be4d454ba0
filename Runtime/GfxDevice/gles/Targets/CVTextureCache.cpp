#include "Runtime/GfxDevice/gles/Targets/CVTextureCache.h"
#include "Platform/Gles/Context.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/Textures/TextureUploadGLES.h"

using Media::PixelBuffer;

constexpr int kNoContextStatus = -1;

static void DeleteSpareNames(CVTextureCache& cache, size_t kept) {
    if (cache.spareNames.size() <= kept) return;
    if (Gles::Context::GetCurrent()) {
        gl.DeleteTextures(GLsizei(cache.spareNames.size() - kept), cache.spareNames.data() + kept);
        // The device may take a deleted texture for bound, and OpenGL ES reuses its name.
        if (HasGfxDevice()) GetExecutingGfxDevice().InvalidateState();
    }
    cache.spareNames.resize(kept);
}

CVTextureCache::~CVTextureCache() { DeleteSpareNames(*this, 0); }

std::unique_ptr<CVTextureCache> CreateCVTextureCache() {
    if (Gles::Context::GetCurrent()) return std::make_unique<CVTextureCache>();
    PrintToConsole("Error at CVOpenGLESTextureCacheCreate: %d", kNoContextStatus);
    return nullptr;
}

void FlushVideoTextureCache(CVTextureCache* cache) {
    if (cache) DeleteSpareNames(*cache, 1);
}

/// Converts between BGRA and RGBA: OpenGL ES has BGRA only as an extension, and not all drivers can render into it.
static void CopyRowSwappingRedAndBlue(const uint8_t* from, uint8_t* to, int width) {
    for (int x = 0; x < width; ++x, from += PixelBuffer::kBytesPerPixel, to += PixelBuffer::kBytesPerPixel) {
        to[0] = from[2];
        to[1] = from[1];
        to[2] = from[0];
        to[3] = from[3];
    }
}
static size_t GetPackedRowSize(const PixelBuffer& buffer) { return size_t(buffer.width) * PixelBuffer::kBytesPerPixel; }

static GLuint TakeName(CVTextureCache& cache) {
    if (cache.spareNames.empty()) gl.GenTextures(1, &cache.spareNames.emplace_back());
    const GLuint name = cache.spareNames.back();
    cache.spareNames.pop_back();
    return name;
}

std::unique_ptr<CVTexture> CreateTextureFromPixelBuffer(CVTextureCache* cache, const PixelBuffer* buffer) {
    if (!cache || !buffer) return nullptr;
    const size_t rowSize = GetPackedRowSize(*buffer);
    TempVector<uint8_t> rgba(rowSize * size_t(buffer->height));
    for (int y = 0; y < buffer->height; ++y)
        CopyRowSwappingRedAndBlue(buffer->GetRow(y), &rgba[size_t(y) * rowSize], buffer->width);

    std::unique_ptr<CVTexture> texture(new CVTexture{*cache, TakeName(*cache)});
    GLint boundBefore = 0; // restored below, since the device caches its bindings
    gl.GetIntegerv(GL_TEXTURE_BINDING_2D, &boundBefore);
    gl.BindTexture(GL_TEXTURE_2D, texture->name);
    SetPlainSamplingGLES(GL_LINEAR);
    gl.TexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, buffer->width, buffer->height, 0, GL_RGBA, GL_UNSIGNED_BYTE, rgba.data());
    const GLenum status = gl.GetError();
    gl.BindTexture(GL_TEXTURE_2D, GLuint(boundBefore));
    if (status == GL_NO_ERROR) return texture;
    PrintToConsole("Error at CVOpenGLESTextureCacheCreateTextureFromImage: %d", int(status));
    return nullptr;
}

std::shared_ptr<PixelBuffer> CreateBGRAPixelBuffer(int width, int height) {
    return std::make_shared<PixelBuffer>(width, height);
}

std::unique_ptr<CVTexture> CreatePixelBufferTexture(CVTextureCache* cache, int width, int height,
                                                    std::shared_ptr<PixelBuffer>& buffer) {
    buffer = CreateBGRAPixelBuffer(width, height);
    return CreateTextureFromPixelBuffer(cache, buffer.get());
}

void ReadFramebufferIntoPixelBuffer(PixelBuffer& buffer) {
    const size_t rowSize = GetPackedRowSize(buffer);
    TempVector<uint8_t> rgba(rowSize * size_t(buffer.height));
    gl.ReadPixels(0, 0, buffer.width, buffer.height, GL_RGBA, GL_UNSIGNED_BYTE, rgba.data());
    for (int y = 0; y < buffer.height; ++y)
        CopyRowSwappingRedAndBlue(&rgba[size_t(y) * rowSize], buffer.GetRow(y), buffer.width);
}
