#pragma once
#include <cstdint>

class ThreadedCommandBuffer;

// For a client that shares only the ring with its worker: the client writes an empty item, and the worker fills it in
// place with the device's capabilities. Strings, such as the driver's name, are left out.

void ReadBackDeviceCaps(ThreadedCommandBuffer& ring); // for the client: waits for the reply, and fills gGraphicsCaps
void WriteDeviceCapsReply(ThreadedCommandBuffer& ring, uint32_t limit); // for the worker; the limit is in bytes
