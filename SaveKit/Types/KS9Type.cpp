#include "SaveKit/Types/KS9Type.h"
#include "ScriptApi/Services/Debug.h"

namespace UlmarEngine::SaveKit {

Value KS9Type::Read(KS9Reader&) const {
    Debug::LogError("Save kit: a " + type.name + " can only be loaded into one that exists.");
    return nullptr;
}

void KS9Type::Read(KS9Reader&, const Ref<Component>&) const {
    Debug::LogError("Save kit: a " + type.name + " can't be loaded into a component.");
}

int32_t KS9Type::GetHash(const String& fullName) {
    const std::u16string_view units = fullName.View();
    uint32_t hash = uint32_t(units.size());
    for (size_t i = 0; i + 1 < units.size(); i += 2) {
        hash += units[i];
        hash ^= hash << 16 ^ uint32_t(units[i + 1]) << 11;
        hash += hash >> 11;
    }
    if (units.size() % 2 != 0) {
        hash += units.back();
        hash ^= hash << 11;
        hash += hash >> 17;
    }
    for (const auto& [left, right] : {std::pair(3, 5), {4, 17}, {25, 6}}) { // the final avalanche
        hash ^= hash << left;
        hash += hash >> right;
    }
    return int32_t(hash);
}

} // namespace UlmarEngine::SaveKit
