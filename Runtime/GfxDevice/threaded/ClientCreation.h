#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"

class GfxDevice;

enum GfxClientFlags : uint32_t {
    kClientDirect = 0, // a client that performs each call at once, and can record display lists
    kClientThreaded = 1,
    kClientRealDeviceOnly = 4, // no client; all other flags are ignored
    // Only with kClientThreaded:
    kClientNoWorker = 8,  // the caller reads the ring from its block. Calls that return a result then return none.
    kClientNoThread = 16, // the caller runs GfxDeviceWorker::ThreadMain on a thread of its own
};

constexpr uint32_t kDefaultGfxQueueSize = 8 << 20; // bytes

/// Creates the device that the engine calls, or returns null if there is none of that kind. There may be one client at
/// a time. The size of the command ring is in bytes, and 0 stands for the default. The ring lies in the caller's block
/// if there is one, which must have that size and outlive the device.
GfxDevice* CreateClientGfxDevice(GfxRenderer kind, uint32_t flags, uint32_t queueSize = 0, void* block = nullptr);
