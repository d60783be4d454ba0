#pragma once
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Objects/PPtr.h"
#include <map>
#include <memory>
#include <string>

class Texture;

/// A shader and the values of its properties: those that are stored, and the sheet of those that are drawn with.
class Material : public NamedObject {
    ENGINE_CLASS(Material, NamedObject, 21)
public:
    Material();
    ~Material() override;

    void BuildProperties(); // the sheet, from what is stored
    ShadeWork::PropertySheet& GetProperties();
    void SetTexture(FastPropertyName name, Texture* texture);
    std::vector<FastPropertyName> GetTextureProperties() const;

    void ResetToDefaults() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;

private:
    /// Files have the names, sorted.
    struct PropertyName {
        static constexpr const char* kTypeName = "FastPropertyName";
        std::string name;
        auto operator<=>(const PropertyName&) const = default;
        template <class Kind> void Transfer(Kind& transfer) { transfer.Transfer(name, "name"); }
    };
    struct TextureSlot {
        static constexpr const char* kTypeName = "UlmarTexEnv";
        PPtr<Texture> texture;
        Vector2f scale = {1, 1}, offset;
        template <class Kind> void Transfer(Kind& transfer);
    };
    struct SavedProperties {
        static constexpr const char* kTypeName = "UlmarPropertySheet";
        std::map<PropertyName, TextureSlot> textures;
        std::map<PropertyName, float> floats;
        std::map<PropertyName, ColorRGBAf> colors;
        template <class Kind> void Transfer(Kind& transfer);
    };

    PPtr<Object> m_Shader;
    std::vector<std::string> m_ShaderKeywords;
    int m_CustomRenderQueue = -1; // the shader's own
    SavedProperties m_SavedProperties;
    std::unique_ptr<ShadeWork::PropertySheet> m_Properties;
};
