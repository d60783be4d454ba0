#include "SaveKit/Types/KS9TypeManager.h"
#include "SaveKit/Settings/KS9GlobalSettings.h"

namespace UlmarEngine::SaveKit {

Dictionary<const Type*, Ref<KS9Type>>& KS9TypeManager::GetTypes() {
    if (!types) KS9GlobalSettings::LoadDefaults();
    if (!types) throw NullReferenceException("The save kit's defaults have no KS9Init, which registers its types.");
    return *types;
}

Ref<KS9Type> KS9TypeManager::GetKS9Type(const Type& type) {
    auto& all = GetTypes();
    if (cachedType && &cachedType->type == &type) return cachedType;
    const Ref<KS9Type>* found = all.Find(&type);
    cachedType = found ? *found : nullptr;
    return !found && type.isEnum ? all[&TypeOf<AnyEnum>()] : cachedType;
}

static Ref<KS9Type> FindType(auto matches) {
    auto& all = KS9TypeManager::GetTypes();
    Ref<KS9Type>& cached = KS9TypeManager::cachedType;
    if (cached && matches(*cached)) return cached;
    for (auto [type, serialiser] : all)
        if (matches(*serialiser)) return cached = serialiser;
    return nullptr;
}

Ref<KS9Type> KS9TypeManager::GetKS9Type(uint8_t key) {
    return FindType([=](const KS9Type& each) { return each.key == key; });
}

Ref<KS9Type> KS9TypeManager::GetKS9Type(int32_t hash) {
    return FindType([=](const KS9Type& each) { return each.hash == hash; });
}

void KS9TypeManager::AddKS9Type(const Ref<KS9Type>& type) {
    GetTypes().Set(&type->type, type);
    if (cachedType && &cachedType->type == &type->type) cachedType = type;
}

} // namespace UlmarEngine::SaveKit
