/*
 * Runs the programs of a linked graph on the CPU and stores the results as images with mip levels.
 * Create reads the graph, SetInput fills in what isn't constant, and Render calculates the largest
 * level row by row in floats, rounds it to bytes, then stores and halves it in turn. The programs
 * run without checks of their own and rely on Graph::Read having refused unsound ones. Rows and
 * pixels live in the shared RenderContext, so renderers with the same context must not render at
 * the same time.
 */
#include "Platform/Procedural/Renderer.h"
#include "Platform/Procedural/PVRTCEncoder.h"
#include <algorithm>
#include <bit>
#include <cmath>

namespace Procedural {
namespace {
/// A pseudo-random value from 0 to 1 for each lattice point.
float GetCornerValue(int x, int y) {
    uint32_t hash = uint32_t(x) * 0x9E3779B1u ^ uint32_t(y) * 0x85EBCA77u;
    hash = (hash ^ hash >> 15) * 0x2C1B3C6Du;
    hash = (hash ^ hash >> 12) * 0x297A2D39u;
    // The shift leaves 24 bits, which a float holds exactly, so the highest hash gives exactly 1.
    return float((hash ^ hash >> 15) >> 8) / float(0xFFFFFF);
}

float Wrap(float value, float period) { // 0 for infinities and NaN
    // Rounding down makes negative values wrap upwards: with a period of 1, -0.25 becomes 0.75. A
    // tiny negative value can round to the period itself, which the next line turns into 0, as it
    // does NaN.
    const float wrapped = value - std::floor(value / period) * period;
    return wrapped >= 0 && wrapped < period ? wrapped : 0;
}

float GetNoise(float x, float y) {
    // The period matches the mask 0xFFFF below: the right neighbour of column 65535 is column 0,
    // so the noise continues without a seam. It also keeps the conversion to int in range.
    constexpr float kPeriod = 65536;
    x = Wrap(x, kPeriod);
    y = Wrap(y, kPeriod);
    const int column = int(x), row = int(y);
    // The slope is 0 at both ends, so neighbouring cells meet without a crease. A quarter of the
    // way gives 0.15625.
    auto smooth = [](float t) { return t * t * (3 - 2 * t); };
    const float across = smooth(x - float(column)), down = smooth(y - float(row));
    auto get = [&](int right, int below) { return GetCornerValue((column + right) & 0xFFFF, (row + below) & 0xFFFF); };
    return std::lerp(std::lerp(get(0, 0), get(1, 0), across), std::lerp(get(0, 1), get(1, 1), across), down);
}

// NaN fails the comparison and becomes 0. Adding 0.5 rounds to the nearest: 0.5 gives 128, and
// anything from 1 up gives 255.
uint8_t ToByte(float value) { return value > 0 ? uint8_t(std::min(value, 1.f) * 255 + 0.5f) : 0; }

/// Each pixel becomes the average of four, or of two where the image is only one wide or high.
void Halve(uint8_t* pixels, int width, int height) {
    const int newWidth = std::max(width / 2, 1), newHeight = std::max(height / 2, 1);
    // Byte offsets of the neighbours. An offset of 0 counts the same pixel twice, which turns the
    // average of four into one of two.
    const int right = width > 1 ? 4 : 0, below = height > 1 ? 4 * width : 0;
    // Halving in place works because the writing position is never ahead of the pixels that are
    // still to be read.
    uint8_t* to = pixels;
    for (int y = 0; y < newHeight; ++y)
        for (int x = 0; x < newWidth; ++x)
            for (int c = 0; c < 4; ++c) {
                const uint8_t* from = pixels + 4 * (ptrdiff_t(y) * 2 * width + x * 2) + c;
                *to++ = uint8_t((from[0] + from[right] + from[below] + from[right + below] + 2) / 4);
            }
}

size_t GetLevelSize(PixelFormat format, int width, int height) {
    return format == PixelFormat::PVRTC4 ? GetPVRTCSize(width, height) : 4 * size_t(width) * size_t(height);
}
} // namespace

std::unique_ptr<Renderer> Renderer::Create(RenderContext& context, std::span<const uint8_t> linked) {
    // The constructor is private, so std::make_unique can't be used.
    std::unique_ptr<Renderer> renderer(new Renderer(context));
    Graph& graph = renderer->m_Graph;
    if (!graph.Read(linked)) return nullptr;
    // Callers count only the inputs that can be set. If the second of three is constant, m_Listed
    // is {0, 2} and index 1 means the third.
    for (uint32_t i = 0; i < graph.inputs.size(); ++i)
        if (!graph.inputs[i].isConstant) renderer->m_Listed.push_back(i);
    // Indexed like graph.inputs, not like m_Listed, because Sample looks pictures up by the
    // graph's own index.
    renderer->m_Pictures.resize(graph.inputs.size());
    return renderer;
}

bool Renderer::GetInputDesc(uint32_t index, InputDesc& description) const {
    if (index >= m_Listed.size()) return false;
    const Input& input = m_Graph.inputs[m_Listed[index]];
    description = {input.uid, input.kind};
    return true;
}

void Renderer::SetInput(uint32_t index, const float (&values)[4]) {
    if (index < m_Listed.size()) std::ranges::copy(values, m_Graph.inputs[m_Listed[index]].value);
}
void Renderer::SetInput(uint32_t index, std::shared_ptr<const Picture> picture) {
    if (index < m_Listed.size()) m_Pictures[m_Listed[index]] = std::move(picture);
}

int Renderer::GetMipCount(uint32_t uid, int width, int height) const {
    // The bit width counts the halvings down to 1, with the full size included: 256 gives 9
    // levels.
    const int all = int(std::bit_width(unsigned(std::max(width, height))));
    const Output* output = m_Graph.FindOutput(uid);
    return output && output->mipCount > 0 ? std::min(output->mipCount, all) : all;
}

size_t Renderer::GetImageSize(PixelFormat format, int width, int height, int mipCount) {
    size_t size = 0;
    for (int mip = 0; mip < mipCount; ++mip)
        size += GetLevelSize(format, std::max(width >> mip, 1), std::max(height >> mip, 1));
    return size;
}

bool Renderer::Render(uint32_t uid, int width, int height, int mipCount, std::span<uint8_t> bytes) {
    const Output* output = m_Graph.FindOutput(uid);
    if (!output || !std::has_single_bit(unsigned(width)) || !std::has_single_bit(unsigned(height))) return false;
    // The exact size is what keeps the loop below from writing past the end of `bytes`.
    if (bytes.size() != GetImageSize(output->format, width, height, mipCount)) return false;
    std::vector<uint8_t>& pixels = m_Context.levels;
    pixels.resize(4 * size_t(width) * size_t(height));
    RenderLargestLevel(*output, width, height, pixels.data());
    for (uint8_t* level = bytes.data(); mipCount > 0; --mipCount) {
        if (output->format == PixelFormat::PVRTC4)
            EncodePVRTC(pixels.data(), width, height, level);
        else
            std::copy_n(pixels.data(), 4 * size_t(width) * size_t(height), level);
        level += GetLevelSize(output->format, width, height);
        // Halve needs the sides of the level just stored, so it has to run after the encoding and
        // before they are updated.
        Halve(pixels.data(), width, height);
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
    return true;
}

void Renderer::RenderLargestLevel(const Output& output, int width, int height, uint8_t* pixels) {
    // A row for each source of an output that is composed from others, and the stack of the program that runs.
    const size_t count = size_t(width);
    m_Context.rows.resize((4 + Graph::kMaxStack) * count);
    // Taken after the resize, which may move the memory.
    Color* const rows = m_Context.rows.data();
    Color* const stack = rows + 4 * count;
    for (int y = 0; y < height; ++y, pixels += 4 * count) {
        if (!output.program.empty()) {
            CalculateRow(output, y, width, height, stack);
            for (size_t i = 0; i < 4 * count; ++i) pixels[i] = ToByte(stack[i / 4].channels[i % 4]);
            continue;
        }
        const Channel* channels = output.channels.channels;
        for (int c = 0; c < 4; ++c) {
            // Finds the first channel with the same source, so that a source runs once per row.
            // With the sources A, A, A, B, green and blue reuse row 0, and alpha calculates row 3.
            const auto same = std::find_if(channels, channels + c,
                                           [&](const Channel& each) { return each.source == channels[c].source; });
            const Color* row = rows + size_t(same - channels) * count;
            if (same == channels + c) {
                CalculateRow(*m_Graph.FindOutput(channels[c].source), y, width, height, stack);
                // The next source overwrites the stack, so the result is kept in the row of its
                // first channel.
                std::copy_n(stack, count, rows + size_t(c) * count);
            }
            for (size_t x = 0; x < count; ++x) {
                float value = row[x].channels[channels[c].channel];
                // Levels apply before ToByte limits the value. With `first` 1 and `second` 0 the
                // channel is inverted: 0.25 becomes 0.75.
                if (output.channels.hasLevels) value = std::lerp(channels[c].first, channels[c].second, value);
                pixels[4 * x + size_t(c)] = ToByte(value);
            }
        }
    }
}

/// Each instruction runs over the whole row. The result is at the bottom of the stack.
void Renderer::CalculateRow(const Output& output, int y, int width, int height, Color* stack) const {
    const size_t count = size_t(width);
    Color* top = stack; // one past the topmost row
    auto push = [&](const float* value) {
        std::fill_n(top, count, Color{{value[0], value[1], value[2], value[3]}});
        top += count;
    };
    auto change = [&](auto calculate) {
        for (Color* color = top - count; color < top; ++color) *color = calculate(*color);
    };
    // Takes the topmost row off and leaves the result in the row below, which is the left operand:
    // pushing 5, then 3, and subtracting gives 2.
    auto combine = [&](auto calculate) {
        top -= count;
        for (size_t i = 0; i < count; ++i)
            for (int c = 0; c < 4; ++c) {
                float& left = (top - count)[i].channels[c];
                left = calculate(left, top[i].channels[c]);
            }
    };
    auto changeEach = [&](auto calculate) {
        change([&](Color color) {
            for (float& value : color.channels) value = calculate(value);
            return color;
        });
    };
    for (const Instruction& instruction : output.program) switch (instruction.op) {
        case Op::Constant: push(instruction.value); break;
        case Op::Input: push(m_Graph.FindInput(instruction.uid)->value); break;
        case Op::Position:
            // Positions are those of pixel centres: a width of 4 gives 0.125, 0.375, 0.625 and
            // 0.875.
            for (int x = 0; x < width; ++x)
                *top++ = {{(float(x) + 0.5f) / float(width), (float(y) + 0.5f) / float(height), 0, 1}};
            break;
        case Op::Sample: {
            // m_Pictures runs parallel to the inputs, so the distance from the first input is the
            // picture's index.
            const size_t input = size_t(m_Graph.FindInput(instruction.uid) - m_Graph.inputs.data());
            Sample(m_Pictures[input].get(), top - count, width);
            break;
        }
        case Op::Noise:
            change([](const Color& at) {
                const float noise = GetNoise(at.channels[0], at.channels[1]);
                return Color{{noise, noise, noise, noise}};
            });
            break;
        case Op::Sine: changeEach([](float value) { return std::sin(value); }); break;
        case Op::Floor: changeEach([](float value) { return std::floor(value); }); break;
        case Op::Pick:
            change([&](const Color& from) {
                // A separate colour is needed because `from` is the pixel being replaced. Swapping
                // red and green in place would lose one of them.
                Color to;
                for (int c = 0; c < 4; ++c) to.channels[c] = from.channels[int(instruction.value[c])];
                return to;
            });
            break;
        case Op::Add: combine(std::plus()); break;
        case Op::Subtract: combine(std::minus()); break;
        case Op::Multiply: combine(std::multiplies()); break;
        case Op::Mix: {
            // From the top down, the stack holds the share, b and a. Two rows are taken off and
            // the result replaces a: with a = 2, b = 6 and a share of 0.25 it is 3.
            const Color* much = top -= count;
            top -= count;
            for (size_t i = 0; i < count; ++i)
                for (int c = 0; c < 4; ++c) {
                    float& value = (top - count)[i].channels[c];
                    value += (top[i].channels[c] - value) * much[i].channels[0];
                }
            break;
        }
        case Op::Count: break;
        }
}

void Renderer::Sample(const Picture* picture, Color* colors, int count) const {
    for (Color* color = colors; color < colors + count; ++color) {
        if (!picture || picture->pixels.empty()) {
            *color = {{1, 1, 1, 1}};
            continue;
        }
        // Takes the nearest pixel without filtering: at a width of 8, both 0.25 and 1.25 read
        // column 2. A position just below 1 can round up to the width when multiplied, hence the
        // upper limit. The picture must hold 4 * width * height bytes.
        const int x = std::min(int(Wrap(color->channels[0], 1) * float(picture->width)), picture->width - 1);
        const int y = std::min(int(Wrap(color->channels[1], 1) * float(picture->height)), picture->height - 1);
        const uint8_t* pixel = &picture->pixels[4 * (size_t(y) * size_t(picture->width) + size_t(x))];
        for (int c = 0; c < 4; ++c) color->channels[c] = float(pixel[c]) / 255;
    }
}
} // namespace Procedural
