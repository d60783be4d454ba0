#pragma once
#include "Runtime/GfxDevice/FixedFunction/TextureStageBinding.h"
#include "Runtime/Math/Vector4.h"
#include <cstring>

// The values of a program's parameters in one buffer, packed, in this order:
//   the program's own values, then those of each constant buffer:
//      a float or vector: 16 bytes, as x, y, z, w; a float is x
//      a matrix: int32 count, then as many floats
//   for each texture a TextureStageBinding
//   for each buffer its 64-bit GfxBufferID

enum ShaderParamType : int {
    kShaderParamFloat,
    kShaderParamInt,
    kShaderParamBool,
    kShaderParamHalf,
    kShaderParamShort
};

/// Reads them back, in order.
class GpuProgramValueReader {
public:
    explicit GpuProgramValueReader(const uint8_t* buffer) : m_Position(buffer) {}

    Vector4f ReadVector() { return Read<Vector4f>(); }
    const float* ReadMatrix(int& floatCount) {
        floatCount = Read<int32_t>();
        auto* floats = reinterpret_cast<const float*>(m_Position);
        m_Position += sizeof(float) * floatCount;
        return floats;
    }
    TextureStageBinding ReadTexture() { return Read<TextureStageBinding>(); }
    GfxBufferID ReadBuffer() { return Read<GfxBufferID>(); }
    const uint8_t* GetPosition() const { return m_Position; }

private:
    template <class T> T Read() {
        T value;
        memcpy(&value, m_Position, sizeof value);
        m_Position += sizeof value;
        return value;
    }
    const uint8_t* m_Position;
};
