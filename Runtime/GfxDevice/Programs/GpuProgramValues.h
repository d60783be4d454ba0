#pragma once
#include "Runtime/GfxDevice/FixedFunction/TextureStageBinding.h"
#include "Runtime/Math/Vector4.h"
#include <cstring>

// The format of a program's value buffer. All values are packed, in this order:
//   the program's own values, then those of each constant buffer:
//      a float or vector: four floats x, y, z, w; a single float is in x
//      a matrix: the number of its floats as an int32, then the floats
//   for each texture a TextureStageBinding
//   for each buffer its 64-bit GfxBufferID

enum ShaderParamType : int {
    kShaderParamFloat,
    kShaderParamInt,
    kShaderParamBool,
    kShaderParamHalf,
    kShaderParamShort
};

/// Reads a program's value buffer, in order.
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
