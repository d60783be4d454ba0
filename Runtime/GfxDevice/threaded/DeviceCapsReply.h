#pragma once
#include <cstdint>

class ThreadedCommandBuffer;

// How a client that shares nothing but the ring with its worker learns the device's capabilities: it sends an empty
// item, which the reader fills in place. The driver's names don't travel.

void ReadBackDeviceCaps(ThreadedCommandBuffer& ring);                   // the client: into gGraphicsCaps
void WriteDeviceCapsReply(ThreadedCommandBuffer& ring, uint32_t limit); // the worker: at most that many bytes
