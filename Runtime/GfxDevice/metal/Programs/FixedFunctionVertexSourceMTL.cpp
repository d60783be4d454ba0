#include "Runtime/Core/Text/Format.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionState.h"
#include "Runtime/GfxDevice/metal/Geometry/VertexDescriptorsMTL.h"
#include "Runtime/GfxDevice/metal/Programs/FixedFunctionSourceMTL.h"

using enum FixedFunctionState::Flags;

static bool ReadsVertexColor(const FixedFunctionState& state) {
    return !state.Has(kLighting) || state.Has(kColorIsAmbientAndDiffuse) || state.Has(kColorIsEmission);
}

static void WriteStructures(std::string& out, const FixedFunctionState& state) {
    auto writeInput = [&](const std::string& declaration, int attribute) {
        out += declaration + FormatString(" [[attribute(%d)]];\n", attribute);
    };
    out += "struct ffpMtlVProgInput\n{\n";
    writeInput("\tfloat4\tpos", kPositionAttributeMTL);
    if (ReadsVertexColor(state) && !state.Has(kConstantColor)) writeInput("\tfloat4 color", kColorAttributeMTL);
    if (state.Has(kHasNormals)) writeInput("\tfloat3 normal", kNormalAttributeMTL);
    for (int stage = 0; stage < state.stageCount; ++stage)
        if (StageUsesTextureMTL(state, stage))
            writeInput(FormatString("\tfloat3 texcoord%d", stage), kTexCoordAttributeMTL + stage);
    out += "};\n"
           "struct ffpMtlVProgOutput\n{\n"
           "\tfloat4\tscreen_pos [[position]];\n"
           "\tfloat4\tv_color;\n";
    WriteVaryingsMTL(out, state);
    out += "\tfloat\tpoint_sz [[point_size]];\n"
           "};\n\n"
           "struct LightSourceParameters\n{\n"
           "\tfloat4\tdiffuse;\n"
           "\tfloat4\tposition;\n"
           "\tfloat4\tatten;\n"
           "\tfloat3\tspotDirection;\n"
           "};\n"
           "struct MaterialParameters\n{\n"
           "\tfloat4\tdiffuse;\n"
           "\tfloat4\tspecular;\n"
           "\tfloat\tshininess;\n"
           "};\n\n";
}

static void WriteLightingFunctions(std::string& out, const FixedFunctionState& state) {
    const std::string direction = "float3 direction(float4 from, float4 to)";
    const std::string lighting = "float3 computeLighting(LightSourceParameters light, float3 dirToLight, "
                                 "float3 eyeNormal, MaterialParameters mat)";
    const std::string dirLight =
        "float3 computeDirLight(LightSourceParameters light, float3 eyeNormal, MaterialParameters mat)";
    const std::string pointLight = "float3 computePointLight(LightSourceParameters light, float4 eyePosition, "
                                   "float3 eyeNormal, MaterialParameters mat)";
    const std::string spotLight = "float3 computeSpotLight(LightSourceParameters light, float4 eyePosition, "
                                  "float3 eyeNormal, MaterialParameters mat)";
    const std::string attenuation = "    float3 dirToLight = direction(eyePosition, light.position);\n"
                                    "    float distSqr = dot(dirToLight, dirToLight);\n"
                                    "    float att = 1.0 / (1.0 + light.atten.z * distSqr);\n"
                                    "    dirToLight *= rsqrt(distSqr);\n";
    for (const std::string& signature : {direction, lighting, dirLight, pointLight, spotLight})
        out += signature + ";\n";

    out += direction + "\n{\n\treturn (to.xyz * from.w - from.xyz * to.w);\n}\n\n";
    out += lighting + "\n{\n"
                      "\tfloat NdotL = max(dot(eyeNormal, dirToLight), 0.0);\n"
                      "\tfloat3 color = NdotL * mat.diffuse.rgb * light.diffuse.rgb;\n";
    if (state.Has(kSeparateSpecular))
        out += "\tif (NdotL > 0.0)\n\t{\n"
               "\t\tfloat3 h = normalize(dirToLight + float3(0.0, 0.0, 1.0));\n"
               "\t\tfloat HdotN = max(dot(eyeNormal, h), 0.0);\n"
               "\t\tcolor += pow(HdotN, mat.shininess) * mat.specular.rgb * light.diffuse.rgb;\n"
               "    }\n";
    out += "\treturn color;\n}\n\n";
    out += dirLight + "\n{\n"
                      "    float3 dirToLight = light.position.xyz;\n"
                      "    return clamp(computeLighting(light, dirToLight, eyeNormal, mat), 0.0, 1.0);\n}\n\n";
    out += pointLight + "\n{\n" + attenuation +
           "    return clamp(att * computeLighting(light, dirToLight, eyeNormal, mat), 0.0, 1.0);\n}\n\n";
    out += spotLight + "\n{\n" + attenuation +
           "    float rho = max(dot(dirToLight, light.spotDirection), 0.0);\n"
           "    float spotAtt = (rho - light.atten.x) * light.atten.y;\n"
           "    spotAtt = clamp(spotAtt, 0.0, 1.0);\n"
           "    return clamp(att * spotAtt * computeLighting(light, dirToLight, eyeNormal, mat), 0.0, 1.0);\n}\n";
}

