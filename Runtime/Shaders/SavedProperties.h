#pragma once
#include "Runtime/Core/ThreadID.h"
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Objects/PPtr.h"
#include <cassert>
#include <map>
#include <string>

class Texture;

/// The values of a material as they were authored: colours are in gamma space. Tools fill the maps directly:
///     saved.floats[{"_Cutoff"}] = 0.5f;
struct SavedProperties {
    static constexpr const char* kTypeName = "UlmarPropertySheet";

    /// Kept as text, since files list properties in the order of their names, and the loading thread can't intern them.
    struct Name {
        static constexpr const char* kTypeName = "FastPropertyName";
        std::string text;
        mutable FastPropertyName id = {};

        FastPropertyName GetID() const; // interned on the first call
        bool operator<(const Name& other) const { return text < other.text; }
        template <class Kind> void Transfer(Kind& transfer) { transfer.Transfer(text, "name"); }
    };
    struct TextureSlot {
        static constexpr const char* kTypeName = "UlmarTexEnv";
        PPtr<Texture> texture = PPtr<Texture>(InstanceID(0));
        Vector2f scale = {1, 1}, offset = {};

        template <class Kind> void Transfer(Kind& transfer) {
            transfer.Transfer(texture, "m_Texture");
            transfer.Transfer(scale, "m_Scale");
            transfer.Transfer(offset, "m_Offset");
        }
    };

    std::map<Name, TextureSlot> textures;
    std::map<Name, float> floats;
    std::map<Name, ColorRGBAf> colors; // vectors too

    /// In one of the three maps; null when absent. Compares numbers, and a material has few.
    template <class Map> static auto Find(Map& map, FastPropertyName name) -> decltype(&map.begin()->second) {
        for (auto& [key, value] : map)
            if (key.GetID() == name) return &value;
        return nullptr;
    }

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.SetVersion(2);
        transfer.Transfer(textures, "m_TexEnvs");
        transfer.Transfer(floats, "m_Floats");
        transfer.Transfer(colors, "m_Colors");
    }
};

inline FastPropertyName SavedProperties::Name::GetID() const {
    assert(IsMainThread());
    if (!id.IsValid()) id.Init(text);
    return id;
}
