#include "Runtime/Core/Text/Replace.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/Programs/FixedFunctionText.h"

static constexpr char kMaterialDeclarations[] = R"(struct LightModelParameters {
    vec4 ambient;
};
struct MaterialParameters {
    vec4 emission;
    vec4 ambient;
    vec4 diffuse;
    vec4 specular;
    float shininess;
};
uniform LightModelParameters _glesLightModel;
uniform MaterialParameters _glesFrontMaterial;
)";

static constexpr char kLightDeclaration[] = R"(struct LightSourceParameters {
    vec4 diffuse;
    vec4 position;
    vec3 spotDirection;
    vec4 atten;
};
uniform vec4 glstate_lightmodel_ambient;
)";

// DIFFUSE and SPECULAR are placeholders: WriteLightDeclarations replaces them to suit the material.
static constexpr char kLightFunctions[] = R"(
vec3 direction(vec4 from, vec4 to)
{
    return (to.xyz * from.w - from.xyz * to.w);
}

vec3 computeLighting(LightSourceParameters light, vec3 dirToLight, vec3 eyeNormal, vec4 vertexColor)
{
    float NdotL = max(dot(eyeNormal, dirToLight), 0.0);
    vec3 color = NdotL * DIFFUSE.rgb * light.diffuse.rgb;
SPECULAR    return color;
}

vec3 computeDirLight(LightSourceParameters light, vec3 eyeNormal, vec4 vertexColor)
{
    vec3 dirToLight = light.position.xyz;
    return clamp(computeLighting(light, dirToLight, eyeNormal, vertexColor), 0.0, 1.0);
}

vec3 computePointLight(LightSourceParameters light, vec4 eyePosition, vec3 eyeNormal, vec4 vertexColor)
{
    vec3 dirToLight = direction(eyePosition, light.position);
    float distSqr = dot(dirToLight, dirToLight);
    float att = 1.0 / (1.0 + light.atten.z * distSqr);
    dirToLight *= inversesqrt(distSqr);
    return clamp(att * computeLighting(light, dirToLight, eyeNormal, vertexColor), 0.0, 1.0);
}

vec3 computeSpotLight(LightSourceParameters light, vec4 eyePosition, vec3 eyeNormal, vec4 vertexColor)
{
    vec3 dirToLight = direction(eyePosition, light.position);
    float distSqr = dot(dirToLight, dirToLight);
    float att = 1.0 / (1.0 + light.atten.z * distSqr);
    dirToLight *= inversesqrt(distSqr);
    float rho = max(dot(dirToLight, light.spotDirection), 0.0);
    float spotAtt = (rho - light.atten.x) * light.atten.y;
    spotAtt = clamp(spotAtt, 0.0, 1.0);
    return clamp(att * spotAtt * computeLighting(light, dirToLight, eyeNormal, vertexColor), 0.0, 1.0);
}
)";

static constexpr char kSpecular[] = "    if (NdotL > 0.0)\n"
                                    "    {\n"
                                    "        vec3 h = normalize(dirToLight + vec3(0.0, 0.0, 1.0));\n"
                                    "\t\tfloat HdotN = max(dot(eyeNormal, h), 0.0);\n"
                                    "        color += pow(HdotN, _glesFrontMaterial.shininess) * "
                                    "_glesFrontMaterial.specular.rgb * light.diffuse.rgb;\n"
                                    "    }\n";

static const char* GetDiffuse(const FixedFunctionState& state) {
    return state.Has(FixedFunctionState::kColorIsAmbientAndDiffuse) ? "vertexColor" : "_glesFrontMaterial.diffuse";
}

/// Declares matrices, inside of a uniform block on devices that use uniform buffers.
template <class Write> static void WriteMatrices(std::string& text, const char* blockName, Write write) {
    bool inBlock = gGraphicsCaps.useUniformBuffers;
    if (inBlock) Append(text, "uniform ", blockName, " {\n");
    write(inBlock ? " highp mat4 " : "uniform highp mat4 ");
    if (inBlock) text += "};\n";
}

