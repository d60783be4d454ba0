#pragma once
#include "Runtime/GfxDevice/Programs/GfxValueWriter.h"
#include "Runtime/GfxDevice/threaded/ThreadedCommandBuffer.h"
#include "Runtime/Threads/ThreadSharedObject.h"
#include <array>

class GfxDeviceClient;

/// Recorded device calls, which can be repeated.
class GfxDisplayList : public ThreadSharedObject {
public:
    virtual void Call() = 0;
};

using PatchTable = GfxPatchInfo;
using ShaderStageRecord = std::array<bool, kShaderStageCount>; // which stages have a program

/// A display list while it is being recorded.
struct DisplayListRecordingState {
    static constexpr int kNoFogCommand = -1, kFogWasDisabled = -2;

    DisplayListRecordingState() { queue.Create(ThreadedCommandBuffer::kModeGrowable, 0); }
    void Reset(); // keeps its memory
    /// Moves the patches of the last command's values into this list. The values are the command's last `valueBytes`
    /// bytes, and the offsets in `ofLastValues` are relative to their start.
    void AddPatches(PatchTable& ofLastValues, size_t valueBytes);

    ThreadedCommandBuffer queue;
    PatchTable patches;
    bool recordingInvalid = false;
    bool shadersSet = false;
    int fogOffset = kNoFogCommand; // where the last fog command's parameters start, or one of the constants above
};

/// Recorded commands, with a table of the values in them that may change: those of the global property sheet and of the
/// device. Call sends one command with their current values. The worker writes these into the recorded bytes, which the
/// main thread doesn't access any more, and holds a reference to the list until it has replayed it.
///
/// The list refers to buffers, programs and surfaces without keeping them alive: release it before they are destroyed.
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
    RecordedListData m_Fog; // copy of the last fog command's parameters for the client; empty without such a command
    bool m_DisablesFog;
    bool m_ShadersSet;
    ShaderStageRecord m_ShaderStageRecord;
    Bytes m_PatchValues; // scratch memory of the main thread
};
