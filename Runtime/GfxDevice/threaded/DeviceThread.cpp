#include "Runtime/GfxDevice/threaded/DeviceThread.h"
#include "Runtime/GfxDevice/threaded/GfxDeviceClient.h"

static GfxDeviceClient* FindClient() {
    return HasGfxDevice() ? dynamic_cast<GfxDeviceClient*>(&GetGfxDevice()) : nullptr;
}

void RunOnDeviceThread(void (*function)(void*), void* argument) {
    if (GfxDeviceClient* client = FindClient())
        client->GetCommands().Send<GfxCommand::CallFunction>(function, argument);
    else
        function(argument);
}

ScopedDeviceOwnership::ScopedDeviceOwnership() : m_Client(FindClient()) {
    if (m_Client) m_Client->AcquireThreadOwnership();
}

ScopedDeviceOwnership::ScopedDeviceOwnership(GfxDeviceClient& client) : m_Client(&client) {
    m_Client->AcquireThreadOwnership();
}

ScopedDeviceOwnership::~ScopedDeviceOwnership() {
    if (m_Client) m_Client->ReleaseThreadOwnership();
}
