#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"

/// The uniform blocks of all programs: each has a copy here, which goes to the graphics processor before a draw call
/// when it changed. Programs whose blocks have one name and size share them.
class ConstantBuffersGLES30 {
public:
    ConstantBuffersGLES30() = default;
    ~ConstantBuffersGLES30() { Clear(); }
    ConstantBuffersGLES30(const ConstantBuffersGLES30&) = delete;

    void Declare(FastPropertyName name, int size);
    /// -1 when nobody declared it. A binding index of 0 or more is where the next draw call wants the buffer.
    int FindIndex(FastPropertyName name, int bindingIndex, int size);
    void SetValue(int index, int offset, const void* data, int byteCount); // outside of the buffer nothing happens
    /// Of 3 x 3 or 4 x 4, from 16 floats. The columns of the small one lie 16 bytes apart.
    void SetMatrix(int index, int offset, int rows, const float* matrix);

    void ResetBindings(); // when another program becomes current
    void Commit();        // before a draw call
    void Clear();
    void ForgetAll(); // the context is lost, and with it the buffers

private:
    struct Buffer {
        FastPropertyName name;
        uint32_t buffer;
        int bindingIndex;
        bool isDirty;
        Vector<uint8_t, MemLabel::GfxDevice> data;
    };
    Vector<Buffer, MemLabel::GfxDevice> m_Buffers;
};
