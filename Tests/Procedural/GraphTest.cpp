/*
 * Builds small graphs in memory, writes them to bytes and checks what the renderer, reader and
 * linker make of them. A program is a list of instructions working on a stack: some push a colour,
 * others replace the topmost ones with a result, and one colour must be left as the pixel. Another
 * test encodes images as PVRTC and measures how far the decoded ones are from the originals.
 */
#include "Platform/Procedural/Linker.h"
#include "Platform/Procedural/PVRTCEncoder.h"
#include "Platform/Procedural/Renderer.h"
#include "Runtime/Images/Codecs/ImageDecoder.h"
#include <cmath>
#include <gmock/gmock.h>

using namespace Procedural;
using testing::ElementsAre;

namespace {
// Goes through the written form, so each rendering also tests writing and reading. A graph that is
// refused or fails to render gives an empty image.
std::vector<uint8_t> Render(const Graph& graph, uint32_t output, int width, int height, int mipCount = 1) {
    RenderContext context;
    auto renderer = Renderer::Create(context, graph.Write());
    if (!renderer) return {};
    std::vector<uint8_t> image(Renderer::GetImageSize(PixelFormat::RGBA, width, height, mipCount));
    if (!renderer->Render(output, width, height, mipCount, image)) return {};
    return image;
}
} // namespace

TEST(ProceduralGraph, ProgramsCalculatePixels) {
    Graph graph;
    graph.inputs = {{1, 1, {0.25f, 0.5f}}};
    auto calculate = [&](std::vector<Instruction> program) {
        graph.outputs = {{7, std::move(program)}};
        return Render(graph, 7, 2, 1);
    };
    const Instruction half{Op::Constant, 0, {0.5f, 0.5f, 0.5f, 0.5f}}, one{Op::Constant, 0, {1, 1, 1, 1}};
    // Positions are taken at pixel centres. With a width of 2, x is 0.25 and 0.75, or 64 and 191,
    // and y is 0.5, or 128. Blue is 0 and alpha 1.
    EXPECT_THAT(calculate({{Op::Position}}), ElementsAre(64, 128, 0, 255, 191, 128, 0, 255));
    // The input has two numbers and the other channels count as 0: 0.25 + 0.5 gives 191, 0.5 + 0.5
    // gives 255, and 0 + 0.5 gives 128.
    EXPECT_THAT(calculate({{Op::Input, 1}, half, {Op::Add}}), ElementsAre(191, 255, 128, 128, 191, 255, 128, 128));
    // The colour pushed last is subtracted from the one before it: 1 - 0.25 gives 191.
    EXPECT_THAT(calculate({one, {Op::Input, 1}, {Op::Subtract}}), ElementsAre(191, 128, 255, 255, 191, 128, 255, 255));
    // The colour on top is the weight, and its first channel serves for all four. Otherwise green
    // would be 128, the value of y.
    EXPECT_THAT(calculate({{Op::Constant}, one, {Op::Position}, {Op::Mix}}),
                ElementsAre(64, 64, 64, 64, 191, 191, 191, 191));
    // Entry n names the source of channel n, so red gets the value of green.
    EXPECT_THAT(calculate({{Op::Position}, {Op::Pick, 0, {1, 1, 2, 3}}}),
                ElementsAre(128, 128, 0, 255, 128, 128, 0, 255));
}

TEST(ProceduralGraph, MipLevelsAreAverages) {
    Graph graph;
    graph.outputs = {{7, {{Op::Position}}}};
    const auto image = Render(graph, 7, 4, 1, 3);
    // The levels have 4, 2 and 1 pixels, stored one after the other, with 4 bytes each.
    ASSERT_EQ(image.size(), 4u * 7);
    // Pixel 4 opens the second level. It averages the reds 32 and 96, that is 0.125 and 0.375 of
    // 255, to 64.
    EXPECT_EQ(image[4 * 4], (32 + 96 + 1) / 2); // the first of two pixels
    EXPECT_NEAR(image[4 * 6], 128, 1);
}