static void WriteTexCoord(std::string& out, const FixedFunctionState& state, int stage) {
    auto write = [&](std::string_view text) { WriteNumberedMTL(out, text, stage); };
    const int mode = state.texGenModes[stage];
    if (mode == kTexGenObjectLinear) {
        write("    mtl_o.texcoord# = mtl_u.matrix_texture# * float4(mtl_i.texcoord#, 1);\n");
    } else if (state.IsCube(stage)) {
        write("\tmtl_o.texcoord# = (mtl_u.matrix_texture# * float4(mtl_i.texcoord#, 0)).xyz;\n");
        if (mode == kTexGenCubeReflect)
            write("\tmtl_o.texcoord# = reflect(eyePosition.xyz * eyePosition.w, mtl_o.texcoord#);\n");
    } else if (mode == kTexGenSphereMap) {
        write("{\n"
              "    float3 n = float3(mtl_u.mv_invt * float4(mtl_i.texcoord#, 0));\n"
              "    float3 refl = reflect(normalize(eyePosition.xyz), normalize(n)) + float3(0,0,1);\n"
              "    float m = 1.0 / (2.0 * sqrt(dot(refl, refl)));\n"
              "    float2 texCoord = refl.xy * m + float2(0.5, 0.5);\n"
              "    mtl_o.texcoord# = (mtl_u.matrix_texture# * float4(texCoord, 0, 0)).xy;\n"
              "}\n");
    } else if (state.HasTextureMatrix(stage)) {
        write("    float4 tmpTexCoord# = mtl_u.matrix_texture# * float4(mtl_i.texcoord#, 1);\n"
              "    mtl_o.texcoord# = tmpTexCoord#");
        write(state.IsProjected(stage) ? ".xy / tmpTexCoord#.w;\n" : ".xy;\n");
    } else {
        write("\tmtl_o.texcoord# = mtl_i.texcoord#.xy;\n");
    }
}

static void WriteLight(std::string& out, const FixedFunctionState& state, int light) {
    const int type = state.GetLightType(light);
    WriteNumberedMTL(out,
                     "\tLightSourceParameters light#;\n"
                     "\tlight#.diffuse = mtl_u.light#Diffuse;\n"
                     "\tlight#.position = mtl_u.light#Position;\n"
                     "\tlight#.spotDirection = mtl_u.light#SpotDirection.xyz;\n"
                     "\tlight#.atten = mtl_u.light#Atten;\n",
                     light);
    WriteNumberedMTL(out,
                     type == kVertexLightSpot ? "\tcolor += computeSpotLight(light#, eyePosition, eyeNormal, mat);\n"
                     : type == kVertexLightDirectional
                         ? "\tcolor += computeDirLight(light#, eyeNormal, mat);\n"
                         : "\tcolor += computePointLight(light#, eyePosition, eyeNormal, mat);\n",
                     light);
}

