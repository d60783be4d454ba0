#include "Runtime/Shaders/PropertyBlock.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Settings/ActiveColorSpace.h"
#include <bit>
#include <cassert>
#include <cstring>

void PropertyBlock::AddProperty(FastPropertyName name, const float* values, int rows, int columns, int count) {
    m_Properties.push_back({name, uint8_t(rows), uint8_t(columns), kTexDimNone, count, int(m_Values.size())});
    m_Values.insert(m_Values.end(), values, values + rows * columns * count);
}

void PropertyBlock::AddFloat(FastPropertyName name, float value) { AddProperty(name, &value, 1, 1, 1); }

void PropertyBlock::AddVector(FastPropertyName name, const Vector4f& value) {
    const float values[] = {value.x, value.y, value.z, value.w};
    AddProperty(name, values, 1, 4, 1);
}

void PropertyBlock::AddColor(FastPropertyName name, const ColorRGBAf& color) {
    AddVector(name, std::bit_cast<Vector4f>(GammaToActiveColorSpace(color)));
}

void PropertyBlock::AddMatrix(FastPropertyName name, const Matrix4x4f& matrix) { AddProperty(name, matrix.m, 4, 4, 1); }

static float ToValueBits(TextureID texture) { return std::bit_cast<float>(uint32_t(texture)); }

void PropertyBlock::AddTexture(FastPropertyName name, TextureDimension dimension, TextureID texture) {
    AddFloat(name, ToValueBits(texture));
    m_Properties.back().textureDimension = uint8_t(dimension);
}

/// An entry of one row. Null, with a report, when the name has another shape.
PropertyBlockProperty* PropertyBlock::FindOrAddRow(FastPropertyName name, int columns) {
    for (PropertyBlockProperty& property : m_Properties) {
        if (property.name != name) continue;
        if (property.rows == 1 && property.columns == columns && property.count == 1) return &property;
        ReportError("The material property is different from already stored property.");
        return nullptr;
    }
    static constexpr float kZeros[4] = {};
    AddProperty(name, kZeros, 1, columns, 1);
    return &m_Properties.back();
}

void PropertyBlock::SetVector(FastPropertyName name, const Vector4f& value) {
    if (PropertyBlockProperty* property = FindOrAddRow(name, 4))
        memcpy(&m_Values[property->offset], &value, sizeof value);
}

void PropertyBlock::SetTexture(FastPropertyName name, TextureDimension dimension, TextureID texture) {
    PropertyBlockProperty* property = FindOrAddRow(name, 1);
    if (!property) return;
    property->textureDimension = uint8_t(dimension);
    m_Values[property->offset] = ToValueBits(texture);
}

void PropertyBlock::SetComponent(FastPropertyName name, int columns, int component, float value) {
    assert(component >= 0 && component < columns);
    if (PropertyBlockProperty* property = FindOrAddRow(name, columns)) m_Values[property->offset + component] = value;
}

void PropertyBlock::SetColorComponent(FastPropertyName name, int columns, int component, float value) {
    SetComponent(name, columns, component, GammaComponentToActiveColorSpace(component, value));
}

const float* PropertyBlock::Find(FastPropertyName name, int rows, int columns) const {
    for (const PropertyBlockProperty& property : m_Properties)
        if (property.name == name && property.rows == rows && property.columns == columns)
            return m_Values.data() + property.offset;
    return nullptr;
}

bool PropertyBlock::GetColor(FastPropertyName name, ColorRGBAf& color) const {
    const float* values = GetVector(name);
    if (values) color = ActiveToGammaColorSpace(ColorRGBAf{values[0], values[1], values[2], values[3]});
    return values != nullptr;
}

void PropertyBlock::Clear() {
    m_Properties.clear();
    m_Values.clear();
}
