#pragma once
#include "Runtime/Core/ThreadID.h"
#include "Runtime/GfxDevice/threaded/GfxCommand.h"
#include "Runtime/GfxDevice/threaded/ThreadedDisplayList.h"
#include <cassert>

/// Sends the commands of the client and its buffers: to the recording if there is one, else to the ring, and without a
/// ring to the worker's functions.
///     sender.Send<GfxCommand::SetViewport>(rect);
/// Main thread only.
class GfxCommandSender {
public:
    GfxCommandSender(ThreadedCommandBuffer* ring, GfxDeviceWorker* worker) : m_Worker(worker), m_Ring(ring) {}

    template <class Command, class... Arguments> typename Command::Reply Send(Arguments&&... arguments) {
        assert(IsMainThread());
        assert(m_Ring || m_Worker);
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
    void SetRecording(DisplayListRecordingState* recording) { m_Recording = recording; } // null ends it

private:
    template <class Command, class... Arguments> typename Command::Reply SendAndWait(Arguments&... arguments) {
        if (!m_Ring) return Command::Perform(*m_Worker, arguments...);
        typename Command::Call call(arguments...);
        if (m_Worker) { // without one the ring's reader can't see the caller's stack, and the result stays empty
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
