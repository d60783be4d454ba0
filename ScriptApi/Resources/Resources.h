#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// Finds assets by name.
struct Resources {
    /// Loads an asset from the project's Resources folders, by its path without extension: "enemies/orc". Case is
    /// ignored. Returns the first asset of that name and type, or a game object's component of that type; null if there
    /// is none.
    static Ref<Object> Load(const String& path, const Type* systemTypeInstance);
    static Ref<Object> Load(const String& path) { return Load(path, &TypeOf<Object>()); }
    template <class T> static Ref<T> Load(const String& path) { return Ref<T>(Load(path, &TypeOf<T>())); }

    /// All loaded objects of the type, including assets and inactive or hidden objects.
    static Array<Ref<Object>> FindObjectsOfTypeAll(const Type* type);

    /// Loads an asset that comes with the engine, such as "Arial.ttf".
    static Ref<Object> GetBuiltinResource(const Type* type, const String& path);
    template <class T> static Ref<T> GetBuiltinResource(const String& path) {
        return Ref<T>(GetBuiltinResource(&TypeOf<T>(), path));
    }
};

} // namespace UlmarEngine
