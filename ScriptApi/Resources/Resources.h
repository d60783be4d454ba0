#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// Finds assets by name.
struct Resources {
    /// From the project's Resources folders: "enemies/orc", without the extension, in any case of letters. The first of
    /// that name and type, or of a game object its component of the type; null when there is none.
    static Ref<Object> Load(const String& path, const Type* systemTypeInstance);
    static Ref<Object> Load(const String& path) { return Load(path, &TypeOf<Object>()); }
    template <class T> static Ref<T> Load(const String& path) { return Ref<T>(Load(path, &TypeOf<T>())); }

    /// Everything of the type that is loaded: assets, inactive and hidden objects too.
    static Array<Ref<Object>> FindObjectsOfTypeAll(const Type* type);

    /// From those that come with the engine: "Arial.ttf".
    static Ref<Object> GetBuiltinResource(const Type* type, const String& path);
    template <class T> static Ref<T> GetBuiltinResource(const String& path) {
        return Ref<T>(GetBuiltinResource(&TypeOf<T>(), path));
    }
};

} // namespace UlmarEngine
