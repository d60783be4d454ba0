#pragma once
#include "Platform/Procedural/Graph.h"
#include <functional>

namespace Procedural {

enum Error : int { kNoError, kDamagedAssembly, kUnknownOutput, kUnknownInput, kNothingSelected };

/// Combines the graphs of several packages into one, with only the selected outputs.
///     Linker linker;
///     linker.PushAssembly(package);
///     linker.RemapOutput(newUID, ...);
///     linker.SelectOutput(uid);
///     linker.Link(bytes);
class Linker {
public:
    /// Called when an output or input that is pushed gets another UID, because its own is taken.
    enum class Renumbered : int { Output = 0, Input = 1 };
    std::function<void(Renumbered kind, uint32_t oldUID, uint32_t newUID)> onUIDChanged;

    Error PushAssembly(std::span<const uint8_t> bytes); // may be pushed several times
    /// Adds an output that is composed from channels of others.
    Error RemapOutput(uint32_t& newUID, PixelFormat format, int mipCount, const Channels& channels);
    Error SetConstantInput(uint32_t uid, const int32_t (&values)[4]);
    /// Includes outputs whose first channel comes from this one. Without any selection, all outputs are linked.
    Error SelectOutput(uint32_t uid);
    Error Link(std::vector<uint8_t>& bytes) const;

private:
    uint32_t MakeUID();

    Graph m_Graph;
    std::vector<uint32_t> m_Selected;
    uint32_t m_LastUID = 0x80000000;
};
} // namespace Procedural
