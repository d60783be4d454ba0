#include "Runtime/GfxDevice/Programs/GfxValueWriter.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include <cstring>

using namespace ShadeWork;

static bool MayChange(PropertySource source) {
    return source == kSourceGlobalSheet || source == kSourceBuiltin || source == kSourceDefault;
}

void GfxPatchInfo::Reset() {
    for (auto* patches : {&floats, &vectors, &matrices, &buffers}) patches->clear();
    textures.clear();
}

void GfxValueWriter::WriteBytes(const void* bytes, size_t count) {
    memcpy(m_Position, bytes, count);
    m_Position += count;
}

void GfxValueWriter::AddPatch(Patches patches, FastPropertyName name, int source, const void* value) {
    if (!m_Patches || !MayChange(PropertySource(source))) return;
    (m_Patches->*patches).push_back({name, source == kSourceDefault ? nullptr : value, size_t(m_Position - m_Start)});
}

void GfxValueWriter::WriteFloat(FastPropertyName name) {
    static constexpr float kRest[3] = {};
    RecordFloat({0, name});
    WriteBytes(kRest, sizeof kRest);
}

void GfxValueWriter::WriteVector(FastPropertyName name) {
    PropertySource source;
    const Vector4f* value = m_Sheet.ResolveVector(name, source);
    AddPatch(&GfxPatchInfo::vectors, name, source, value);
    WriteBytes(value, sizeof *value);
}

void GfxValueWriter::WriteMatrix(FastPropertyName name, int floatCount) {
    PropertySource source;
    const float* values = m_Sheet.ResolveFloatArray(name, floatCount, source);
    WriteBytes(&floatCount, sizeof floatCount);
    // The arrays of a property sheet move when they grow: a null source makes the replay look them up again.
    AddPatch(&GfxPatchInfo::matrices, name, source, source == kSourceBuiltin ? values : nullptr);
    WriteBytes(values, sizeof(float) * floatCount);
}

void GfxValueWriter::WriteBuffer(FastPropertyName name) {
    PropertySource source;
    const GfxBufferID* buffer = m_Sheet.ResolveBuffer(name, source);
    AddPatch(&GfxPatchInfo::buffers, name, source, buffer);
    WriteBytes(buffer, sizeof *buffer);
}

bool GfxValueWriter::RecordTexEnv(FastPropertyName texture, FastPropertyName matrix, int unit,
                                  TextureDimension dimension) {
    PropertySource source;
    TexEnv* texEnv = ResolveTexEnv(&m_Sheet, texture, dimension, source);
    if (m_Patches && source != kSourceDefault) {
        bool textureChanges = MayChange(source), matrixChanges = textureChanges;
        if (FastPropertyName name = matrix.IsValid() ? matrix : texEnv->matrixPropertyID; name.IsValid()) {
            PropertySource matrixSource;
            int count = 16;
            m_Sheet.ResolveFloatArray(name, count, matrixSource);
            matrixChanges = MayChange(matrixSource);
        }
        if (textureChanges || matrixChanges)
            m_Patches->textures.push_back(
                {texture, matrix, texEnv, dimension, size_t(m_Position - m_Start), textureChanges, matrixChanges});
    }
    TextureStageBinding binding = texEnv->PrepareBinding(unit, matrix, &m_Sheet);
    WriteBytes(&binding, sizeof binding);
    return source != kSourceDefault;
}

void GfxValueWriter::RecordFloat(const FloatPropertyRef& ref) {
    const float* value = &ref.value;
    if (ref.name.IsValid()) {
        PropertySource source;
        value = m_Sheet.ResolveFloat(ref.name, source);
        AddPatch(&GfxPatchInfo::floats, ref.name, source, value);
    }
    WriteBytes(value, sizeof *value);
}

void GfxValueWriter::RecordVector(const VectorPropertyRef& ref) {
    if (ref.name.IsValid()) return WriteVector(ref.name);
    for (const FloatPropertyRef* component : {&ref.x, &ref.y, &ref.z, &ref.w}) RecordFloat(*component);
}
