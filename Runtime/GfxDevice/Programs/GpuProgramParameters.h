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

/// Which properties a shader reads besides those that the device knows, and how many bytes their values take.
struct PropertyUsage {
    Vector<FastPropertyName, MemLabel::Shader> names; // sorted
    int byteCount = 0;

    void Add(FastPropertyName name, int bytes);
};

/// Where a program wants something that the device works out for each draw call.
struct BuiltinBinding {
    int location = -1; // in the constant buffer, if there is one; -1 when the program doesn't use it
    int16_t rows = 0, columns = 0;
    FastPropertyName constantBuffer;
};
struct BuiltinBindings {
    BuiltinBinding matrices[kBuiltinInstanceMatrixCount];
    BuiltinBinding scale;
};

/// What a program reads. The program fills it while it looks at its uniforms; then, for each draw call, PrepareValues
/// collects the current values into one buffer, which the device hands to the program.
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

    // Values go to constantBuffers[constantBufferIndex], or with -1 to the program itself. What the device works out by
    // itself for each draw call becomes a built-in binding.
    void AddVectorParam(int location, ShaderParamType type, int dimension, const char* name, int constantBufferIndex,
                        PropertyUsage* usage);
    void AddMatrixParam(int location, ShaderParamType type, const char* name, int rows, int columns,
                        int constantBufferIndex, PropertyUsage* usage);
    void AddTextureParam(int unit, int samplerUnit, const char* name, TextureDimension dimension, PropertyUsage* usage);
    void AddBufferParam(int location, const char* name, PropertyUsage* usage);

    void MakeReady(); // sorts what was added
    void EnsureReady() {
        if (m_State == kDirty) MakeReady();
    }
    bool IsReady() const { return m_State == kReady; }

    /// For programs of one text with small differences: what was prepared for the other then fits this one too. A
    /// parameter that only the other has gets the location or unit -1; one that only this has is dropped.
    void TakeLayoutOf(const GpuProgramParameters& other);

    /// constantBufferIndex: -1 for the program's own. These two want parameters that are ready.
    const ValueParameter* FindValueParam(FastPropertyName name, int* constantBufferIndex = nullptr) const;
    const TextureParameter* FindTextureParam(FastPropertyName name, TextureDimension dimension) const;

    /// Writes at most GetValueBufferSize() bytes, in the order that GpuProgramValues.h tells, and returns their end.
    /// While a display list is recorded, patches remembers what may change until it plays, with offsets from
    /// bufferStart; *failed is set when that is impossible.
    uint8_t* PrepareValues(const ShadeWork::PropertySheet* sheet, uint8_t* buffer, const uint8_t* bufferStart = nullptr,
                           GfxPatchInfo* patches = nullptr, bool* failed = nullptr);
    int GetValueBufferSize() const { return m_ValueBufferSize; }

    const Vector<ValueParameter, MemLabel::DynamicArray>& GetValueParams() const { return m_Values; }
    const Vector<TextureParameter, MemLabel::Shader>& GetTextureParams() const { return m_Textures; }
    const Vector<BufferParameter, MemLabel::DynamicArray>& GetBufferParams() const { return m_Buffers; }
    const BuiltinBindings& GetBuiltinBindings() const { return m_BuiltinBindings; }

    Vector<ConstantBuffer, MemLabel::Shader> constantBuffers; // the program adds them, before their members

private:
    enum State : int { kNew, kDirty, kReady };
    struct IndexEntry { // eight bytes, since looking names up is what draw calls do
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
