#include "Runtime/GfxDevice/Programs/GpuProgramParameters.h"
#include "Runtime/GfxDevice/Programs/GfxValueWriter.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include <algorithm>
#include <cassert>

static constexpr int kVectorBytes = sizeof(Vector4f);
static constexpr int kMatrixBytes = sizeof(int32_t) + sizeof(Matrix4x4f);

void PropertyUsage::Add(FastPropertyName name, int bytes) {
    if (name.IsBuiltin()) return;
    auto place = std::lower_bound(names.begin(), names.end(), name);
    if (place != names.end() && *place == name) return;
    names.insert(place, name);
    byteCount += bytes;
}

FastPropertyName GpuProgramParameters::GetConstantBufferName(int index) const {
    return index < 0 ? FastPropertyName() : constantBuffers[index].name;
}

void GpuProgramParameters::AddValue(const ValueParameter& parameter, int constantBufferIndex, int bytes,
                                    PropertyUsage* usage) {
    (constantBufferIndex < 0 ? m_Values : constantBuffers[constantBufferIndex].values).push_back(parameter);
    m_ValueBufferSize += bytes;
    m_State = kDirty;
    if (usage) usage->Add(parameter.name, bytes);
}

void GpuProgramParameters::AddVectorParam(int location, ShaderParamType type, int dimension, const char* name,
                                          int constantBufferIndex, PropertyUsage* usage) {
    if (FindBuiltinScaleParam(name)) {
        m_BuiltinBindings.scale = {location, 1, int16_t(dimension), GetConstantBufferName(constantBufferIndex)};
        return;
    }
    AddValue({FastPropertyName(name), location, 1, type, 1, uint8_t(dimension)}, constantBufferIndex, kVectorBytes,
             usage);
}

void GpuProgramParameters::AddMatrixParam(int location, ShaderParamType type, const char* name, int rows, int columns,
                                          int constantBufferIndex, PropertyUsage* usage) {
    if (int index; FindBuiltinInstanceMatrixParam(name, index)) {
        m_BuiltinBindings.matrices[index] = {location, int16_t(rows), int16_t(columns),
                                             GetConstantBufferName(constantBufferIndex)};
        return;
    }
    AddValue({FastPropertyName(name), location, 1, type, uint8_t(rows), uint8_t(columns)}, constantBufferIndex,
             kMatrixBytes, usage);
}

void GpuProgramParameters::AddTextureParam(int unit, int samplerUnit, const char* name, TextureDimension dimension,
                                           PropertyUsage* usage) {
    m_Textures.push_back({FastPropertyName(name), unit, samplerUnit, dimension});
    m_ValueBufferSize += sizeof(TextureStageBinding);
    m_State = kDirty;
    if (usage) usage->Add(m_Textures.back().name, sizeof(TextureStageBinding));
}

void GpuProgramParameters::AddBufferParam(int location, const char* name, PropertyUsage* usage) {
    m_Buffers.push_back({FastPropertyName(name), location});
    m_ValueBufferSize += sizeof(GfxBufferID);
    if (usage) usage->Add(m_Buffers.back().name, sizeof(GfxBufferID));
}

void GpuProgramParameters::MakeReady() {
    if (m_State == kDirty) {
        auto byName = [](const auto& a, const auto& b) { return a.name < b.name; };
        m_Index.clear();
        for (int i = -1; i < int(constantBuffers.size()); ++i) {
            auto& values = i < 0 ? m_Values : constantBuffers[i].values;
            std::sort(values.begin(), values.end(), byName);
            for (size_t j = 0; j < values.size(); ++j) m_Index.push_back({values[j].name, int16_t(i), uint16_t(j)});
        }
        std::sort(m_Index.begin(), m_Index.end(), byName);
    }
    m_State = kReady;
}

void GpuProgramParameters::TakeLayoutOf(const GpuProgramParameters& other) {
    EnsureReady();
    const GpuProgramParameters own = *this;
    const BuiltinBindings bindings = m_BuiltinBindings;
    *this = other;
    m_BuiltinBindings = bindings;
    for (int i = -1; i < int(constantBuffers.size()); ++i)
        for (ValueParameter& value : i < 0 ? m_Values : constantBuffers[i].values) {
            const ValueParameter* found = own.FindValueParam(value.name);
            value.location = found ? found->location : -1;
        }
    for (TextureParameter& texture : m_Textures) {
        const TextureParameter* found = own.FindTextureParam(texture.name, texture.dimension);
        texture.unit = found ? found->unit : -1;
    }
}

const GpuProgramParameters::ValueParameter* GpuProgramParameters::FindValueParam(FastPropertyName name,
                                                                                 int* constantBufferIndex) const {
    assert(m_State != kDirty);
    auto entry = std::lower_bound(m_Index.begin(), m_Index.end(), name,
                                  [](const IndexEntry& entry, FastPropertyName name) { return entry.name < name; });
    if (entry == m_Index.end() || entry->name != name) return nullptr;
    if (constantBufferIndex) *constantBufferIndex = entry->constantBuffer;
    return &(entry->constantBuffer < 0 ? m_Values : constantBuffers[entry->constantBuffer].values)[entry->parameter];
}

const GpuProgramParameters::TextureParameter* GpuProgramParameters::FindTextureParam(FastPropertyName name,
                                                                                     TextureDimension dimension) const {
    assert(m_State != kDirty);
    for (const TextureParameter& texture : m_Textures)
        if (texture.name == name && texture.dimension == dimension) return &texture;
    return nullptr;
}

uint8_t* GpuProgramParameters::PrepareValues(const ShadeWork::PropertySheet* sheet, uint8_t* buffer,
                                             const uint8_t* bufferStart, GfxPatchInfo* patches, bool* failed) {
    EnsureReady();
    if (!sheet) sheet = &ShadeWork::GetGlobalPropertySheet();
    GfxValueWriter writer(*sheet, buffer, bufferStart, patches);
    auto write = [&](const auto& values) {
        for (const ValueParameter& value : values) {
            if (value.rows != 1 || value.arraySize > 1)
                writer.WriteMatrix(value.name, std::max(value.arraySize * value.rows * value.columns, 16));
            else if (value.columns == 1)
                writer.WriteFloat(value.name);
            else
                writer.WriteVector(value.name);
        }
    };
    write(m_Values);
    for (const ConstantBuffer& constants : constantBuffers) write(constants.values);
    for (const TextureParameter& texture : m_Textures)
        if (!writer.RecordTexEnv(texture.name, {}, texture.unit, texture.dimension) && failed) *failed = true;
    for (const BufferParameter& parameter : m_Buffers) writer.WriteBuffer(parameter.name);
    return writer.GetPosition();
}
