/*
 * Derives clipping versions of a widget shader by editing its source text. Each variant gets
 * defines in front of every include of the widget code, and a changed shader name.
 * PackWidgetShader packs the variants and then the source, whose object alone it returns.
 */
#include "Packer/Toolkit/ClipVariants.h"
#include "Packer/Shaders/PackShader.h"
#include "Toolkit/Core/FixedTexts.h"

using namespace UlmarEngine::Brix::FixedTexts;

constexpr std::string_view kInclude = "#include \"Widget.glsl\"";
constexpr std::string_view kNameOpening = "Shader \"";

static std::string MakeVariant(std::string source, const std::string& prefix, const std::string& suffix,
                               const std::string& defines) {
    // Continues just past the start of the include that was moved: with 22 characters inserted at
    // 100, it is at 122 and the search goes on from 123.
    for (size_t at = source.find(kInclude); at != source.npos; at = source.find(kInclude, at + defines.size() + 1))
        source.insert(at, defines);
    const size_t name = source.find(kNameOpening) + kNameOpening.size();
    // The suffix goes in first, as the prefix would shift the closing quote.
    source.insert(source.find('"', name), suffix); // always found, as the include has a quote
    return source.insert(name, prefix);
}

std::vector<std::string> MakeClipVariants(std::string_view source) {
    const size_t include = source.find(kInclude);
    // A missing name gives npos, which is greater than any position, so it is refused here too.
    if (include == source.npos || source.find(kNameOpening) > include) return {};

    const std::string text(source);
    std::vector<std::string> variants;
    std::string regions;
    for (size_t level = 0; level < std::size(kClipRangeProperties); ++level) {
        // The defines add up: the variant for two regions has those of regions 0 and 1.
        regions += "#define CLIP_REGION_" + std::to_string(level) + "\n";
        variants.push_back(MakeVariant(text, kClipPrefix, kClipCountSeparator + std::to_string(level + 1), regions));
    }
    variants.push_back(MakeVariant(text, kClipPrefix, kTextureClipSuffix, "#define CLIP_MASK\n"));
    variants.push_back(MakeVariant(text, "", kSoftClipSuffix, "#define CLIP_LEGACY\n"));
    return variants;
}

PackedObject PackWidgetShader(std::string_view source) {
    for (const std::string& variant : MakeClipVariants(source)) PackShader(variant);
    return PackShader(source);
}
