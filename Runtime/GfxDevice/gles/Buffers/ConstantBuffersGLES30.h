#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"

/// The uniform buffers of all programs. Programs whose uniform blocks agree in name and size share a buffer. Values are
/// written to a copy in memory, which Commit uploads if it changed.
class ConstantBuffersGLES30 {
public:
    ConstantBuffersGLES30() = default;
    ~ConstantBuffersGLES30() { Clear(); }
    ConstantBuffersGLES30(const ConstantBuffersGLES30&) = delete;

    void Declare(FastPropertyName name, int size);
    /// Returns -1 when no such buffer is declared. A bindingIndex of 0 or more also has Commit bind the buffer there.
    int FindIndex(FastPropertyName name, int bindingIndex, int size);
    void SetValue(int index, int offset, const void* data, int byteCount); // ignored outside of the buffer
    /// Sets a matrix of 2, 3 or 4 rows, and as many columns, to the upper left part of 4 x 4 floats. Columns are stored
    /// 16 bytes apart, as std140 wants them.
    void SetMatrix(int index, int offset, int rows, const float* matrix);

    void ResetBindings(); // call it when another program becomes current
    void Commit();        // call it before each draw call
    void Clear();
    void ForgetAll(); // after a context loss: drops the names without deleting them

private:
    struct Buffer {
        FastPropertyName name;
        uint32_t glName = 0;
        int bindingIndex = -1; // -1 while the current program doesn't read it
        bool isDirty = true;
        Vector<uint8_t, MemLabel::GfxDevice> data = {};
    };
    Vector<Buffer, MemLabel::GfxDevice> m_Buffers;
};
