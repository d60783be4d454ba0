#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/MaterialPropertyBlock.h"
#include "Runtime/Math/Vector4.h"

struct Matrix4x4f;

/// Values that one renderer or one draw has in place of its material's: a flat list of descriptors and one buffer of
/// floats, cheap to fill, copy and hash. GetView gives what GfxDevice::SetMaterialProperties takes.
///
/// Add... appends, even when the name is there already. Set... replaces the first entry of that name, or reports that
/// it has another shape. Colours go in and come out in gamma space. A float and a texture have the same shape.
class PropertyBlock : public Labeled<MemLabel::Shader> {
public:
    void AddProperty(FastPropertyName name, const float* values, int rows, int columns, int count);
    void AddFloat(FastPropertyName name, float value);
    void AddVector(FastPropertyName name, const Vector4f& value);
    void AddColor(FastPropertyName name, const ColorRGBAf& color);
    void AddMatrix(FastPropertyName name, const Matrix4x4f& matrix);
    void AddTexture(FastPropertyName name, TextureDimension dimension, TextureID texture);

    void SetFloat(FastPropertyName name, float value) { SetComponent(name, 1, 0, value); }
    void SetVector(FastPropertyName name, const Vector4f& value);
    void SetTexture(FastPropertyName name, TextureDimension dimension, TextureID texture);
    /// The other components of a new entry are 0.
    void SetComponent(FastPropertyName name, int columns, int component, float value);
    void SetColorComponent(FastPropertyName name, int columns, int component, float value);

    // The first entry of that name and shape; null or false when there is none.
    const float* Find(FastPropertyName name, int rows, int columns) const;
    const float* GetFloat(FastPropertyName name) const { return Find(name, 1, 1); }
    const float* GetVector(FastPropertyName name) const { return Find(name, 1, 4); }
    bool GetColor(FastPropertyName name, ColorRGBAf& color) const;

    bool IsEmpty() const { return m_Properties.empty(); }
    void Clear(); // keeps its memory
    MaterialPropertyBlock GetView() const { return {m_Properties, m_Values}; }

private:
    PropertyBlockProperty* FindOrAddRow(FastPropertyName name, int columns);

    Vector<PropertyBlockProperty, MemLabel::DynamicArray> m_Properties;
    Vector<float, MemLabel::DynamicArray> m_Values;
};
