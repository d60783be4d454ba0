#pragma once
#include <cstddef>
#include <string_view>

// Names of shader parameters whose values the device keeps. Code gets their indices by name, as in
// BuiltinVector("_Time"), at compile time: a misspelt name doesn't compile.

// clang-format off
inline constexpr const char* kBuiltinVectorNames[] = {
    "ulmar_LightColor0", "ulmar_LightColor1", "ulmar_LightColor2", "ulmar_LightColor3",
    "ulmar_LightColor4", "ulmar_LightColor5", "ulmar_LightColor6", "ulmar_LightColor7",
    "ulmar_LightPosition0", "ulmar_LightPosition1", "ulmar_LightPosition2", "ulmar_LightPosition3",
    "ulmar_LightPosition4", "ulmar_LightPosition5", "ulmar_LightPosition6", "ulmar_LightPosition7",
    "ulmar_SpotDirection0", "ulmar_SpotDirection1", "ulmar_SpotDirection2", "ulmar_SpotDirection3",
    "ulmar_SpotDirection4", "ulmar_SpotDirection5", "ulmar_SpotDirection6", "ulmar_SpotDirection7",
    "ulmar_LightAtten0", "ulmar_LightAtten1", "ulmar_LightAtten2", "ulmar_LightAtten3",
    "ulmar_LightAtten4", "ulmar_LightAtten5", "ulmar_LightAtten6", "ulmar_LightAtten7",
    "glstate_lightmodel_ambient",
    "_WorldSpaceLightPos0", "_LightColor0", "_WorldSpaceCameraPos", "_ProjectionParams", "_ScreenParams",
    "_ZBufferParams", "_LightPositionRange", "ulmar_Ambient", "ulmar_LightmapFade",
    "_ShadowOffsets0", "_ShadowOffsets1", "_ShadowOffsets2", "_ShadowOffsets3",
    "_LightShadowData", "ulmar_LightShadowBias", "_LightSplitsNear", "_LightSplitsFar",
    "ulmar_ShadowSplitSpheres0", "ulmar_ShadowSplitSpheres1", "ulmar_ShadowSplitSpheres2", "ulmar_ShadowSplitSpheres3",
    "ulmar_ShadowSplitSqRadii", "ulmar_ShadowFadeCenterAndType",
    "ulmar_SHAr", "ulmar_SHAg", "ulmar_SHAb", "ulmar_SHBr", "ulmar_SHBg", "ulmar_SHBb", "ulmar_SHC",
    "_Time", "_SinTime", "_CosTime", "_PiTime", "ulmar_DeltaTime",
    "ulmar_4LightPosX0", "ulmar_4LightPosY0", "ulmar_4LightPosZ0", "ulmar_4LightAtten0", "ulmar_LightmapST",
    "ulmar_FogStart", "ulmar_FogEnd", "ulmar_FogDensity", "ulmar_FogColor",
    "ulmar_ColorSpaceGrey", "ulmar_NPOTScale",
    "ulmar_CameraWorldClipPlanes0", "ulmar_CameraWorldClipPlanes1", "ulmar_CameraWorldClipPlanes2",
    "ulmar_CameraWorldClipPlanes3", "ulmar_CameraWorldClipPlanes4", "ulmar_CameraWorldClipPlanes5",
    "white_TexelSize", "black_TexelSize", "red_TexelSize", "gray_TexelSize", "grey_TexelSize",
    "grayscaleRamp_TexelSize", "greyscaleRamp_TexelSize", "bump_TexelSize", "lightmap_TexelSize",
    "ulmar_Lightmap_TexelSize", "ulmar_LightmapInd_TexelSize", "ulmar_LightmapThird_TexelSize",
    "_LightTextureB0_TexelSize", "_GUIClipTexture_TexelSize", "_DitherMaskLOD_TexelSize",
    "ulmar_RandomRotation16_TexelSize",
    "_glesFFColor",
    "_glesTextureEnvColor0", "_glesTextureEnvColor1", "_glesTextureEnvColor2", "_glesTextureEnvColor3",
    "_glesTextureEnvColor4", "_glesTextureEnvColor5", "_glesTextureEnvColor6", "_glesTextureEnvColor7",
    "_glesFrontMaterial.emission", "_glesFrontMaterial.ambient", "_glesFrontMaterial.diffuse",
    "_glesFrontMaterial.specular", "_glesFrontMaterial.shininess",
    "_glesAlphaTestReference", "_glesFogColor", "_glesFogParams",
};
inline constexpr const char* kBuiltinMatrixNames[] = {
    "ulmar_MatrixV", "glstate_matrix_projection", "ulmar_MatrixVP", "_WorldToCamera", "_CameraToWorld",
    "_World2Shadow", "_World2Shadow1", "_World2Shadow2", "_World2Shadow3", "ulmar_LightmapMatrix",
    "_Projector", "_ProjectorDistance", "_ProjectorClip", "_GUIClipTextureMatrix", "_LightMatrix0",
};
inline constexpr const char* kBuiltinTextureNames[] = {
    "white", "black", "red", "gray", "grey", "grayscaleRamp", "greyscaleRamp", "bump", "lightmap",
    "ulmar_Lightmap", "ulmar_LightmapInd", "ulmar_LightmapThird", "_DitherMaskLOD", "ulmar_RandomRotation16",
};
inline constexpr const char* kBuiltinInstanceMatrixNames[] = { // computed for each draw call
    "glstate_matrix_mvp", "glstate_matrix_modelview0", "_Object2World", "_World2Object",
    "glstate_matrix_transpose_modelview0", "glstate_matrix_invtrans_modelview0",
    "glstate_matrix_texture0", "glstate_matrix_texture1", "glstate_matrix_texture2", "glstate_matrix_texture3",
    "glstate_matrix_texture4", "glstate_matrix_texture5", "glstate_matrix_texture6", "glstate_matrix_texture7",
    "_glesNormalMatrix",
};
// clang-format on

