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
    Position, // of the pixel: from 0 to 1 across and down
    // From here on they take what they need from the stack, the last first.
    Sample, // the image of the input `uid` at a position; images repeat
    Noise,  // at a position: smooth, one wave a unit, the same value in all channels
    Sine,
    Floor,
    Pick, // value: the channel, 0 to 3, that each channel becomes
    Add,
    Subtract,
    Multiply,
    Mix, // a, b and how much of b: in red
    Count
};

struct Instruction {
    Op op = Op::Constant;
    uint32_t uid = 0;
    float value[4] = {};
};

/// What an input holds: the number that files know. Kinds 0 to 3 are one to four floats, 4 and 8 to 10 integers.
constexpr uint32_t kImageInput = 5;

struct Input {
    uint32_t uid = 0, kind = 0;
    float value[4] = {};
    uint32_t isConstant = 0; // it can't be set any more
};

/// One channel of an output that is made from others.
struct Channel {
    uint32_t source = 0, channel = 0;
    float first = 0, second = 1; // what 0 and 1 become, when levels are on
};
struct Channels {
    Channel channels[4];
    int32_t hasLevels = 0;
};
static_assert(sizeof(Channels) == 68);

enum class PixelFormat : int32_t { RGBA = 0, PVRTC4 = 7 };

struct Output {
    uint32_t uid = 0;
    std::vector<Instruction> program = {}; // leaves one colour; empty when the output is made from others:
    Channels channels = {};
    PixelFormat format = PixelFormat::RGBA;
    int32_t mipCount = 0; // at most; 0 for all
};

struct Graph {
    std::vector<Input> inputs;
    std::vector<Output> outputs;

    std::vector<uint8_t> Write() const;
    /// False for anything that could not be calculated: whoever has read a graph can rely on it.
    bool Read(std::span<const uint8_t> bytes);

    const Input* FindInput(uint32_t uid) const;
    const Output* FindOutput(uint32_t uid) const;

    static constexpr int kMaxStack = 16;

private:
    bool IsSound(const Output& output) const;
};
} // namespace Procedural
