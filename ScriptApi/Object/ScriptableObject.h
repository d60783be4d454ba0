#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// The base of script data that lives without a game object, in memory or as an asset.
class ScriptableObject : public Object {
public:
    static void Describe(Description<ScriptableObject>& type);
    static Ref<ScriptableObject> CreateInstance(const String& className);
    static Ref<ScriptableObject> CreateInstance(const Type* type) { return CreateInstanceFromType(type); }
    static Ref<ScriptableObject> CreateInstanceFromType(const Type* type);
    template <class T> static Ref<T> CreateInstance() { return Ref<T>(CreateInstanceFromType(&TypeOf<T>())); }
    void MadeByScript(); ///< New<T>() works, too, but logs a hint to use CreateInstance
};

} // namespace UlmarEngine
