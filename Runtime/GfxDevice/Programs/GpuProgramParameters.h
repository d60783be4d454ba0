#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/GfxDevice/Programs/BuiltinShaderParams.h"
#include "Runtime/GfxDevice/Programs/GpuProgramValues.h"
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"

namespace ShadeWork {
class PropertySheet;
}
struct GfxPatchInfo;

/// The material properties that a shader reads, and how many bytes their values take. Built-in parameters don't count.
struct PropertyUsage {
    Vector<FastPropertyName, MemLabel::Shader> names; // sorted
    int byteCount = 0;

    void Add(FastPropertyName name, int bytes);
};

/// Where a program reads a value that the device computes for each draw call.
struct BuiltinBinding {
    int location = -1; // in the constant buffer if that is valid, else in the program; -1 if the program doesn't use it
    int16_t rows = 0, columns = 0;
    FastPropertyName constantBuffer;
};
struct BuiltinBindings {
    BuiltinBinding matrices[kBuiltinInstanceMatrixCount];
    BuiltinBinding scale;
};

/// The parameters of a program. The program adds them when it finds its uniforms. For each draw call, PrepareValues
/// then collects the current values in one buffer, which the device passes to the program.
class GpuProgramParameters : public Labeled<MemLabel::Shader> {
public:
    struct ValueParameter {
        FastPropertyName name;
        int location = 0;
        int arraySize = 1;
        ShaderParamType type = kShaderParamFloat;
        uint8_t rows = 1, columns = 1;
    };
    struct TextureParameter {
        FastPropertyName name;
        int unit = 0, samplerUnit = 0;
        TextureDimension dimension = kTexDimNone;
    };
    struct BufferParameter {
        FastPropertyName name;
        int location = 0;
    };
    struct ConstantBuffer {
        FastPropertyName name;
        Vector<ValueParameter, MemLabel::DynamicArray> values;
        int size = 0; // bytes
        int bindIndex = -1;
    };

    // Add a value to constantBuffers[constantBufferIndex], or with -1 to the program itself. Values that the device
    // computes for each draw call become built-in bindings instead.
    void AddVectorParam(int location, ShaderParamType type, int dimension, const char* name, int constantBufferIndex,
                        PropertyUsage* usage);
    void AddMatrixParam(int location, ShaderParamType type, const char* name, int rows, int columns,
                        int constantBufferIndex, PropertyUsage* usage);
    void AddTextureParam(int unit, int samplerUnit, const char* name, TextureDimension dimension, PropertyUsage* usage);
    void AddBufferParam(int location, const char* name, PropertyUsage* usage);

    void MakeReady(); // sorts the parameters and builds the index
    void EnsureReady() {
        if (m_State == kDirty) MakeReady();
    }
    bool IsReady() const { return m_State == kReady; }

    /// Makes value buffers that were prepared for another variant of the program fit this one. A parameter that only
    /// the other has gets the location or unit -1. One that only this has is dropped.
    void TakeLayoutOf(const GpuProgramParameters& other);

    /// Return null if there is none. Call EnsureReady before. The index is -1 for values outside of constant buffers.
    const ValueParameter* FindValueParam(FastPropertyName name, int* constantBufferIndex = nullptr) const;
    const TextureParameter* FindTextureParam(FastPropertyName name, TextureDimension dimension) const;

    /// Writes at most GetValueBufferSize() bytes in the format of GpuProgramValues.h, and returns their end. While a
    /// display list is recorded, patches gets the values that may change before it plays, with offsets from
    /// bufferStart, and *failed is set if one of them can't be patched.
    uint8_t* PrepareValues(const ShadeWork::PropertySheet* sheet, uint8_t* buffer, const uint8_t* bufferStart = nullptr,
                           GfxPatchInfo* patches = nullptr, bool* failed = nullptr);
    int GetValueBufferSize() const { return m_ValueBufferSize; }

    const Vector<ValueParameter, MemLabel::DynamicArray>& GetValueParams() const { return m_Values; }
    const Vector<TextureParameter, MemLabel::Shader>& GetTextureParams() const { return m_Textures; }
    const BuiltinBindings& GetBuiltinBindings() const { return m_BuiltinBindings; }

    Vector<ConstantBuffer, MemLabel::Shader> constantBuffers; // added by the program, each before its values

private:
    enum State : int { kNew, kDirty, kReady };
    struct IndexEntry { // only eight bytes, since every draw call searches the index
        FastPropertyName name;
        int16_t constantBuffer;
        uint16_t parameter;
    };
    void AddValue(const ValueParameter& parameter, int constantBufferIndex, int bytes, PropertyUsage* usage);
    FastPropertyName GetConstantBufferName(int index) const;

    Vector<ValueParameter, MemLabel::DynamicArray> m_Values;
    Vector<IndexEntry, MemLabel::DynamicArray> m_Index;
    Vector<TextureParameter, MemLabel::Shader> m_Textures;
    Vector<BufferParameter, MemLabel::DynamicArray> m_Buffers;
    BuiltinBindings m_BuiltinBindings;
    int m_ValueBufferSize = 0;
    State m_State = kNew;
};
