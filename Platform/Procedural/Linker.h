#pragma once
#include "Platform/Procedural/Graph.h"
#include <functional>

namespace Procedural {

enum Error : int { kNoError, kDamagedAssembly, kUnknownOutput, kUnknownInput, kNothingSelected };

/// Makes one graph of those that several packages store, with only the outputs that somebody wants.
///     Linker linker;
///     linker.PushAssembly(package);
///     linker.RemapOutput(newUID, ...);
///     linker.SelectOutput(uid);
///     linker.Link(bytes);
class Linker {
public:
    /// The same number may come more than once: the later output or input gets another, and this says which.
    enum class Renumbered : int { Output = 0, Input = 1 };
    std::function<void(Renumbered kind, uint32_t oldUID, uint32_t newUID)> onUIDChanged;

    Error PushAssembly(std::span<const uint8_t> bytes); // once more, when it is there already
    /// A new output from channels of others.
    Error RemapOutput(uint32_t& newUID, PixelFormat format, int mipCount, const Channels& channels);
    Error SetConstantInput(uint32_t uid, const int32_t (&values)[4]);
    Error SelectOutput(uint32_t uid); // and what was made from its red channel on. Without any, all are linked.
    Error Link(std::vector<uint8_t>& bytes) const;

private:
    uint32_t MakeUID();

    Graph m_Graph;
    std::vector<uint32_t> m_Selected;
    uint32_t m_LastUID = 0x80000000;
};
} // namespace Procedural
