#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/GfxDevice/Properties/PropertyRefs.h"
#include "Runtime/Math/Vector4.h"

namespace ShadeWork {
class PropertySheet;
struct TexEnv;
} // namespace ShadeWork

/// Which bytes of a recorded display list are values that may have changed when it plays: those that came from the
/// global property sheet or from the device, or that nobody had set.
struct GfxPatchInfo {
    struct Value {
        FastPropertyName name;
        const void* source; // null: look the name up in the global sheet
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

/// Writes current values of properties one after another, and with patches remembers which of them may change.
class GfxValueWriter {
public:
    /// Offsets in patches count from bufferStart.
    GfxValueWriter(const ShadeWork::PropertySheet& sheet, uint8_t* buffer, const uint8_t* bufferStart,
                   GfxPatchInfo* patches)
        : m_Sheet(sheet),
          m_Position(buffer),
          m_Start(bufferStart),
          m_Patches(patches) {}

    // As programs read them: see GpuProgramValues.h.
    void WriteFloat(FastPropertyName name);
    void WriteVector(FastPropertyName name);
    void WriteMatrix(FastPropertyName name, int floatCount);
    void WriteBuffer(FastPropertyName name);
    /// False when no sheet holds such a texture: while recording, that can't be mended later.
    bool RecordTexEnv(FastPropertyName texture, FastPropertyName matrix, int unit, TextureDimension dimension);

    // As render state reads them: 4 and 16 bytes.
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
