#pragma once
#include "Runtime/GfxDevice/Programs/GfxValueWriter.h"
#include "Runtime/GfxDevice/threaded/ThreadedCommandBuffer.h"
#include "Runtime/Threads/ThreadSharedObject.h"
#include <array>

class GfxDeviceClient;

/// Device calls that were recorded once and can be made again.
class GfxDisplayList : public ThreadSharedObject {
public:
    virtual void Call() = 0;
};

using PatchTable = GfxPatchInfo;
using ShaderStageRecord = std::array<bool, kShaderStageCount>; // which stages have a program

/// A display list in the making.
struct DisplayListRecordingState {
    static constexpr int kNoFogCommand = -1, kFogWasDisabled = -2;

    DisplayListRecordingState() { queue.Create(ThreadedCommandBuffer::kModeGrowable, 0); }
    void Reset(); // keeps its memory
    /// Takes over the patches of values whose bytes end the last command; their offsets count from the first of those.
    void AddPatches(PatchTable& ofLastValues, size_t valueBytes);

    ThreadedCommandBuffer queue;
    PatchTable patches;
    bool recordingInvalid = false;
    bool shadersSet = false;
    int fogOffset = kNoFogCommand; // of the parameters of the last fog command
};

/// Recorded commands, and where they hold values that may change: those of the global sheet and of the device. A call
/// costs one command and those values. The worker writes them into the recorded bytes, which the main thread never
/// touches again, and holds a reference until it has replayed them.
///
/// The list names buffers, programs and surfaces, and keeps none of them alive: release it before they go.
class ThreadedDisplayList : public GfxDisplayList, public Labeled<MemLabel::GfxThread> {
public:
    ThreadedDisplayList(GfxDeviceClient& client, const DisplayListRecordingState& state,
                        const ShaderStageRecord& stagesAtTheEnd);

    void Call() override;

    // For the worker.
    void ReadPatchValues(std::span<const uint8_t> values);
    std::span<const uint8_t> GetCommands() const { return m_Commands.bytes; }

private:
    using Bytes = Vector<uint8_t, MemLabel::DynamicArray>;
    struct RecordedListData {
        Bytes bytes;
        PatchTable patches;
    };

    void CopyFogState(size_t offset);
    void UpdateClientState();

    GfxDeviceClient& m_Client;
    RecordedListData m_Commands;
    RecordedListData m_Fog; // the client's own copy of the last fog parameters, if there are any
    bool m_DisablesFog;
    bool m_ShadersSet;
    ShaderStageRecord m_ShaderStageRecord;
    Bytes m_PatchValues; // the main thread's scratch memory
};
