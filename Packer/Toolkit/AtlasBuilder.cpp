/*
 * Packs images into one texture, with a sprite for each. PackAtlas checks the images, gives each a
 * sprite of its trimmed size, sorts them by height, tries larger and larger textures until all
 * have a place, and only then paints. An Entry ties an image to its sprite: placing writes the
 * sprite's x and y, and painting reads them back. Images and textures store their rows from the
 * bottom, while a sprite's y counts from the top, so Paint converts between them.
 */
#include "Packer/Toolkit/AtlasBuilder.h"
#include "Packer/Authoring.h"
#include "Packer/PackPicture.h"
#include "Packer/Toolkit/Shelves.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Report.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptCore/File.h"
#include "Toolkit/Utilities/BrixTools.h"
#include <algorithm>
#include <cassert>
#include <set>

using namespace UlmarEngine;
using namespace UlmarEngine::Brix;

// PlaceSprites reserves this ring and Paint fills it, so both must use the same width. A sprite of
// 30 by 10 pixels takes up 32 by 12.
constexpr int kGutter = 1; // pixels around each image
constexpr int kSamplesPerSide = 4;

AtlasImage ReadAtlasImage(const std::string& path) {
    const Ref<Texture2D> picture = PackPictureFile(path, false);
    const Array<Color> pixels = picture->GetPixels();
    AtlasImage image{DeletePathNameExtension(GetLastPathNameComponent(path)),
                     picture->width(),
                     picture->height(),
                     {pixels.begin(), pixels.end()}};
    // The image holds copies of the pixels by now, so the temporary texture can go.
    Object::DestroyImmediate(picture);
    return image;
}

AtlasImage PaintAtlasImage(std::string name, int width, int height,
                           const std::function<Color(float x, float y)>& paint) {
    constexpr int kSamples = kSamplesPerSide * kSamplesPerSide;
    // The middles of four equal steps: 0.125, 0.375, 0.625 and 0.875.
    const auto offsetOf = [](int step) { return (float(step) + 0.5f) / kSamplesPerSide; };
    const auto paintPixel = [&](int x, int y) {
        // Colours count by their alpha, or transparent ones would darken the edges.
        Color sum;
        for (int i = 0; i < kSamples; ++i) {
            const Color c = BrixTools::ApplyPMA(
                paint(float(x) + offsetOf(i % kSamplesPerSide), float(y) + offsetOf(i / kSamplesPerSide)));
            sum = {sum.r + c.r, sum.g + c.g, sum.b + c.b, sum.a + c.a};
        }
        // With no alpha at all, the division below would be by zero. The colour at the pixel's
        // middle is kept instead.
        if (sum.a <= 0) return paint(float(x) + 0.5f, float(y) + 0.5f);
        // Dividing by the summed alpha undoes the premultiplying, while the alpha is averaged over
        // all samples. Eight opaque red samples and eight clear ones give full red with an alpha
        // of 0.5.
        return Color(sum.r / sum.a, sum.g / sum.a, sum.b / sum.a, sum.a / kSamples);
    };
    AtlasImage image{std::move(name), width, height, {}};
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) image.pixels.push_back(paintPixel(x, y));
    return image;
}

namespace {
/// An image and its sprite, whose size is known before its place.
struct Entry {
    const AtlasImage* image;
    Ref<UISpriteData> sprite;
};
} // namespace

// Returns the end of the sentence that CheckImages reports, or null if every test is passed.
static const char* FindFault(const AtlasImage& image) {
    const auto [left, bottom, right, top] = image.border;
    if (image.name.empty()) return "has no name";
    if (image.width < 1 || image.height < 1 || image.pixels.size() != size_t(image.width) * size_t(image.height))
        return "must have width times height pixels, and at least one";
    // Borders may meet but not overlap: 8 and 8 fit a width of 16, 8 and 9 don't.
    if (std::min({left, bottom, right, top}) < 0 || left > image.width - right || bottom > image.height - top)
        return "has borders that don't fit into it";
    return nullptr;
}

static bool CheckImages(const char* atlas, const std::vector<AtlasImage>& images) {
    std::set<std::string> names;
    for (const AtlasImage& image : images)
        if (const char* fault = names.insert(image.name).second ? FindFault(image) : "has the name of another") {
            ReportError("The image \"%s\" of the atlas \"%s\" %s.", image.name.c_str(), atlas, fault);
            return false;
        }
    return true;
}

// Starts with margins as large as the image, and lets each visible pixel shrink them. If columns 3
// to 6 of 10 are visible, left and right both end at 3.
static AtlasImage::Margins FindPadding(const AtlasImage& image) {
    if (!image.trim) return {};
    AtlasImage::Margins empty{image.width, image.height, image.width, image.height};
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x)
            if (image.pixels[size_t(y * image.width + x)].a > 0)
                empty = {std::min(empty.left, x), std::min(empty.bottom, y), std::min(empty.right, image.width - 1 - x),
                         std::min(empty.top, image.height - 1 - y)};
    // A visible pixel would have made this smaller than the width, so the image is wholly
    // transparent. It keeps its full size, as a sprite needs at least one pixel.
    if (empty.left == image.width) return {};

    // A bordered image's padding doesn't stretch, so it has to lie within the borders.
    const auto [left, bottom, right, top] = image.border;
    if (left + bottom + right + top == 0) return empty;
    return {std::min(empty.left, left), std::min(empty.bottom, bottom), std::min(empty.right, right),
            std::min(empty.top, top)};
}

