#pragma once
#include <cstddef>
#include <cstdint>

namespace Procedural {
/// PVRTC with 4 bits a pixel. Both sides must be powers of two; sides below 8 pixels are stored as 8, by repetition.
size_t GetPVRTCSize(int width, int height);
void EncodePVRTC(const uint8_t* rgba, int width, int height, uint8_t* blocks);
} // namespace Procedural
