#include "Runtime/Textures/TextureAtlas.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Images/ImageBlocks.h"
#include "Runtime/Textures/AtlasNode.h"
#include "Runtime/Textures/Texture2D.h"
#include <algorithm>
#include <bit>
#include <cassert>
#include <cmath>
#include <cstring>

namespace {
struct Place {
    Texture2D* texture;
    Rectf* rectangle;  // the caller's, to be filled in
    int width, height; // in pixels; shrinks when the atlas is full
    RectInt area = {}; // in the atlas, including the padding

    int64_t GetPixelCount() const { return int64_t(width) * height; }
    bool ShrinkTo(int maximum) {
        const int64_t pixelCount = GetPixelCount();
        while (width > maximum) width /= 2;
        while (height > maximum) height /= 2;
        return GetPixelCount() != pixelCount;
    }
    void Shrink() {
        if (width <= 4 || height <= 4) return;
        width = width * 3 / 4;
        height = height * 3 / 4;
    }
};

struct Layout {
    int width = 0, height = 0;
    bool copiesBlocks = false; // keeps compressed textures compressed
};

template <class Condition> bool AreAll(std::span<Texture2D* const> textures, Condition condition) {
    return std::all_of(textures.begin(), textures.end(), [&](Texture2D* texture) { return condition(*texture); });
}
template <TextureFormat... formats> bool HaveAllFormat(std::span<Texture2D* const> textures) {
    return AreAll(textures, [](Texture2D& texture) { return ((texture.GetTextureFormat() == formats) || ...); });
}
bool HasMipMap(const Texture2D& texture) { return texture.HasMipMap(); }
bool HasNoMipMap(const Texture2D& texture) { return !texture.HasMipMap(); }

bool FindPlaces(const Layout& layout, std::span<Place> places, int padding) {
    AtlasNode root({0, 0, layout.width, layout.height});
    for (Place& place : places) {
        const AtlasNode* node = root.Insert(layout.copiesBlocks, place.width, place.height, padding);
        if (!node) return false;
        place.area = node->GetArea();
    }
    return true;
}

/// Starts with an atlas of about the textures' total area. It grows up to the maximum, then the textures shrink.
bool Arrange(Layout& layout, std::span<Place> places, int maximum, int padding) {
    uint64_t pixelCount = 0;
    for (const Place& place : places) pixelCount += uint64_t(place.GetPixelCount());
    auto getSide = [&](uint64_t size) { return int(std::min(std::bit_ceil(size), uint64_t(maximum))); };
    layout.width = getSide(uint64_t(std::sqrt(double(pixelCount))));
    layout.height = getSide(pixelCount / uint64_t(layout.width));

    constexpr int kMostShrinks = 100; // by then, every texture is as small as it gets
    int shrinkCount = 0;
    while (!FindPlaces(layout, places, padding)) {
        const bool isWide = layout.width == maximum, isHigh = layout.height == maximum;
        if (isWide && isHigh) {
            if (++shrinkCount > kMostShrinks) return false;
            for (Place& place : places) place.Shrink();
            layout.copiesBlocks = false;
        } else {
            int& side = !isWide && (isHigh || layout.width < layout.height) ? layout.width : layout.height;
            side = std::min(side * 2, maximum);
        }
    }
    return true;
}

TextureFormat ChooseFormat(const Layout& layout, std::span<Texture2D* const> textures) {
    if (layout.copiesBlocks) return HaveAllFormat<DXT1>(textures) ? DXT1 : DXT5;
    if (HaveAllFormat<ARGB4444, RGBA4444>(textures))
        for (TextureFormat format : {ARGB4444, RGBA4444})
            if (gGraphicsCaps.supportsTextureFormat[format]) return format;
    return ARGB32;
}

/// Copies the mip levels whose place in the atlas is aligned to whole blocks.
void CopyBlocks(Texture2D& atlas, const Place& place) {
    const Texture2D& texture = *place.texture;
    if (!texture.HasPixels())
        return ReportErrorAbout(texture.GetInstanceID(),
                                "Could not read texture data for texture '%s'. Make sure that Read/Write access is "
                                "enabled in the texture importer advanced settings\n",
                                texture.GetName());
    const TextureFormat format = texture.GetTextureFormat(), atlasFormat = atlas.GetTextureFormat();
    const int64_t blockSize = CalculateImageSize(4, 4, atlasFormat);
    const int mipCount = std::min(texture.CountDataMipmaps(), atlas.CountDataMipmaps());
    RectInt area = place.area;
    for (int mip = 0; mip < mipCount && area.x % 4 == 0 && area.y % 4 == 0; ++mip) {
        const int width = std::max(place.width >> mip, 4), height = std::max(place.height >> mip, 4);
        const int atlasWidth = std::max(atlas.GetDataWidth() >> mip, 4);
        const uint8_t* source = texture.GetImageData(0, mip);
        uint8_t* destination =
            atlas.GetImageData(0, mip) + CalculateImageSize(atlasWidth, area.y, atlasFormat) + area.x / 4 * blockSize;
        if (format == atlasFormat)
            CopyCompressedImageBlocks(format, source, width, height, destination, atlasWidth, height, false);
        else
            ConvertDXT1BlocksToDXT5(source, width, height, destination, atlasWidth);
        if (area.width < 8 || area.height < 8) return;
        area = {area.x / 2, area.y / 2, area.width / 2, area.height / 2};
    }
}

void CopyPixels(Texture2D& atlas, const Place& place, int padding, ImageBuffer& scratch) {
    Texture2D& texture = *place.texture;
    const int mipCount = std::min(texture.CountDataMipmaps(), atlas.CountDataMipmaps());
    const int width = std::clamp(place.area.width - padding, 1, std::max(place.width, 1));
    const int height = std::clamp(place.area.height - padding, 1, std::max(place.height, 1));
    for (int mip = 0; mip < mipCount; ++mip) {
        ImageView level, source;
        atlas.GetImageView(level, 0, mip);
        const ImageView destination =
            level.GetSubImage(place.area.x >> mip, place.area.y >> mip, width >> mip, height >> mip);
        if (!texture.GetImageView(source, 0, mip)) {
            scratch.SetSize(std::max(place.width >> mip, 1), std::max(place.height >> mip, 1), RGBA32);
            if (!texture.ExtractImage(scratch, 0)) return;
            source = scratch;
        }
        const bool fits = source.width == destination.width && source.height == destination.height;
        destination.BlitImage(source, fits ? kBlitCopy : kBlitBilinear);
    }
}

bool PackAtlasRectangles(Texture2D& atlas, int maximumAtlasSize, std::span<Texture2D* const> textures,
                         std::span<Rectf> rectangles, int padding, uint32_t initFlags) {
    const int maximum = std::max(maximumAtlasSize, 8);
    const bool hasNoMipMaps = AreAll(textures, HasNoMipMap);
    Layout layout;
    layout.copiesBlocks = HaveAllFormat<DXT1, DXT5>(textures) && (hasNoMipMaps || AreAll(textures, HasMipMap));

    TempVector<Place> places;
    places.reserve(textures.size());
    for (size_t i = 0; i < textures.size(); ++i) {
        places.push_back({textures[i], &rectangles[i], textures[i]->GetDataWidth(), textures[i]->GetDataHeight()});
        if (places.back().ShrinkTo(maximum)) layout.copiesBlocks = false;
    }
    std::sort(places.begin(), places.end(),
              [](const Place& a, const Place& b) { return a.GetPixelCount() > b.GetPixelCount(); });
    if (!Arrange(layout, places, maximum, padding)) return false;

    const TextureFormat format = ChooseFormat(layout, textures);
    if (!hasNoMipMaps) initFlags |= Texture2D::kInitMipMaps;
    if (!atlas.InitTexture(layout.width, layout.height, format, initFlags)) return false;
    memset(atlas.GetImageData(), 0,
           size_t(CalculateImageMipMapSize(layout.width, layout.height, format, atlas.CountDataMipmaps())));

    ImageBuffer scratch;
    const float atlasWidth = float(layout.width), atlasHeight = float(layout.height);
    for (const Place& place : places) {
        const float x = float(place.area.x) / atlasWidth, y = float(place.area.y) / atlasHeight;
        *place.rectangle = {x, y, float(place.area.x + place.width) / atlasWidth - x,
                            float(place.area.y + place.height) / atlasHeight - y};
        if (layout.copiesBlocks)
            CopyBlocks(atlas, place);
        else
            CopyPixels(atlas, place, padding, scratch);
    }
    return true;
}
} // namespace