static void WriteVertexDeclarations(std::string& text, const FixedFunctionState& state, bool modern) {
    const char *in = modern ? "in " : "attribute ", *out = modern ? "out " : "varying ";
    WriteMatrices(text, kTransformBlockName, [&](const char* matrix) {
        Append(text, "    ", matrix, "glstate_matrix_mvp;\n");
        if (state.NeedsEyePosition()) Append(text, "    ", matrix, "glstate_matrix_modelview0;\n");
        if (state.UsesTexGen(kTexGenSphereMap)) Append(text, "    ", matrix, "glstate_matrix_invtrans_modelview0;\n");
    });
    Append(text, in, "highp vec4 _glesVertex;\n", in, "mediump vec3 _glesNormal;\n");
    if (state.Has(FixedFunctionState::kConstantColor))
        text += "uniform lowp vec4 _glesFFColor;\n";
    else
        Append(text, in, "lowp vec4 _glesColor;\n");
    Append(text, out, "lowp vec4 v_color;\n");
    if (state.fogMode > 0) {
        text += "uniform highp vec4 _glesFogParams;\nuniform lowp vec4 _glesFogColor;\n";
        Append(text, out, "lowp vec4 _glesFogColorPreMul;\n", out, "lowp vec4 _glesFogVar;\n");
    }
    for (int i = 0; i < state.stageCount; ++i) {
        Append(text, in, state.HasTextureMatrix(i) ? "highp" : "mediump", " vec4 _glesMultiTexCoord", i, ";\n");
        Append(text, out, GetTexCoordVarying(state, i), i, ";\n");
    }
    constexpr uint32_t kAnyTextureMatrix = 0x55555555; // the low bit of each stage's two
    if (state.textureMatrixModes & kAnyTextureMatrix)
        WriteMatrices(text, kUVTransformBlockName, [&](const char* matrix) {
            for (int i = 0; i < state.stageCount; ++i)
                if (state.HasTextureMatrix(i)) Append(text, matrix, "glstate_matrix_texture", i, ";\n");
        });
}

static void WriteLightDeclarations(std::string& text, const FixedFunctionState& state) {
    text += kMaterialDeclarations;
    if (!state.lightCount) return;
    text += kLightDeclaration;
    for (int i = 0; i < kMaxProgramLights; ++i)
        for (const char* name : {"ulmar_LightColor", "ulmar_LightPosition", "ulmar_SpotDirection", "ulmar_LightAtten"})
            Append(text, "uniform vec4 ", name, i, ";\n");
    text += "uniform mat3 _glesNormalMatrix;\n";

    std::string functions = kLightFunctions;
    ReplaceAll(functions, "DIFFUSE", GetDiffuse(state));
    ReplaceAll(functions, "SPECULAR", state.Has(FixedFunctionState::kSeparateSpecular) ? kSpecular : "");
    text += functions;
}

static void WriteTextureCoordinates(std::string& text, const FixedFunctionState& state, int i) {
    std::string name = "v_texCoord" + std::to_string(i), source = "_glesMultiTexCoord" + std::to_string(i);
    std::string matrix = "glstate_matrix_texture" + std::to_string(i);
    if (state.IsCube(i)) {
        if (state.HasTextureMatrix(i))
            Append(text, "    ", name, " = vec3(", matrix, " * ", source, ");\n");
        else
            Append(text, "    ", name, " = ", source, ".xyz;\n");
        if (state.texGenModes[i] == kTexGenCubeReflect)
            Append(text, "{\n    vec3 n = ", name, ".xyz;\n    ", name,
                   " = reflect(eyePosition.xyz * eyePosition.w, n);\n}\n");
    } else if (state.texGenModes[i] == kTexGenSphereMap) {
        Append(text, "{\n    vec3 n = vec3(glstate_matrix_invtrans_modelview0 * ", source, ");\n");
        text += "    vec3 refl = reflect(normalize(eyePosition.xyz), normalize(n)) + vec3(0,0,1);\n"
                "    float m = 1.0 / (2.0 * sqrt(dot(refl, refl)));\n"
                "    vec2 texCoord = refl.xy * m + vec2(0.5, 0.5);\n";
        Append(text, "    ", name, " = vec2(", matrix, " * vec4(texCoord, 0,0));\n}\n");
    } else if (state.texGenModes[i] == kTexGenObjectLinear) {
        Append(text, "    v_texGenObjCoord", i, " = (", matrix, " * ", source, ").xyzw;\n");
    } else if (state.HasTextureMatrix(i)) {
        std::string moved = "tmpTexCoord" + std::to_string(i);
        Append(text, "    vec4 ", moved, " = (", matrix, " * ", source, ").xyzw;\n");
        Append(text, "    ", name, " = ", moved, ".xy");
        if (state.IsProjected(i)) Append(text, " / ", moved, ".w");
        text += ";\n";
    } else {
        Append(text, "    ", name, " = ", source, ".xy;\n");
    }
}

