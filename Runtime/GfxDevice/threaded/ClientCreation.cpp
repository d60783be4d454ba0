#include "Runtime/GfxDevice/threaded/ClientCreation.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/threaded/GfxDeviceClient.h"

GfxDevice* CreateClientGfxDevice(GfxRenderer kind, uint32_t flags, uint32_t queueSize, void* block) {
    if (flags & kClientRealDeviceOnly) return CreateGfxDeviceOfKind(kind);
    const bool isThreaded = flags & kClientThreaded;
    const bool hasWorker = !isThreaded || !(flags & kClientNoWorker);
    if (!queueSize) queueSize = kDefaultGfxQueueSize;
    if (const uint32_t least = kSmallestRingSize + (block ? ThreadedCommandBuffer::kBlockHeaderSize : 0);
        queueSize < least) {
        ReportError("A graphics command queue of %u bytes is too small: give it at least %u", queueSize, least);
        return nullptr;
    }

    PrintToConsole("GfxDevice: creating device client; threaded=%i\n", isThreaded);
    SetGfxDeviceCreationFlags(isThreaded ? kClientWithWorker : kClientWithoutWorker);
    auto client = std::make_unique<GfxDeviceClient>(isThreaded ? queueSize : 0, block, hasWorker);
    if (!hasWorker)
        client->StartWithoutWorker();
    else if (!client->StartGfxDeviceWorker(kind, !(flags & kClientNoThread)))
        return nullptr;
    return client.release();
}
