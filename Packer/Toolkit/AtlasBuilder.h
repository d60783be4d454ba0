#pragma once
#include "Toolkit/Images/UIAtlas.h"
#include <functional>

// The widget toolkit's atlases, while a game is packed:
//
//     AtlasImage frame = ReadAtlasImage("Art/Frame.png");
//     frame.border = {8, 8, 8, 8};
//     AtlasImage dot = PaintAtlasImage("Dot", 32, 32, [](float x, float y) { return ...; });
//     Ref<UIAtlas> atlas = PackAtlas("Menu", {frame, dot});
//
// The atlas is a prefab: widgets refer to it, and AddResource lets scripts load it.

struct AtlasImage {
    struct Margins {
        int left = 0, bottom = 0, right = 0, top = 0;
    };

    std::string name;
    int width = 0, height = 0;
    std::vector<UlmarEngine::Color> pixels; // row by row from the bottom, not premultiplied
    Margins border = {};                    // margins that don't stretch, from the edges of the whole image
    bool trim = true;                       // transparent margins are left out, and become the sprite's padding
};

/// A PNG or JPEG file; "Art/Frame.png" is named "Frame". Throws an IOException when it can't be read.
AtlasImage ReadAtlasImage(const std::string& path);

/// `paint` is given positions in pixels from the lower left. Each pixel is the average of 16 samples.
AtlasImage PaintAtlasImage(std::string name, int width, int height,
                           const std::function<UlmarEngine::Color(float x, float y)>& paint);

struct AtlasOptions {
    bool premultiplied = false;
    float pixelSize = 1;
    int maxSize = 2048; // the longest side that the texture may have, in pixels
};

/// The texture's sides are powers of two. Each image's edges are repeated around it, so that filtering never shows a
/// neighbour. Null, with a report, when an image is malformed, a name comes twice or the images don't fit.
Script::Ref<UlmarEngine::Brix::UIAtlas> PackAtlas(const char* name, const std::vector<AtlasImage>& images,
                                                  const AtlasOptions& options = {});