constexpr int kBuiltinVectorCount = std::size(kBuiltinVectorNames);
constexpr int kBuiltinMatrixCount = std::size(kBuiltinMatrixNames);
constexpr int kBuiltinTextureCount = std::size(kBuiltinTextureNames);
constexpr int kBuiltinInstanceMatrixCount = std::size(kBuiltinInstanceMatrixNames);

template <size_t count> consteval int IndexOfBuiltin(const char* const (&names)[count], std::string_view name) {
    for (size_t i = 0; i < count; ++i)
        if (names[i] == name) return int(i);
    throw "no such built-in parameter";
}
consteval int BuiltinVector(std::string_view name) { return IndexOfBuiltin(kBuiltinVectorNames, name); }
consteval int BuiltinMatrix(std::string_view name) { return IndexOfBuiltin(kBuiltinMatrixNames, name); }
consteval int BuiltinTexture(std::string_view name) { return IndexOfBuiltin(kBuiltinTextureNames, name); }
consteval int BuiltinInstanceMatrix(std::string_view name) { return IndexOfBuiltin(kBuiltinInstanceMatrixNames, name); }

// Look up names from shader text, which may also be older aliases. They return false, and leave the index unchanged,
// for unknown names.
bool FindBuiltinVectorParam(std::string_view name, int& index);
bool FindBuiltinMatrixParam(std::string_view name, int& index);
bool FindBuiltinTexEnvParam(std::string_view name, int& index);
bool FindBuiltinInstanceMatrixParam(std::string_view name, int& index);
constexpr bool FindBuiltinScaleParam(std::string_view name) { return name == "ulmar_Scale"; } // see SetInverseScale

constexpr const char* GetBuiltinVectorParamName(int index) { return kBuiltinVectorNames[index]; }
constexpr const char* GetBuiltinMatrixParamName(int index) { return kBuiltinMatrixNames[index]; }
constexpr const char* GetBuiltinTexEnvParamName(int index) { return kBuiltinTextureNames[index]; }
constexpr const char* GetBuiltinInstanceMatrixParamName(int index) { return kBuiltinInstanceMatrixNames[index]; }
