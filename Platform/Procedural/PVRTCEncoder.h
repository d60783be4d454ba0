#pragma once
#include <cstddef>
#include <cstdint>

namespace Procedural {
/// PVRTC with four bits a pixel. The sides are powers of two; smaller images than 8 by 8 are stored as large as that.
size_t GetPVRTCSize(int width, int height);
void EncodePVRTC(const uint8_t* rgba, int width, int height, uint8_t* blocks);
} // namespace Procedural
