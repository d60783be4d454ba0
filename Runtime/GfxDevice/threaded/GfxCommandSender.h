#pragma once
#include "Runtime/GfxDevice/threaded/GfxCommand.h"
#include "Runtime/GfxDevice/threaded/ThreadedDisplayList.h"

/// Where the commands of the client and its buffers go: into the recording, into the ring, or straight to the worker.
///     sender.Send<GfxCommand::SetViewport>(rect);
/// Main thread only.
class GfxCommandSender {
public:
    /// Either may be null, but not both.
    GfxCommandSender(ThreadedCommandBuffer* ring, GfxDeviceWorker* worker) : m_Worker(worker), m_Ring(ring) {}

    template <class Command, class... Arguments> typename Command::Reply Send(Arguments&&... arguments) {
        if constexpr (Command::Is(kCommandOnce))
            if (m_Recording) m_Recording->recordingInvalid = true;

        if constexpr (Command::kWaits) {
            return SendAndWait<Command>(arguments...);
        } else if (m_Recording && !Command::Is(kCommandUnrecorded)) {
            Command::Write(m_Recording->queue, arguments...);
        } else if (m_Ring) {
            Command::Write(*m_Ring, arguments...);
            Command::Is(kCommandUrgent) ? m_Ring->WriteSubmitData() : m_Ring->SubmitWhenDue();
        } else {
            Command::Perform(*m_Worker, arguments...);
        }
    }

    void SetRing(ThreadedCommandBuffer* ring) { m_Ring = ring; } // null while this thread owns the real device
    bool UsesRing() const { return m_Ring; }
    void SetRecording(DisplayListRecordingState* recording) { m_Recording = recording; }
    DisplayListRecordingState* GetRecording() const { return m_Recording; }
    bool IsSerializing() const { return m_Ring || m_Recording; }

private:
    template <class Command, class... Arguments> typename Command::Reply SendAndWait(Arguments&... arguments) {
        if (!m_Ring) return Command::Perform(*m_Worker, arguments...);
        typename Command::Call call(arguments...);
        if (m_Worker) { // a reader that shares only the ring can't answer
            Command::Write(*m_Ring, &call);
            m_Ring->WriteSubmitData();
            m_Worker->WaitForWorker();
        }
        return static_cast<typename Command::Reply>(call.result);
    }

    GfxDeviceWorker* m_Worker;
    ThreadedCommandBuffer* m_Ring;
    DisplayListRecordingState* m_Recording = nullptr;
};
