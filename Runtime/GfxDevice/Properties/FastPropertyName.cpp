#include "Runtime/GfxDevice/Properties/FastPropertyName.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/Programs/BuiltinShaderParams.h"
#include "Runtime/GfxDevice/Properties/StaticShaderName.h"
#include <map>
#include <mutex>
#include <string>

static std::mutex s_Mutex; // guards s_Names and s_OrdinaryNames
static std::map<std::string, int, std::less<>> s_Names;
static Vector<const char*, MemLabel::Shader> s_OrdinaryNames; // by index; null for names that were cleaned up

void FastPropertyName::Init(std::string_view name) {
    const std::lock_guard lock(s_Mutex);
    auto place = s_Names.lower_bound(name);
    if (place != s_Names.end() && place->first == name) {
        index = place->second;
        return;
    }
    int builtin;
    if (FindBuiltinVectorParam(name, builtin))
        index = int(kBuiltinVector | builtin);
    else if (FindBuiltinMatrixParam(name, builtin))
        index = int(kBuiltinMatrix | builtin);
    else if (FindBuiltinTexEnvParam(name, builtin))
        index = int(kBuiltinTexture | builtin);
    else
        index = int(s_OrdinaryNames.size());
    place = s_Names.emplace_hint(place, name, index);
    if (!IsBuiltin()) s_OrdinaryNames.push_back(place->first.c_str());
}

const char* FastPropertyName::GetName() const {
    switch (GetTag()) {
    case kBuiltinVector: return GetBuiltinVectorParamName(GetBuiltinIndex());
    case kBuiltinMatrix: return GetBuiltinMatrixParamName(GetBuiltinIndex());
    case kBuiltinTexture: return GetBuiltinTexEnvParamName(GetBuiltinIndex());
    case kOrdinary: break;
    }
    const std::lock_guard lock(s_Mutex);
    bool isKnown = IsValid() && size_t(index) < s_OrdinaryNames.size() && s_OrdinaryNames[index];
    return isKnown ? s_OrdinaryNames[index] : "<noninit>";
}

uint32_t FastPropertyName::HashName(std::string_view name) { return CRC32(name.data(), name.size()) & 0x0FFFFFFF; }

FastPropertyName FastPropertyName::FindByHash(uint32_t hash) {
    const std::lock_guard lock(s_Mutex);
    FastPropertyName found;
    for (const auto& [name, index] : s_Names)
        if (HashName(name) == hash) found.index = index;
    return found;
}

void FastPropertyName::CleanupNames() {
    const std::lock_guard lock(s_Mutex);
    s_OrdinaryNames.assign(s_OrdinaryNames.size(), nullptr);
    s_Names.clear();
    ++gShaderNameGeneration;
}
