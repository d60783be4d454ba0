#pragma once
#include "Runtime/Camera/Scene/BaseRenderer.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"

/// Gives a material the values that a renderer has in place of its own, as far as this sub-shader reads them. Set the
/// pass up while it lives: afterwards the material has its own values again, for the other renderers that share it.
///
/// The values are written into the material's sheet, so that looking a value up costs nothing more for the many
/// renderers without any.
class CustomPropertiesScope {
public:
    CustomPropertiesScope(const BaseRenderer& renderer, Material& material, const Shader& shader, int subShaderIndex)
        : m_Material(material) {
        if (renderer.customProperties) Replace(*renderer.customProperties, shader, subShaderIndex);
    }
    ~CustomPropertiesScope() {
        if (!m_Replaced.empty()) Restore();
    }
    CustomPropertiesScope(const CustomPropertiesScope&) = delete;

private:
    struct Value {
        FastPropertyName name;
        int floatCount; // 1 for a float, 4 for a vector, 16 for a matrix
        float floats[16];
    };
    void Replace(const PropertyBlock& block, const Shader& shader, int subShaderIndex);
    void Restore();

    Material& m_Material;
    TempVector<Value> m_Replaced;
};
