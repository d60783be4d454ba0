#pragma once
#include "Runtime/Images/TextureFormat.h"

/// How images of a format are uploaded: as they are, or converted or decoded to another format.
struct TextureUploadFormatGLES {
    enum Way { kAsItIs, kConverted, kDecoded };
    Way way = kAsItIs;
    TextureFormat format = {}; // format of the uploaded pixels
    bool isCompressed = false;
    uint32_t internalFormat = 0; // GL format; 0 means that images can't be uploaded
    uint32_t pixelFormat = 0, type = 0;
};

/// Chooses by the version and capabilities of the current device. Prints a warning when images have to be decoded, and
/// on OpenGL ES 3 also when they are converted. Colour spaces 1 and 2 are sRGB.
TextureUploadFormatGLES ChooseTextureUploadFormatGLES(TextureFormat format, int colorSpace);