TEST(ProceduralGraph, DamagedGraphsAreRefused) {
    Graph graph;
    // One input of numbers and one image; the program below uses both, so damage can hit either
    // kind.
    graph.inputs = {{1, 0}, {2, kImageInput}};
    graph.outputs = {{7, {{Op::Position}, {Op::Sample, 2}, {Op::Input, 1}, {Op::Add}}}};
    const std::vector<uint8_t> sound = graph.Write();
    Graph read;
    ASSERT_TRUE(read.Read(sound));
    // Every shorter piece of a valid graph has to be refused, down to the empty one.
    for (size_t size = 0; size < sound.size(); ++size) EXPECT_FALSE(read.Read({sound.data(), size})) << size;
    for (size_t at = 0; at < sound.size(); ++at) // whatever is accepted must render without harm
        for (int value : {0x00, 0x7F, 0xFF}) {
            std::vector<uint8_t> damaged = sound;
            damaged[at] = uint8_t(value);
            // Some changes still give a valid graph, such as another constant, so only rendering
            // without a crash is asked for and the image is ignored.
            if (read.Read(damaged)) Render(read, 7, 4, 4);
        }

    // Writing doesn't check programs, so it is up to reading to refuse them. Inputs 1 and 2 are
    // still those from above.
    const std::vector<std::vector<Instruction>> unsound = {
        {{Op::Add}},                                  // operands are missing
        {{Op::Position}, {Op::Position}},             // leaves two colours
        {{Op::Input, 2}},                             // reads an image as numbers
        {{Op::Position}, {Op::Sample, 1}},            // samples an input of numbers
        {{Op::Position}, {Op::Pick, 0, {0, 4, 0, 0}}} // names a fifth channel
    };
    for (const auto& program : unsound) {
        graph.outputs[0].program = program;
        EXPECT_FALSE(read.Read(graph.Write()));
    }
}

TEST(ProceduralGraph, TheLinkerRenumbersUIDsThatAreTaken) {
    Graph graph;
    graph.inputs = {{1, 0}};
    graph.outputs = {{7, {{Op::Input, 1}}}, {8, {{Op::Position}}}};
    Linker linker;
    std::vector<std::pair<int, uint32_t>> renumbered;
    uint32_t second = 0;
    linker.onUIDChanged = [&](Linker::Renumbered kind, uint32_t oldUID, uint32_t newUID) {
        renumbered.emplace_back(int(kind), oldUID);
        // The second copy's output 7 gets a new UID, which is needed below to select it.
        if (oldUID == 7) second = newUID;
    };
    EXPECT_EQ(linker.PushAssembly(graph.Write()), kNoError);
    EXPECT_TRUE(renumbered.empty());
    EXPECT_EQ(linker.PushAssembly(graph.Write()), kNoError);
    // The same graph again clashes in all its UIDs. Inputs are renumbered first (kind 1), then
    // outputs (kind 0).
    EXPECT_THAT(renumbered, ElementsAre(std::pair(1, 1u), std::pair(0, 7u), std::pair(0, 8u)));
    EXPECT_EQ(linker.SelectOutput(second), kNoError);
    // A failed selection leaves the earlier one in place, as the single linked output shows.
    EXPECT_EQ(linker.SelectOutput(99), kUnknownOutput);
    std::vector<uint8_t> linked;
    ASSERT_EQ(linker.Link(linked), kNoError);
    ASSERT_TRUE(graph.Read(linked));
    ASSERT_EQ(graph.outputs.size(), 1u); // the selected output, with the input that was renumbered for it
    // The instruction must follow its input to the new UID, or it would read the first copy's
    // input.
    EXPECT_NE(graph.outputs[0].program[0].uid, 1u);
}

TEST(ProceduralGraph, CompressedImagesLookLikeTheirOriginals) {
    // Covers square, wide and tall images and one that is smaller than a PVRTC image can be.
    for (auto [width, height] : {std::pair(32, 32), std::pair(64, 16), std::pair(16, 64), std::pair(4, 2)})
        for (bool isOpaque : {true, false}) {
            std::vector<uint8_t> image, blocks(GetPVRTCSize(width, height));
            // Red varies along x and green along y in smooth waves, while blue and alpha are
            // constant, so swapped axes or channels would give a large difference.
            for (int y = 0; y < height; ++y)
                for (int x = 0; x < width; ++x)
                    for (double value : {0.5 + 0.4 * std::sin(6.2832 * x / width),
                                         0.5 + 0.4 * std::cos(6.2832 * y / height), 0.3, isOpaque ? 1.0 : 0.6})
                        image.push_back(uint8_t(value * 255));
            EncodePVRTC(image.data(), width, height, blocks.data());
            // PVRTC with 4 bits per pixel covers at least 8 by 8 pixels, so the 4 by 2 image is
            // decoded into a larger one.
            const int decodedWidth = std::max(width, 8), decodedHeight = std::max(height, 8);
            std::vector<uint8_t> decoded(size_t(decodedWidth * decodedHeight) * 4);
            ASSERT_TRUE(DecompressImage(PVRTC_RGBA4, width, height, blocks.data(), decodedWidth, decodedHeight,
                                        decoded.data()));
            double difference = 0;
            for (int y = 0; y < height; ++y)
                for (int i = 0; i < width * 4; ++i)
                    difference +=
                        std::abs(image[size_t(y * width * 4 + i)] - decoded[size_t(y * decodedWidth * 4 + i)]);
            // The average difference per channel value, from 0 to 255. The smallest image is
            // allowed more.
            EXPECT_LT(difference / double(image.size()), width < 8 ? 40 : 8) << width << " x " << height << isOpaque;
        }
}
