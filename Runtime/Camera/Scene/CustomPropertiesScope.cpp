#include "Runtime/Camera/Scene/CustomPropertiesScope.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/PropertyBlock.h"

using ShadeWork::PropertySheet;

static const float* Get(const PropertySheet& sheet, FastPropertyName name, int floatCount) {
    ShadeWork::PropertySource source;
    if (floatCount == 1) return sheet.ResolveFloat(name, source);
    if (floatCount == 4) return &sheet.ResolveVector(name, source)->x;
    return sheet.ResolveFloatArray(name, floatCount, source);
}

static void Set(PropertySheet& sheet, FastPropertyName name, int floatCount, const float* floats) {
    if (floatCount == 1) return sheet.SetFloat(name, floats[0]);
    if (floatCount == 4) return sheet.SetVector(name, {floats[0], floats[1], floats[2], floats[3]});
    sheet.SetFloatArray(name, floatCount, floats);
}

void CustomPropertiesScope::Replace(const PropertyBlock& block, const Shader& shader, int subShaderIndex) {
    const ShadeWork::RuntimeShader* runtime = shader.GetRuntimeShader();
    PropertySheet* sheet = m_Material.GetProperties();
    if (!sheet || !runtime || size_t(subShaderIndex) >= runtime->subShaders.size()) return;
    const ShadeWork::SubShader& subShader = runtime->GetSubShader(subShaderIndex);
    const MaterialPropertyBlock view = block.GetView();
    for (const PropertyBlockProperty& property : view.properties) {
        const int floatCount = property.rows * property.columns;
        const bool hasKnownShape = floatCount == 1 || floatCount == 4 || floatCount == 16;
        if (property.textureDimension || !hasKnownShape || !subShader.ReferencesProperty(property.name)) continue;
        Value& own = m_Replaced.emplace_back(property.name, floatCount);
        std::copy_n(Get(*sheet, property.name, floatCount), floatCount, own.floats);
        Set(*sheet, property.name, floatCount, &view.values[size_t(property.offset)]);
    }
    if (!m_Replaced.empty()) m_Material.UpdateCachedShaderState();
}

void CustomPropertiesScope::Restore() {
    for (auto own = m_Replaced.rbegin(); own != m_Replaced.rend(); ++own) // reversed: a block may repeat a name
        Set(*m_Material.GetProperties(), own->name, own->floatCount, own->floats);
    m_Material.UpdateCachedShaderState();
}
