#include "Runtime/GfxDevice/Programs/BuiltinShaderParams.h"

namespace {
struct Alias {
    std::string_view name;
    int index;
};
constexpr Alias kVectorAliases[] = {
    {"glstate_light0_diffuse", BuiltinVector("ulmar_LightColor0")},
    {"glstate_light1_diffuse", BuiltinVector("ulmar_LightColor1")},
    {"glstate_light2_diffuse", BuiltinVector("ulmar_LightColor2")},
    {"glstate_light3_diffuse", BuiltinVector("ulmar_LightColor3")},
    {"glstate_light0_position", BuiltinVector("ulmar_LightPosition0")},
    {"glstate_light1_position", BuiltinVector("ulmar_LightPosition1")},
    {"glstate_light2_position", BuiltinVector("ulmar_LightPosition2")},
    {"glstate_light3_position", BuiltinVector("ulmar_LightPosition3")},
    {"glstate_light0_attenuation", BuiltinVector("ulmar_LightAtten0")},
    {"glstate_light1_attenuation", BuiltinVector("ulmar_LightAtten1")},
    {"glstate_light2_attenuation", BuiltinVector("ulmar_LightAtten2")},
    {"glstate_light3_attenuation", BuiltinVector("ulmar_LightAtten3")},
    {"glstate_light0_spotDirection", BuiltinVector("ulmar_SpotDirection0")},
    {"glstate_light1_spotDirection", BuiltinVector("ulmar_SpotDirection1")},
    {"glstate_light2_spotDirection", BuiltinVector("ulmar_SpotDirection2")},
    {"glstate_light3_spotDirection", BuiltinVector("ulmar_SpotDirection3")},
};
constexpr Alias kMatrixAliases[] = {
    {"ulmar_World2Shadow", BuiltinMatrix("_World2Shadow")},   {"ulmar_World2Shadow0", BuiltinMatrix("_World2Shadow")},
    {"ulmar_World2Shadow1", BuiltinMatrix("_World2Shadow1")}, {"ulmar_World2Shadow2", BuiltinMatrix("_World2Shadow2")},
    {"ulmar_World2Shadow3", BuiltinMatrix("_World2Shadow3")},
};

template <size_t count> bool Find(const char* const (&names)[count], std::string_view name, int& index) {
    for (size_t i = 0; i < count; ++i)
        if (names[i] == name) {
            index = int(i);
            return true;
        }
    return false;
}
template <size_t count> bool Find(const Alias (&aliases)[count], std::string_view name, int& index) {
    for (const Alias& alias : aliases)
        if (alias.name == name) {
            index = alias.index;
            return true;
        }
    return false;
}
} // namespace

bool FindBuiltinVectorParam(std::string_view name, int& index) {
    return Find(kBuiltinVectorNames, name, index) || Find(kVectorAliases, name, index);
}
bool FindBuiltinMatrixParam(std::string_view name, int& index) {
    return Find(kBuiltinMatrixNames, name, index) || Find(kMatrixAliases, name, index);
}
bool FindBuiltinTexEnvParam(std::string_view name, int& index) { return Find(kBuiltinTextureNames, name, index); }
bool FindBuiltinInstanceMatrixParam(std::string_view name, int& index) {
    return Find(kBuiltinInstanceMatrixNames, name, index);
}
