#include "Runtime/GfxDevice/metal/Programs/FogMTL.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/GfxDevice/metal/Geometry/VertexDescriptorsMTL.h"

static bool InsertBefore(std::string& source, std::string_view landmark, std::string_view text, size_t start = 0) {
    const size_t position = source.find(landmark, start);
    if (position != source.npos) source.insert(position, text);
    return position != source.npos;
}

static bool AddFogParameter(std::string& source, int buffer) {
    return InsertBefore(source, "constant xlatMtlShaderUniform& _mtl_u [[buffer(0)]]",
                        FormatString("constant metalFogStruct& _mtl_fog [[buffer(%d)]], ", buffer));
}

static bool AddFogVarToStruct(std::string& source, std::string_view opening) {
    return InsertBefore(source, "};", "  half fogVar;\n", source.find(opening));
}

static const char* GetFogFactorStatements(FogMode mode) {
    switch (mode) {
    case kFogLinear:
        return "  _mtl_o.fogVar = saturate (_mtl_fog.fogParams.z * _mtl_o.gl_Position.z + _mtl_fog.fogParams.w);\n";
    case kFogExp:
        return "  float _patchFog = _mtl_fog.fogParams.y * _mtl_o.gl_Position.z;\n"
               "  _mtl_o.fogVar = saturate (exp2(-_patchFog));\n";
    case kFogExp2:
        return "  float _patchFog = _mtl_fog.fogParams.x * _mtl_o.gl_Position.z;\n"
               "  _patchFog = _patchFog * _patchFog;\n"
               "  _mtl_o.fogVar = saturate (exp2(-_patchFog));\n";
    default: return "";
    }
}

bool PatchVertexShaderForFog(std::string& source, FogMode mode) {
    return InsertBefore(source, "vertex xlatMtlShaderOutput", "struct metalFogStruct { float4 fogParams; };\n") &&
           AddFogParameter(source, kVertexFogBufferMTL) && AddFogVarToStruct(source, "struct xlatMtlShaderOutput {") &&
           source.find("float4 gl_Position [[position]]") != source.npos &&
           InsertBefore(source, "return _mtl_o;", GetFogFactorStatements(mode));
}

bool PatchFragmentShaderForFog(std::string& source) {
    return InsertBefore(source, "fragment xlatMtlShaderOutput", "struct metalFogStruct { half4 fogColor; };\n") &&
           AddFogParameter(source, kFragmentFogBufferMTL) && AddFogVarToStruct(source, "struct xlatMtlShaderInput {") &&
           source.find("half4 _glesFragData_0 [[color(0)]]") != source.npos &&
           InsertBefore(source, "return _mtl_o;",
                        "  _mtl_o._glesFragData_0.rgb = mix (_mtl_fog.fogColor.rgb, _mtl_o._glesFragData_0.rgb, "
                        "_mtl_i.fogVar);\n");
}
