#pragma once
#include <cstdint>
#include <span>
#include <vector>

/// Images that are calculated instead of stored. A graph has outputs, each with a small program that gives the colour
/// of every pixel, and inputs that the programs read. What a package stores and what the linker makes of it have the
/// same form.
namespace Procedural {

enum class Op : uint32_t {
    Constant, // value
    Input,    // the numbers of the input `uid`
    Position, // the pixel's position, from 0 to 1 across and down
    // The following take their operands from the stack.
    Sample, // the image of the input `uid` at a position; images repeat
    Noise,  // value noise at a position, with lattice points one unit apart; all channels are equal
    Sine,
    Floor,
    Pick, // swizzle: `value` has each channel's source, 0 to 3
    Add,
    Subtract,
    Multiply,
    Mix, // interpolates from a to b by the red channel of a third operand
    Count
};

struct Instruction {
    Op op = Op::Constant;
    uint32_t uid = 0;
    float value[4] = {};
};

/// Kinds of inputs, as files number them.
enum InputKind : uint32_t {
    kFloatInput = 0,
    kFloat2Input = 1,
    kFloat3Input = 2,
    kFloat4Input = 3,
    kIntegerInput = 4,
    kImageInput = 5,
    kInteger2Input = 8,
    kInteger3Input = 9,
    kInteger4Input = 10,
};

struct Input {
    uint32_t uid = 0, kind = kFloatInput;
    float value[4] = {};
    uint32_t isConstant = 0; // linked as a constant, so it can't be set any more
};

/// One channel of an output that is composed from others: a channel of the output `source`.
struct Channel {
    uint32_t source = 0, channel = 0;
    float first = 0, second = 1; // with hasLevels, 0 is mapped to `first` and 1 to `second`
};
struct Channels {
    Channel channels[4];
    int32_t hasLevels = 0;
};
static_assert(sizeof(Channels) == 68);

enum class PixelFormat : int32_t { RGBA = 0, PVRTC4 = 7 };

struct Output {
    uint32_t uid = 0;
    std::vector<Instruction> program = {}; // leaves one colour; empty when `channels` composes it from others
    Channels channels = {};
    PixelFormat format = PixelFormat::RGBA;
    int32_t mipCount = 0; // the most mip levels; 0 means all
};

struct Graph {
    std::vector<Input> inputs;
    std::vector<Output> outputs;

    std::vector<uint8_t> Write() const;
    /// Returns false for damaged bytes and for programs that couldn't run: a graph that was read needs no further
    /// checks.
    bool Read(std::span<const uint8_t> bytes);

    const Input* FindInput(uint32_t uid) const;
    const Output* FindOutput(uint32_t uid) const;

    static constexpr int kMaxStack = 16;

private:
    bool IsSound(const Output& output) const;
};
} // namespace Procedural
