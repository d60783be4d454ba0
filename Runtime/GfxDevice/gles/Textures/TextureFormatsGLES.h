#pragma once
#include "Runtime/Images/TextureFormat.h"

/// How an image of one format gets to the graphics processor: as it is, or as one of another format. The names are the
/// library's.
struct TextureUploadFormatGLES {
    enum Way { kAsItIs, kConverted, kDecoded };
    Way way = kAsItIs;
    TextureFormat format = {}; // what is uploaded
    bool isCompressed = false;
    uint32_t internalFormat = 0; // 0: the library has none
    uint32_t pixelFormat = 0, type = 0;
};

/// For the version of the device that runs, and what its capabilities say. Prints a warning when the processor lacks
/// the format and time is lost. Color spaces 1 and 2 are sRGB.
TextureUploadFormatGLES ChooseTextureUploadFormatGLES(TextureFormat format, int colorSpace);
