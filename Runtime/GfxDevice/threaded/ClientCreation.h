#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"

class GfxDevice;

enum GfxClientFlags : uint32_t {
    kClientDirect = 0, // a client that performs each call at once, and can record
    kClientThreaded = 1,
    kClientRealDeviceOnly = 4, // no client at all, whatever else is said
    // With kClientThreaded:
    kClientNoWorker = 8,  // the caller reads the ring, through the block. Calls that wait for a result get none.
    kClientNoThread = 16, // the caller runs GfxDeviceWorker::ThreadMain, on a thread of its own
};

constexpr uint32_t kDefaultGfxQueueSize = 8 << 20;

/// The device for the engine to call; null when there is none of that kind. There is one client at a time.
/// queueSize: bytes of the ring, 0 for the default. With a block of that size the ring lies in it.
GfxDevice* CreateClientGfxDevice(GfxRenderer kind, uint32_t flags, uint32_t queueSize = 0, void* block = nullptr);
