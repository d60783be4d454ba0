/*
 * Merges serialized graphs into one and writes it, or a selected part of it, back as bytes.
 * PushAssembly, RemapOutput and SetConstantInput build up the shared m_Graph, so they have to come
 * before Link, which reads it together with m_Selected and changes neither. UIDs tie programs,
 * channels and selections together, so a clash is resolved by renumbering the newcomer.
 */
#include "Platform/Procedural/Linker.h"
#include <algorithm>
#include <map>

namespace Procedural {

uint32_t Linker::MakeUID() {
    do ++m_LastUID;
    while (m_Graph.FindInput(m_LastUID) || m_Graph.FindOutput(m_LastUID));
    return m_LastUID;
}

Error Linker::PushAssembly(std::span<const uint8_t> bytes) {
    Graph added;
    // Reading into a separate graph leaves m_Graph as it was when the bytes are damaged.
    if (!added.Read(bytes)) return kDamagedAssembly;
    std::map<uint32_t, uint32_t> newInputs, newOutputs;
    auto renumber = [this](Renumbered kind, uint32_t& uid, std::map<uint32_t, uint32_t>& renumbered) {
        const uint32_t newUID = MakeUID();
        renumbered[uid] = newUID;
        if (onUIDChanged) onUIDChanged(kind, uid, newUID);
        uid = newUID;
    };
    const size_t oldOutputs = m_Graph.outputs.size();
    for (Input& input : added.inputs) {
        if (m_Graph.FindInput(input.uid)) renumber(Renumbered::Input, input.uid, newInputs);
        m_Graph.inputs.push_back(input);
    }
    for (Output& output : added.outputs) {
        if (m_Graph.FindOutput(output.uid)) renumber(Renumbered::Output, output.uid, newOutputs);
        m_Graph.outputs.push_back(std::move(output));
    }
    auto follow = [](uint32_t& uid, const std::map<uint32_t, uint32_t>& renumbered) {
        if (auto found = renumbered.find(uid); found != renumbered.end()) uid = found->second;
    };
    // References are followed after everything is pushed, so that a channel can name an output
    // that comes later in the package. Starting at oldOutputs spares earlier packages, where the
    // same UIDs mean their own inputs and outputs.
    for (size_t i = oldOutputs; i < m_Graph.outputs.size(); ++i) {
        for (Instruction& instruction : m_Graph.outputs[i].program) follow(instruction.uid, newInputs);
        for (Channel& channel : m_Graph.outputs[i].channels.channels) follow(channel.source, newOutputs);
    }
    return kNoError;
}

Error Linker::RemapOutput(uint32_t& newUID, PixelFormat format, int mipCount, const Channels& channels) {
    for (const Channel& channel : channels.channels) {
        const Output* source = m_Graph.FindOutput(channel.source);
        // A source needs a program of its own, because the renderer runs it directly and doesn't
        // resolve a composed output through another.
        if (!source || source->program.empty()) return kUnknownOutput;
    }
    newUID = MakeUID();
    m_Graph.outputs.push_back({.uid = newUID, .channels = channels, .format = format, .mipCount = mipCount});
    return kNoError;
}

Error Linker::SetConstantInput(uint32_t uid, const int32_t (&values)[4]) {
    auto* input = const_cast<Input*>(m_Graph.FindInput(uid));
    if (!input) return kUnknownInput;
    std::ranges::copy(values, input->value);
    input->isConstant = 1;
    return kNoError;
}

Error Linker::SelectOutput(uint32_t uid) {
    if (!m_Graph.FindOutput(uid)) return kUnknownOutput;
    m_Selected.push_back(uid);
    return kNoError;
}

Error Linker::Link(std::vector<uint8_t>& bytes) const {
    if (m_Graph.outputs.empty()) return kNothingSelected;
    if (m_Selected.empty()) {
        bytes = m_Graph.Write();
        return kNoError;
    }
    Graph linked;
    linked.inputs = m_Graph.inputs;
    std::vector<uint32_t> wanted = m_Selected;
    // With 5 selected, an output whose channels come from 5, 5, 5 and 9 is linked too and brings 9
    // along.
    for (const Output& output : m_Graph.outputs)
        if (output.program.empty() && std::ranges::count(m_Selected, output.channels.channels[0].source)) {
            wanted.push_back(output.uid);
            for (const Channel& channel : output.channels.channels) wanted.push_back(channel.source);
        }
    // Going through the graph again keeps its order and copies an output once, however often its
    // UID is in `wanted`.
    for (const Output& output : m_Graph.outputs)
        if (std::ranges::count(wanted, output.uid)) linked.outputs.push_back(output);
    bytes = linked.Write();
    return kNoError;
}
} // namespace Procedural
