#pragma once

class GfxDevice;
class GfxDeviceClient;

// For main-thread code that calls the graphics library or the real device directly, such as the shell. Without a
// worker thread, the functions run at once and ownership does nothing.

/// Runs a function after all device calls made so far, on the thread that performs them, and doesn't wait for it. The
/// data that it reads must not change until then, except under a ScopedDeviceOwnership.
void RunOnDeviceThread(void (*function)(void* argument), void* argument);

/// Moves the real device and its graphics context to this thread, after the worker has performed all commands. The
/// worker is idle for as long as this object lives. Scopes may nest. The outermost one waits for the worker to catch
/// up, so avoid them in each frame.
class ScopedDeviceOwnership {
public:
    ScopedDeviceOwnership();
    explicit ScopedDeviceOwnership(GfxDeviceClient& client);
    ~ScopedDeviceOwnership();
    ScopedDeviceOwnership(const ScopedDeviceOwnership&) = delete;

private:
    GfxDevice* m_Client;
};