bool PackTexturesIntoAtlas(Texture2D& atlas, int maximumAtlasSize, std::span<Texture2D* const> textures,
                           std::span<Rectf> rectangles, int padding, bool upload, bool markNoLongerReadable) {
    assert(rectangles.size() >= textures.size());
    TempVector<Texture2D*> unique;
    unique.reserve(textures.size());
    TempVector<size_t> uniqueIndices(textures.size());
    for (size_t i = 0; i < textures.size(); ++i) {
        uniqueIndices[i] = size_t(std::find(unique.begin(), unique.end(), textures[i]) - unique.begin());
        if (textures[i] && uniqueIndices[i] == unique.size()) unique.push_back(textures[i]);
        if (!textures[i]) rectangles[i] = {};
    }

    TempVector<Rectf> uniqueRectangles(unique.size());
    const uint32_t initFlags = upload ? 0 : Texture2D::kInitKeepsDeviceCopy;
    if (!unique.empty() && !PackAtlasRectangles(atlas, std::min(maximumAtlasSize, gGraphicsCaps.maxTextureSize), unique,
                                                uniqueRectangles, padding, initFlags))
        return false;
    for (size_t i = 0; i < textures.size(); ++i)
        if (textures[i]) rectangles[i] = uniqueRectangles[uniqueIndices[i]];
    if (upload && atlas.HasPixels()) atlas.Apply(true, markNoLongerReadable);
    return true;
}
