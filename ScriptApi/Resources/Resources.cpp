#include "ScriptApi/Resources/Resources.h"

namespace UlmarEngine {
namespace {
Native<Ref<Object>(const String&, const Type*)> loadResource{"UlmarEngine.Resources::Load"};
Native<Array<Ref<Object>>(const Type*)> findObjectsOfTypeAll{"UlmarEngine.Resources::FindObjectsOfTypeAll"};
Native<Ref<Object>(const Type*, const String&)> getBuiltinResource{"UlmarEngine.Resources::GetBuiltinResource"};
} // namespace

Ref<Object> Resources::Load(const String& path, const Type* systemTypeInstance) {
    return loadResource(path, systemTypeInstance);
}
Array<Ref<Object>> Resources::FindObjectsOfTypeAll(const Type* type) { return findObjectsOfTypeAll(type); }
Ref<Object> Resources::GetBuiltinResource(const Type* type, const String& path) {
    return getBuiltinResource(type, path);
}

} // namespace UlmarEngine
