#include "Runtime/GfxDevice/threaded/GfxDeviceClient.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/threaded/DeviceCapsReply.h"

GfxDeviceClient::GfxDeviceClient(uint32_t ringSize, void* block, bool hasWorker)
    : m_Worker(hasWorker ? std::make_unique<GfxDeviceWorker>(m_Ring) : nullptr),
      m_Commands(nullptr, m_Worker.get()) {
    if (ringSize && block)
        m_Ring.CreateInBlock(ThreadedCommandBuffer::kModeExternalBlock, ringSize, block);
    else if (ringSize)
        m_Ring.Create(ThreadedCommandBuffer::kModeThreaded, ringSize);

    m_BackBufferColorRecord.colorSurface = true;
    m_BackBufferColorRecord.backBuffer = m_BackBufferDepthRecord.backBuffer = true;
    GfxDevice::SetBackBufferColorSurface(&m_BackBufferColorRecord);
    GfxDevice::SetBackBufferDepthSurface(&m_BackBufferDepthRecord);
    NoteBackBufferAsTarget();
}

GfxDeviceClient::~GfxDeviceClient() {
    while (m_OwnershipCount) ReleaseThreadOwnership();
    if (m_Commands.UsesRing()) Send<GfxCommand::Quit>();
    m_Worker.reset(); // deletes the real device while the records that it points to still exist
    SetGfxDeviceCreationFlags(kNoClient);
}

bool GfxDeviceClient::StartGfxDeviceWorker(GfxRenderer kind, bool startsThread) {
    m_RealDevice = m_Worker->CreateRealDevice(kind);
    if (!m_RealDevice) return false;
    AttachRealDevice();
    if (!IsThreaded()) return true;

    m_RealDevice->ReleaseThreadOwnership();
    if (startsThread && !m_Worker->StartThread()) {
        m_RealDevice->AcquireThreadOwnership();
        return false;
    }
    m_Commands.SetRing(&m_Ring);
    if (startsThread) FinishRendering(); // afterwards IsGfxDeviceThread knows the worker's thread
    return true;
}

void GfxDeviceClient::AttachRealDevice() {
    m_Renderer = m_RealDevice->GetRenderer();
    m_UsesOpenGLTextureCoords = m_RealDevice->UsesOpenGLTextureCoords();
    m_UsesHalfTexelOffset = m_RealDevice->UsesHalfTexelOffset();
    m_DeviceModeValue = m_RealDevice->GetDeviceModeValue();
    m_TargetDepthFormat = m_RealDevice->GetTargetDepthFormat();
    m_TracksSurfaceContents = m_RealDevice->TracksSurfaceContents();
    m_FogParams = m_RealDevice->GetFogParams();
    std::ranges::copy(m_RealDevice->GetBuiltinParamValues().vectors, m_BuiltinParamValues.vectors);
    if (const RenderSurfaceHandle screen = m_RealDevice->GetBackBufferColorSurface()) {
        m_BackBufferColorRecord.width = m_BackBufferDepthRecord.width = screen->width;
        m_BackBufferColorRecord.height = m_BackBufferDepthRecord.height = screen->height;
    }
}

void GfxDeviceClient::StartWithoutWorker() {
    m_UsesOpenGLTextureCoords = true;
    m_DeviceModeValue = 1;
    m_Commands.SetRing(&m_Ring);
    ReadBackDeviceCaps(m_Ring);
}

// Recording

bool GfxDeviceClient::BeginRecording() {
    if (m_Recording) {
        ReportError("A display list is being recorded already: end that recording first");
        return false;
    }
    m_Recording = true;
    m_Commands.SetRecording(&m_RecordingState);
    return true;
}

bool GfxDeviceClient::EndRecording(ThreadedDisplayList** list) {
    *list = nullptr;
    if (!m_Recording) return false;
    Send<GfxCommand::EndDisplayList>();
    m_Recording = false;
    m_Commands.SetRecording(nullptr);

    auto* recorded = new ThreadedDisplayList(*this, m_RecordingState, m_ShaderStageRecord);
    const bool isKept = !m_RecordingState.recordingInvalid;
    m_RecordingState.Reset();
    recorded->Call();
    if (isKept)
        *list = recorded;
    else
        recorded->Release();
    return isKept;
}

// Frames

