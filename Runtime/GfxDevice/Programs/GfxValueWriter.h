#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/GfxDevice/Properties/PropertyRefs.h"
#include "Runtime/Math/Vector4.h"

namespace ShadeWork {
class PropertySheet;
struct TexEnv;
} // namespace ShadeWork

/// The places in a recorded display list whose values may differ when it plays: values from the global property sheet
/// or the device, and defaults of properties that weren't set. Offsets are in bytes.
struct GfxPatchInfo {
    struct Value {
        FastPropertyName name;
        const void* source; // where the value is kept; null means to look the name up in the global property sheet
        size_t offset;
    };
    struct Texture {
        FastPropertyName name, matrixName;
        ShadeWork::TexEnv* texEnv;
        TextureDimension dimension;
        size_t offset;
        bool textureChanges, matrixChanges;
    };
    Vector<Value, MemLabel::DynamicArray> floats, vectors, matrices, buffers;
    Vector<Texture, MemLabel::DynamicArray> textures;

    void Reset();
};

/// Writes the current values of properties to the caller's buffer, one after another. The buffer must be large enough.
class GfxValueWriter {
public:
    /// With patches, notes the places of values that may change, as offsets from bufferStart.
    GfxValueWriter(const ShadeWork::PropertySheet& sheet, uint8_t* buffer, const uint8_t* bufferStart,
                   GfxPatchInfo* patches)
        : m_Sheet(sheet),
          m_Position(buffer),
          m_Start(bufferStart),
          m_Patches(patches) {}

    // In the format for programs (GpuProgramValues.h).
    void WriteFloat(FastPropertyName name);
    void WriteVector(FastPropertyName name);
    void WriteMatrix(FastPropertyName name, int floatCount);
    void WriteBuffer(FastPropertyName name);
    /// Returns false if no property sheet has such a texture. A display list can't patch in one that is set later.
    bool RecordTexEnv(FastPropertyName texture, FastPropertyName matrix, int unit, TextureDimension dimension);

    // In the format of render state: 4 and 16 bytes.
    void RecordFloat(const FloatPropertyRef& value);
    void RecordVector(const VectorPropertyRef& value);

    uint8_t* GetPosition() const { return m_Position; }

private:
    using Patches = Vector<GfxPatchInfo::Value, MemLabel::DynamicArray> GfxPatchInfo::*;
    void AddPatch(Patches patches, FastPropertyName name, int source, const void* value);
    void WriteBytes(const void* bytes, size_t count);

    const ShadeWork::PropertySheet& m_Sheet;
    uint8_t* m_Position;
    const uint8_t* m_Start;
    GfxPatchInfo* m_Patches;
};
