#pragma once

class GfxDevice;
class GfxDeviceClient;

// For main-thread code that goes past the device to the graphics library, or to the real device: the shell. Where
// nothing draws on a second thread, there is nothing to it.

/// In order with the device's calls, and without waiting. What the function reads must stay as it is, or change only
/// under a ScopedDeviceOwnership.
void RunOnDeviceThread(void (*function)(void* argument), void* argument);

/// While it lives the worker is idle, with all that was sent performed, and this thread has the real device and its
/// context. They nest. Each costs what the worker is behind, so a steady frame has none.
class ScopedDeviceOwnership {
public:
    ScopedDeviceOwnership();
    explicit ScopedDeviceOwnership(GfxDeviceClient& client);
    ~ScopedDeviceOwnership();
    ScopedDeviceOwnership(const ScopedDeviceOwnership&) = delete;

private:
    GfxDevice* m_Client;
};