static void WriteFog(std::string& text, int fogMode) {
    if (fogMode <= 0) return;
    const char* factor = "exp2(-_patchFog)";
    if (fogMode == kFogLinear) factor = "_glesFogParams.z * gl_Position.z + _glesFogParams.w";
    if (fogMode == kFogExp) text += "    float _patchFog = _glesFogParams.y * gl_Position.z;\n";
    if (fogMode == kFogExp2)
        text += "    float _patchFog = _glesFogParams.x * gl_Position.z;\n    _patchFog = _patchFog * _patchFog;\n";
    Append(text, "    _glesFogVar = vec4(clamp (", factor, ", 0.0, 1.0)); _glesFogVar.a = 1.0;\n",
           "    _glesFogColorPreMul = _glesFogColor * (vec4(1.0)-_glesFogVar);\n");
}

static void WriteLight(std::string& text, const FixedFunctionState& state, int i) {
    std::string light = "light" + std::to_string(i);
    Append(text, "    LightSourceParameters ", light, ";\n");
    Append(text, "    ", light, ".diffuse = ulmar_LightColor", i, ";\n");
    Append(text, "    ", light, ".position = ulmar_LightPosition", i, ";\n");
    Append(text, "    ", light, ".spotDirection = ulmar_SpotDirection", i, ".xyz;\n");
    Append(text, "    ", light, ".atten = ulmar_LightAtten", i, ";\n");
    const char* function = "computePointLight(";
    if (state.GetLightType(i) == kVertexLightSpot) function = "computeSpotLight(";
    bool isDirectional = state.GetLightType(i) == kVertexLightDirectional;
    if (isDirectional) function = "computeDirLight(";
    Append(text, "    color += ", function, light, isDirectional ? "" : ", eyePosition",
           ", eyeNormal, vertexColor);\n");
}

static void WriteColor(std::string& text, const FixedFunctionState& state) {
    if (!state.Has(FixedFunctionState::kLighting)) {
        text += "    v_color = vertexColor;\n";
        return;
    }
    bool isEmission = state.Has(FixedFunctionState::kColorIsEmission);
    bool isAmbient = state.Has(FixedFunctionState::kColorIsAmbientAndDiffuse);
    Append(text, "    vec3 color        = ", isEmission ? "vertexColor" : "_glesFrontMaterial.emission", ".rgb + ",
           isAmbient ? "vertexColor" : "_glesFrontMaterial.ambient", ".rgb * _glesLightModel.ambient.rgb;\n");
    if (state.lightCount) text += "    vec3 eyeNormal    = normalize(_glesNormalMatrix * _glesNormal);\n";
    for (int i = 0; i < std::min<int>(state.lightCount, kMaxProgramLights); ++i) WriteLight(text, state, i);
    Append(text, "    float alpha = ", GetDiffuse(state), ".a;\n    v_color = vec4(color, alpha);\n");
}

std::string GenerateFixedFunctionVertexShader(const FixedFunctionState& state, int version) {
    std::string text;
    bool modern = version >= 300;
    if (modern) Append(text, "#version ", version, " es\n");
    WriteVertexDeclarations(text, state, modern);
    if (state.Has(FixedFunctionState::kLighting)) WriteLightDeclarations(text, state);

    text += "\nvoid main()\n{\n    gl_Position = glstate_matrix_mvp * _glesVertex;\n";
    if (state.Has(FixedFunctionState::kPointSize)) text += "    gl_PointSize = 1.0;\n";
    bool isConstant = state.Has(FixedFunctionState::kConstantColor);
    Append(text, "    vec4 vertexColor = ", isConstant ? "_glesFFColor" : "_glesColor", ";\n");
    if (state.NeedsEyePosition()) text += "    highp vec4 eyePosition  = glstate_matrix_modelview0 * _glesVertex;\n";
    for (int i = 0; i < state.stageCount; ++i) WriteTextureCoordinates(text, state, i);
    WriteFog(text, state.fogMode);
    WriteColor(text, state);
    return text + "}\n";
}
