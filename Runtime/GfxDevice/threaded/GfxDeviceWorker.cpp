#include "Runtime/GfxDevice/threaded/GfxDeviceWorker.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Time.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/threaded/DeviceCapsReply.h"
#include "Runtime/GfxDevice/threaded/GfxCommand.h"
#include "Runtime/GfxDevice/threaded/ThreadedDisplayList.h"

static constexpr double kFencePollSeconds = 0.001;

GfxThreadableDevice* GfxDeviceWorker::CreateRealDevice(GfxRenderer kind) {
    SetGfxDeviceThreadToCurrent();
    std::unique_ptr<GfxDevice> device(CreateGfxDeviceOfKind(kind));
    if (!device || !device->GetThreadableDevice()) return nullptr;
    m_RealDevice = device.release()->GetThreadableDevice();
    SetExecutingGfxDevice(m_RealDevice);
    return m_RealDevice;
}

GfxDeviceWorker::~GfxDeviceWorker() {
    m_WorkerThread.WaitForExit(true);
    if (!m_RealDevice) return;
    if (m_Quit) TakeDevice();
    DestroyExecutingGfxDevice();
}

bool GfxDeviceWorker::StartThread() { return m_WorkerThread.Run(ThreadMain, this); }

void* GfxDeviceWorker::ThreadMain(void* userData) {
    auto& worker = *static_cast<GfxDeviceWorker*>(userData);
    worker.TakeDevice();
    worker.m_RealDevice->SetRunsOnWorkerThread(true);
    while (worker.RunCommand(worker.m_MainQueue)) {}
    return nullptr;
}

bool GfxDeviceWorker::RunCommand(ThreadedCommandBuffer& queue) {
    const auto id = queue.ReadValueType<uint32_t>();
    bool isAwaited = false;
    switch (id) {
#define GFX_REPLAY_COMMAND(number, Target, Name, flags)                                                                \
    case number:                                                                                                       \
        GfxCommand::Name::Replay(*this, queue, m_TempBuffer);                                                          \
        isAwaited = GfxCommand::Name::kWaits;                                                                          \
        break;
        GFX_COMMANDS(GFX_REPLAY_COMMAND)
#undef GFX_REPLAY_COMMAND
    default: ReportError("Gfx command not handled: %d (Last command: %d)", int(id), int(m_LastCommand));
    }
    m_LastCommand = id;
    if (queue.IsRing()) queue.ReleaseWhenDue();

    const bool goesOn = !m_Quit; // read now, as the client may destroy the worker once it is signalled
    if (isAwaited) SignalClient();
    return goesOn;
}

void GfxDeviceWorker::Quit() {
    GiveUpDevice();
    m_Quit = true;
}

void GfxDeviceWorker::TakeDevice() {
    m_RealDevice->AcquireThreadOwnership();
    SetGfxDeviceThreadToCurrent();
}

void GfxDeviceWorker::ReplyWithDeviceCaps(uint32_t limit) { WriteDeviceCapsReply(m_MainQueue, limit); }

// Display lists. A list that calls another is performed once and not kept, so they nest two levels deep at most.

void GfxDeviceWorker::CallDisplayList(ThreadedDisplayList* list, Bytes patchValues) {
    list->ReadPatchValues(patchValues);
    RunDisplayList(*list);
    list->Release();
}

void GfxDeviceWorker::RunDisplayList(const ThreadedDisplayList& list) {
    ThreadedCommandBuffer playback;
    playback.CreateReadOnly(list.GetCommands().data(), uint32_t(list.GetCommands().size()));
    const int depth = ++m_CallDepth;
    while (m_CallDepth == depth) RunCommand(playback); // the last command is EndDisplayList
}

// Frames

void GfxDeviceWorker::PresentFrame(bool signals, std::span<const PresentParameters> parameters) {
    if (parameters.empty())
        m_RealDevice->PresentFrame();
    else
        m_RealDevice->PresentFrameWithParams(parameters.data());
    if (signals) m_PresentSemaphore.Signal();
}

void GfxDeviceWorker::WaitOnCPUFenceSpin(uint32_t fence) const {
    while (int32_t(fence - m_FencesPassed.load(std::memory_order_acquire)) > 0) SleepSeconds(kFencePollSeconds);
}

void GfxDeviceWorker::PublishStats() {
    AutoLock lock(m_StatsMutex);
    m_PublishedStats = m_RealDevice->GetLiveStats();
}

void GfxDeviceWorker::TakePublishedStats(GfxDeviceStats& destination) {
    AutoLock lock(m_StatsMutex);
    destination.CopyCounters(m_PublishedStats);
}