static void WriteColor(std::string& out, const FixedFunctionState& state) {
    if (ReadsVertexColor(state))
        out += state.Has(kConstantColor) ? "\tfloat4 vertexColor = mtl_u.ff_color;\n"
                                         : "\tfloat4 vertexColor = mtl_i.color;\n";
    if (!state.Has(kLighting)) {
        out += "    mtl_o.v_color = vertexColor;\n";
        return;
    }
    const std::string ambient = state.Has(kColorIsAmbientAndDiffuse) ? "vertexColor" : "mtl_u.mat_ambient";
    const std::string diffuse = state.Has(kColorIsAmbientAndDiffuse) ? "vertexColor" : "mtl_u.mat_diffuse";
    const std::string emission = state.Has(kColorIsEmission) ? "vertexColor" : "mtl_u.mat_emission";
    out += "\tfloat3 color = " + emission + ".rgb + " + ambient + ".rgb * mtl_u.lightmodel_ambient.rgb;\n";
    if (state.lightCount > 0 && state.Has(kHasNormals)) {
        out += "\tMaterialParameters mat;\n\tmat.diffuse = " + diffuse + ";\n";
        out += "\tmat.specular = mtl_u.mat_specular;\n"
               "\tmat.shininess = mtl_u.mat_shininess.x;\n"
               "\tfloat3 eyeNormal = normalize(mtl_u.normalMatrix * float4(mtl_i.normal, 0.0f)).xyz;\n";
        for (int light = 0; light < state.lightCount; ++light) WriteLight(out, state, light);
    }
    out += "    float alpha = " + diffuse + ".a;\n    mtl_o.v_color = float4(color, alpha);\n";
}

static void WriteFog(std::string& out, int mode) {
    if (mode < kFogLinear || mode > kFogExp2) return;
    if (mode == kFogExp) out += "\tfloat _patchFog = mtl_u.fogParams.y * mtl_o.screen_pos.z;\n";
    if (mode == kFogExp2)
        out += "\tfloat _patchFog = mtl_u.fogParams.x * mtl_o.screen_pos.z;\n"
               "\t_patchFog = _patchFog * _patchFog;\n";
    out +=
        mode == kFogLinear
            ? "\tmtl_o.fogVar = float4(clamp (mtl_u.fogParams.z * mtl_o.screen_pos.z + mtl_u.fogParams.w, 0.0, 1.0));\n"
            : "\tmtl_o.fogVar = float4(clamp (exp2(-_patchFog), 0.0, 1.0));\n";
    out += "\tmtl_o.fogVar.a = 1.0;\n"
           "\tmtl_o.fogColorPreMul = mtl_u.fogColor * (float4(1.0)-mtl_o.fogVar);\n";
}

void WriteFixedFunctionVertexProgramMTL(std::string& out, const FixedFunctionState& state) {
    WriteStructures(out, state);
    if (state.Has(kLighting)) WriteLightingFunctions(out, state);
    WriteVertexUniformsMTL(out);
    out += "vertex ffpMtlVProgOutput ffpMtlVProgMain(ffpMtlVProgInput mtl_i [[stage_in]], "
           "constant ffpMtlVProgUniform& mtl_u [[buffer(0)]])\n{\n"
           "\tffpMtlVProgOutput mtl_o;\n"
           "\tmtl_o.screen_pos = mtl_u.mvp * mtl_i.pos;\n"
           "\tmtl_o.point_sz = 1.0f;\n";
    if (state.NeedsEyePosition()) out += "    float4 eyePosition  = mtl_u.mv * mtl_i.pos;\n";
    for (int stage = 0; stage < state.stageCount; ++stage)
        if (StageUsesTextureMTL(state, stage)) WriteTexCoord(out, state, stage);
    WriteColor(out, state);
    WriteFog(out, state.fogMode);
    out += "\treturn mtl_o;\n};\n";
}
