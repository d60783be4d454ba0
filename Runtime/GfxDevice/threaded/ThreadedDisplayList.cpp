#include "Runtime/GfxDevice/threaded/ThreadedDisplayList.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/threaded/GfxDeviceClient.h"

using namespace ShadeWork;

namespace {
/// A kind of value that can be patched, and how its current value is looked up by name.
struct PatchKind {
    Vector<PatchTable::Value, MemLabel::DynamicArray> PatchTable::*patches;
    size_t size;
    const void* (*find)(const PropertySheet& sheet, FastPropertyName name, PropertySource& source);
};

template <auto resolve> const void* Find(const PropertySheet& sheet, FastPropertyName name, PropertySource& source) {
    return (sheet.*resolve)(name, source);
}
const void* FindMatrix(const PropertySheet& sheet, FastPropertyName name, PropertySource& source) {
    int count = 16;
    return sheet.ResolveFloatArray(name, count, source);
}

constexpr PatchKind kPatchKinds[] = {
    {&PatchTable::floats, sizeof(float), Find<&PropertySheet::ResolveFloat>},
    {&PatchTable::vectors, sizeof(Vector4f), Find<&PropertySheet::ResolveVector>},
    {&PatchTable::matrices, sizeof(Matrix4x4f), FindMatrix},
    {&PatchTable::buffers, sizeof(GfxBufferID), Find<&PropertySheet::ResolveBuffer>},
};

/// Writes the current values of all patches in order. Main thread only.
void WritePatchValues(const PatchTable& table, Vector<uint8_t, MemLabel::DynamicArray>& out) {
    const auto append = [&](const void* value, size_t size) {
        out.insert(out.end(), static_cast<const uint8_t*>(value), static_cast<const uint8_t*>(value) + size);
    };
    out.clear();
    PropertySource source;
    for (const PatchKind& kind : kPatchKinds)
        for (const PatchTable::Value& patch : table.*kind.patches)
            append(patch.source ? patch.source : kind.find(GetGlobalPropertySheet(), patch.name, source), kind.size);
    for (const PatchTable::Texture& patch : table.textures) {
        const TextureStageBinding binding = patch.texEnv->PrepareBinding(0, patch.matrixName, nullptr);
        append(&binding, sizeof binding);
    }
}

void PatchTexture(const PatchTable::Texture& patch, const TextureStageBinding& current, uint8_t* recorded) {
    TextureStageBinding binding = GpuProgramValueReader(recorded).ReadTexture();
    if (patch.textureChanges) {
        binding.textureID = current.textureID;
        binding.mipBias = current.mipBias;
        binding.dimension = current.dimension;
        binding.texGen = current.texGen;
    }
    if (patch.matrixChanges) {
        binding.identityMatrix = current.identityMatrix;
        std::ranges::copy(current.matrix, binding.matrix);
    }
    memcpy(recorded, &binding, sizeof binding);
}

/// Copies the values that WritePatchValues wrote to the patches' places in the recorded bytes.
void ApplyPatchesInPlace(const PatchTable& table, const uint8_t* values, uint8_t* recorded) {
    for (const PatchKind& kind : kPatchKinds)
        for (const PatchTable::Value& patch : table.*kind.patches) {
            memcpy(recorded + patch.offset, values, kind.size);
            values += kind.size;
        }
    GpuProgramValueReader bindings(values);
    for (const PatchTable::Texture& patch : table.textures)
        PatchTexture(patch, bindings.ReadTexture(), recorded + patch.offset);
}
} // namespace

void DisplayListRecordingState::Reset() {
    queue.ResetState();
    patches.Reset();
    recordingInvalid = shadersSet = false;
    fogOffset = kNoFogCommand;
}

void DisplayListRecordingState::AddPatches(PatchTable& ofLastValues, size_t valueBytes) {
    const auto move = [start = queue.GetCurrentSize() - valueBytes](const auto& from, auto& to) {
        for (const auto& patch : from) to.emplace_back(patch).offset += start;
    };
    for (const PatchKind& kind : kPatchKinds) move(ofLastValues.*kind.patches, patches.*kind.patches);
    move(ofLastValues.textures, patches.textures);
    ofLastValues.Reset();
}

ThreadedDisplayList::ThreadedDisplayList(GfxDeviceClient& client, const DisplayListRecordingState& state,
                                         const ShaderStageRecord& stagesAtTheEnd)
    : m_Client(client),
      m_Commands{Bytes(state.queue.GetBuffer(), state.queue.GetBuffer() + state.queue.GetCurrentSize()), state.patches},
      m_DisablesFog(state.fogOffset == DisplayListRecordingState::kFogWasDisabled),
      m_ShadersSet(state.shadersSet),
      m_ShaderStageRecord(stagesAtTheEnd) {
    if (state.fogOffset >= 0) CopyFogState(size_t(state.fogOffset));
}

void ThreadedDisplayList::CopyFogState(size_t offset) {
    const auto fog = std::span(m_Commands.bytes).subspan(offset, sizeof(GfxFogParams));
    m_Fog.bytes.assign(fog.begin(), fog.end());
    for (const PatchKind& kind : kPatchKinds)
        for (const PatchTable::Value& patch : m_Commands.patches.*kind.patches)
            if (patch.offset >= offset && patch.offset < offset + fog.size())
                (m_Fog.patches.*kind.patches).emplace_back(patch).offset -= offset;
}

void ThreadedDisplayList::Call() {
    WritePatchValues(m_Commands.patches, m_PatchValues);
    AddRef();
    m_Client.GetCommands().Send<GfxCommand::CallDisplayList>(this, m_PatchValues);
    UpdateClientState();
}

void ThreadedDisplayList::ReadPatchValues(std::span<const uint8_t> values) {
    ApplyPatchesInPlace(m_Commands.patches, values.data(), m_Commands.bytes.data());
}

/// Updates the client's mirrors of the state that the replay changes.
void ThreadedDisplayList::UpdateClientState() {
    if (m_DisablesFog) m_Client.NoteFogDisabled();
    if (!m_Fog.bytes.empty()) {
        WritePatchValues(m_Fog.patches, m_PatchValues);
        ApplyPatchesInPlace(m_Fog.patches, m_PatchValues.data(), m_Fog.bytes.data());
        GfxFogParams fog;
        memcpy(&fog, m_Fog.bytes.data(), sizeof fog);
        m_Client.NoteFog(fog);
    }
    if (m_ShadersSet) m_Client.NoteShaderStages(m_ShaderStageRecord);
}