void GfxDeviceClient::BeginFrame() {
    m_InsideFrame = true;
    if (std::exchange(m_PresentPending, false)) m_Worker->WaitForPresent();
    Send<GfxCommand::BeginFrame>();
}

void GfxDeviceClient::EndFrame() {
    if (std::exchange(m_InsideFrame, false)) Send<GfxCommand::EndFrame>();
}

/// The shell runs on this thread, and sends its own work to the worker after the real device's PresentFrame.
void GfxDeviceClient::PresentFrameWithParams(const PresentParameters* parameters) {
    ForgetBackBufferContents();
    const bool signals = m_Commands.UsesRing() && m_Worker && !m_PresentPending;
    m_PresentPending |= signals;
    Send<GfxCommand::PresentFrame>(signals, std::span(parameters, parameters ? 1 : 0));
    SynchronizeStats();
    HandFrameToShell();
    NoteBackBufferAsTarget(); // the shell leaves it bound
}

bool GfxDeviceClient::HandleInvalidState() {
    if (IsValidState()) return true;
    if (m_Renderer == kGfxRendererOpenGLES20) MarkAllVBOsLost();
    RecreateGraphicsResources(kRenderTextureResources);
    const bool wasInsideFrame = m_InsideFrame;
    EndFrame();
    AcquireThreadOwnership(); // recreating resources calls the engine, which only this thread may do
    const bool isValid = Send<GfxCommand::HandleInvalidState>();
    ReleaseThreadOwnership();
    if (isValid && wasInsideFrame) BeginFrame();
    return isValid;
}

void GfxDeviceClient::ReservedHookA() {
    if (m_RealDevice) m_RealDevice->ReservedHookA();
}

// Fences and ownership

uint32_t GfxDeviceClient::InsertCPUFence() {
    if (!IsThreaded()) return 0;
    Send<GfxCommand::InsertCPUFence>();
    return ++m_CPUFence;
}

void GfxDeviceClient::WaitOnCPUFence(uint32_t fence) {
    if (!IsThreaded() || !m_Worker) return;
    if (int32_t(fence - m_CPUFence) > 0) return ReportError("CPU fence is invalid or very old!");
    m_Worker->WaitOnCPUFenceSpin(fence);
}

void GfxDeviceClient::AcquireThreadOwnership() {
    if (!IsThreaded() || !m_Worker || m_OwnershipCount++) return;
    Send<GfxCommand::GiveUpDevice>();
    m_Commands.SetRing(nullptr);
    Send<GfxCommand::TakeDevice>();
}

void GfxDeviceClient::ReleaseThreadOwnership() {
    if (!m_OwnershipCount || --m_OwnershipCount) return;
    Send<GfxCommand::GiveUpDevice>();
    m_Commands.SetRing(&m_Ring);
    Send<GfxCommand::TakeDevice>();
}

// Statistics. The render loops count in the client's, and the real device in its own.

void GfxDeviceClient::ResetFrameStats() {
    m_Stats.ClearTimes();
    Send<GfxCommand::ResetFrameStats>();
}

void GfxDeviceClient::BeginFrameTiming() {
    ForgetBackBufferContents();
    m_Stats.BeginTimer();
    m_Ring.writerWaitTime = 0;
    Send<GfxCommand::BeginFrameTiming>();
}

void GfxDeviceClient::EndFrameTiming() {
    m_Stats.EndRenderTimer();
    m_Stats.renderTime -= float(m_Ring.writerWaitTime);
    Send<GfxCommand::EndFrameTiming>();
}

const GfxDeviceStats& GfxDeviceClient::GetFrameStats() {
    Send<GfxCommand::GetFrameStats>();
    return GfxDevice::GetFrameStats();
}

const GfxDeviceStats& GfxDeviceClient::RestoreFrameStats() {
    Send<GfxCommand::RestoreFrameStats>();
    return GfxDevice::RestoreFrameStats();
}

/// With a ring, this takes the numbers that the last call asked for, and asks for new ones.
void GfxDeviceClient::SynchronizeStats() {
    if (!m_Commands.UsesRing()) return m_Stats.CopyCounters(m_RealDevice->GetLiveStats());
    if (m_Worker) m_Worker->TakePublishedStats(m_Stats);
    Send<GfxCommand::PublishStats>();
}
