/*
 * Turns a graph's inputs and outputs into a flat run of bytes and back, and checks the outputs it
 * has read. Write and Read go through the same fields in the same order, so a change to one needs
 * its counterpart in the other. Read fills both lists first, then checks each output, looking up
 * inputs and other outputs by uid. Programs run on a stack of colours, of which the check follows
 * only the depth.
 */
#include "Platform/Procedural/Graph.h"
#include <algorithm>
#include <cstring>

namespace Procedural {
namespace {
constexpr uint32_t kSignature = 0x31475250; // "PRG1"

class Writer {
public:
    template <class T> void Put(const T& value) { Put(&value, 1); }
    template <class T> void Put(const T* values, size_t count) {
        const auto* bytes = reinterpret_cast<const uint8_t*>(values);
        // Values go in as they lie in memory, padding and byte order included, so the layout of T
        // is part of the format.
        m_Bytes.insert(m_Bytes.end(), bytes, bytes + count * sizeof(T));
    }
    std::vector<uint8_t> Take() { return std::move(m_Bytes); }

private:
    std::vector<uint8_t> m_Bytes;
};

class Reader {
public:
    explicit Reader(std::span<const uint8_t> bytes) : m_Left(bytes) {}
    template <class T> bool Get(T& value) { return Get(&value, 1); }
    template <class T> bool Get(T* values, size_t count) {
        // Dividing keeps a huge count from overflowing: with 10 bytes left and elements of 4, at
        // most 2 pass.
        if (count > m_Left.size() / sizeof(T)) return false;
        // An empty list may pass null, which memcpy doesn't take even for zero bytes.
        if (count) memcpy(values, m_Left.data(), count * sizeof(T));
        m_Left = m_Left.subspan(count * sizeof(T));
        return true;
    }
    /// Refuses a count of elements that the bytes can't hold, each of at least `elementSize`, before it takes memory.
    template <class T> bool GetCount(std::vector<T>& list, size_t elementSize) {
        uint32_t count;
        if (!Get(count) || count > m_Left.size() / elementSize) return false;
        list.assign(count, {});
        return true;
    }

private:
    std::span<const uint8_t> m_Left;
};

template <class List> auto* FindByUID(const List& list, uint32_t uid) {
    auto found = std::ranges::find_if(list, [=](const auto& each) { return each.uid == uid; });
    return found == list.end() ? nullptr : &*found;
}

/// How many colours an instruction takes from the stack. Each leaves one.
int CountOperands(Op op) {
    // Relies on the order of Op: a new instruction has to go among those that take as many
    // colours.
    if (op < Op::Sample) return 0;
    if (op < Op::Add) return 1;
    return op == Op::Mix ? 3 : 2;
}
} // namespace

const Input* Graph::FindInput(uint32_t uid) const { return FindByUID(inputs, uid); }
const Output* Graph::FindOutput(uint32_t uid) const { return FindByUID(outputs, uid); }

std::vector<uint8_t> Graph::Write() const {
    Writer writer;
    writer.Put(kSignature);
    writer.Put(uint32_t(inputs.size()));
    writer.Put(inputs.data(), inputs.size());
    writer.Put(uint32_t(outputs.size()));
    for (const Output& output : outputs) {
        writer.Put(output.uid);
        writer.Put(output.channels);
        writer.Put(output.format);
        writer.Put(output.mipCount);
        writer.Put(uint32_t(output.program.size()));
        writer.Put(output.program.data(), output.program.size());
    }
    return writer.Take();
}

bool Graph::Read(std::span<const uint8_t> bytes) {
    Reader reader(bytes);
    uint32_t signature;
    if (!reader.Get(signature) || signature != kSignature) return false;
    if (!reader.GetCount(inputs, sizeof(Input)) || !reader.Get(inputs.data(), inputs.size())) return false;
    // An output's length varies with its program, so its channels alone serve as the least size.
    if (!reader.GetCount(outputs, sizeof(Channels))) return false;
    for (Output& output : outputs)
        if (!reader.Get(output.uid) || !reader.Get(output.channels) || !reader.Get(output.format) ||
            !reader.Get(output.mipCount) || !reader.GetCount(output.program, sizeof(Instruction)) ||
            !reader.Get(output.program.data(), output.program.size()))
            return false;
    // Waits until all outputs are there, since one may take channels from another that comes
    // later.
    return std::ranges::all_of(outputs, [this](const Output& output) { return IsSound(output); });
}

bool Graph::IsSound(const Output& output) const {
    if (output.format != PixelFormat::RGBA && output.format != PixelFormat::PVRTC4) return false;
    // Without a program, an output copies channels from others. These must have programs
    // themselves, which rules out chains and cycles.
    if (output.program.empty())
        return std::ranges::all_of(output.channels.channels, [this](const Channel& channel) {
            const Output* source = FindOutput(channel.source);
            return source && !source->program.empty() && channel.channel < 4;
        });
    int depth = 0;
    for (const Instruction& instruction : output.program) {
        if (instruction.op >= Op::Count) return false;
        const int operands = CountOperands(instruction.op);
        if (depth < operands) return false;
        // From a depth of 3, Mix takes three and leaves one: 3 + 1 - 3 = 1.
        depth += 1 - operands;
        if (depth > kMaxStack) return false;
        if (instruction.op == Op::Input || instruction.op == Op::Sample) {
            const Input* input = FindInput(instruction.uid);
            if (!input || (input->kind == kImageInput) != (instruction.op == Op::Sample)) return false;
        }
        // The negated test below also refuses NaN, which fails every comparison.
        if (instruction.op == Op::Pick)
            for (float channel : instruction.value)
                if (!(channel >= 0 && channel < 4)) return false;
    }
    return depth == 1;
}
} // namespace Procedural