static Ref<UISpriteData> MakeSprite(const AtlasImage& image) {
    const auto [left, bottom, right, top] = FindPadding(image);
    const Ref<UISpriteData> sprite = New<UISpriteData>();
    sprite->name = image.name;
    sprite->SetRect(0, 0, image.width - left - right, image.height - bottom - top);
    sprite->SetPadding(left, bottom, right, top);
    // The image's border counts from its untrimmed edge, the sprite's from the trimmed one: a
    // border of 8 with a padding of 3 leaves 5. Images without borders can have more padding than
    // border, hence the lower limit of 0.
    sprite->SetBorder(std::max(image.border.left - left, 0), std::max(image.border.bottom - bottom, 0),
                      std::max(image.border.right - right, 0), std::max(image.border.top - top, 0));
    return sprite;
}

static int HeightOf(const Entry& entry) { return entry.sprite->height; }

/// Returns false if the entries don't fit.
static bool PlaceSprites(const std::vector<Entry>& entries, int width, int height) {
    assert(std::ranges::is_sorted(entries, std::greater(), HeightOf));
    Shelves shelves(width);
    for (const Entry& entry : entries) {
        UISpriteData& sprite = *entry.sprite;
        const int cellWidth = sprite.width + 2 * kGutter;
        const auto [x, y] = shelves.Place(cellWidth, sprite.height + 2 * kGutter);
        // A failed attempt leaves the places of some sprites written. That does no harm, as the
        // next attempt sets them all again.
        if (cellWidth > width || shelves.GetHeight() > height) return false;
        sprite.x = x + kGutter;
        sprite.y = y + kGutter;
    }
    return true;
}

/// Returns the texture's width and height, which are powers of two. Both are 0 if it would exceed the largest side.
static std::pair<int, int> PlaceInSmallestTexture(const std::vector<Entry>& entries, int maxSize) {
    // Grows from 1x1 to 2x1, 2x2, 4x2 and so on. The width is never the smaller side, so it alone
    // is compared with the limit. A limit of 1000 thus allows 512 at most.
    int width = 1, height = 1;
    while (!PlaceSprites(entries, width, height)) {
        int& shorterSide = width > height ? height : width;
        shorterSide *= 2;
        if (width > maxSize) return {};
    }
    return {width, height};
}

static Ref<Texture2D> Paint(const std::vector<Entry>& entries, int width, int height, bool premultiplied) {
    Array<Color> texels(size_t(width) * size_t(height));
    for (const auto& [image, sprite] : entries) {
        // In a texture 64 high, a sprite 10 high at y = 1 fills rows 53 to 62, and its upper
        // gutter is row 63.
        const int bottom = height - sprite->y - sprite->height; // sprites count from the top
        for (int y = -kGutter; y < sprite->height + kGutter; ++y) {
            for (int x = -kGutter; x < sprite->width + kGutter; ++x) {
                // Clamping makes the gutter repeat the nearest edge pixel. The padding leads from
                // the trimmed sprite back to the place in the whole image.
                const int column = sprite->paddingLeft + std::clamp(x, 0, sprite->width - 1);
                const int row = sprite->paddingBottom + std::clamp(y, 0, sprite->height - 1);
                const Color& pixel = image->pixels[size_t(row * image->width + column)];
                texels[(bottom + y) * width + sprite->x + x] = premultiplied ? BrixTools::ApplyPMA(pixel) : pixel;
            }
        }
    }
    const Ref<Texture2D> texture = New<Texture2D>(width, height, TextureFormat::RGBA32, false);
    texture->SetWrapMode(TextureWrapMode::Clamp);
    texture->SetPixels(texels);
    texture->Apply();
    return texture;
}

Ref<UIAtlas> PackAtlas(const char* name, const std::vector<AtlasImage>& images, const AtlasOptions& options) {
    if (!CheckImages(name, images)) return nullptr;
    // The entries get sorted, while the sprite list keeps the order of the images. Both refer to
    // the same sprites, so the places found through the entries show up in the list.
    std::vector<Entry> entries;
    List<Ref<UISpriteData>> sprites;
    for (const AtlasImage& image : images) {
        sprites.Add(MakeSprite(image));
        entries.push_back({&image, sprites.back()});
    }
    // PlaceSprites expects the tallest first. A stable sort keeps images of equal height in the
    // caller's order.
    std::ranges::stable_sort(entries, std::greater(), HeightOf);
    const auto [width, height] = PlaceInSmallestTexture(entries, options.maxSize);
    if (!width) {
        ReportError("The images of the atlas \"%s\" don't fit into %d by %d pixels. Share them out among several.",
                    name, options.maxSize, options.maxSize);
        return nullptr;
    }

    const Ref<Texture2D> texture = Paint(entries, width, height, options.premultiplied);
    // The shader has to match the way Paint stored the colours, so the same option decides both.
    const Ref<Material> material = New<Material>(
        Shader::Find(options.premultiplied ? FixedTexts::kPremultipliedShader : FixedTexts::kDefaultShader));
    texture->SetName(name);
    material->SetName(name);
    material->SetMainTexture(texture);

    const Ref<UIAtlas> atlas = MakePrefab(name)->gameObject()->AddComponent<UIAtlas>();
    atlas->SetSpriteMaterial(material);
    atlas->SetSpriteList(sprites);
    atlas->SetPixelSize(options.pixelSize);
    return atlas;
}
