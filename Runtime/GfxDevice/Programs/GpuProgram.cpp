#include "Runtime/GfxDevice/Programs/GpuProgram.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include <cstring>

GpuProgramParameters& CreateGpuProgramOutput::CreateParams() {
    if (!params) params = std::make_unique<GpuProgramParameters>();
    return *params;
}
VertexChannelBindings& CreateGpuProgramOutput::CreateChannelBindings() {
    if (!channelBindings) channelBindings = std::make_unique<VertexChannelBindings>();
    return *channelBindings;
}

namespace {
enum class Dialect { Unknown, Foreign, OldATI, GLES20, GLES30, Metal };

Dialect GetDialect(std::string_view source) {
    struct Prefix {
        std::string_view text;
        Dialect dialect;
    };
    static constexpr Prefix prefixes[] = {
        {"!!GLES3", Dialect::GLES30}, // must stand before its own prefix "!!GLES"
        {"!!GLES", Dialect::GLES20},  {"metal_vs", Dialect::Metal},
        {"metal_fs", Dialect::Metal}, {"!!ATIfs1.0", Dialect::OldATI},
    };
    // Dialects for other platforms, which shaders may also contain.
    static constexpr std::string_view foreign[] = {
        "!!ARBvp1.0", "3.0-!!ARBvp1.0", "!!ARBfp1.0", "3.0-!!ARBfp1.0", "!!GLSL",  "vs_1_1",      "vs_2_0",
        "vs_3_0",     "ps_2_0",         "ps_3_0",     "vs_4_0",         "vs_5_0",  "vs_dx11",     "ps_4_0",
        "ps_5_0",     "ps_dx11",        "gs_4_0",     "gs_5_0",         "hs_5_0",  "ds_5_0",      "vs_360",
        "ps_360",     "sce_vp_rsx",     "sce_fp_rsx", "agal_vs",        "agal_ps", "sce_vp_psp2", "sce_fp_psp2",
        "sce_vs",     "sce_ps",         "sce_hs",     "sce_ds",         "sce_gs",
    };
    for (const Prefix& prefix : prefixes)
        if (source.starts_with(prefix.text)) return prefix.dialect;
    for (std::string_view prefix : foreign)
        if (source.starts_with(prefix)) return Dialect::Foreign;
    return Dialect::Unknown;
}

GfxRenderer GetRendererOf(Dialect dialect) {
    switch (dialect) {
    case Dialect::GLES20: return kGfxRendererOpenGLES20;
    case Dialect::GLES30: return kGfxRendererOpenGLES30;
    case Dialect::Metal: return kGfxRendererMetal;
    default: return kGfxRendererNone;
    }
}

void PrintOldATIMessage() { PrintToConsole("@TODO: found ATIfs1.0 shader; those are not supported anymore\n"); }
} // namespace

bool IsGpuProgramSourceSupported(std::string_view source) {
    GfxRenderer renderer = GetGfxDevice().GetRenderer();
    if (renderer == kGfxRendererNone) return true;
    Dialect dialect = GetDialect(source);
    if (dialect == Dialect::OldATI) PrintOldATIMessage();
    return dialect == Dialect::Unknown || GetRendererOf(dialect) == renderer;
}

static GpuProgramFactory s_ProgramFactories[kGfxRendererMetal + 1];

void RegisterGpuProgramKind(GfxRenderer renderer, GpuProgramFactory create) { s_ProgramFactories[renderer] = create; }

GpuProgram* CreateGpuProgramFromSource(const std::string& source, CreateGpuProgramOutput& output) {
    Dialect dialect = GetDialect(source);
    if (dialect == Dialect::OldATI) PrintOldATIMessage();
    if (dialect != Dialect::Unknown) {
        GfxRenderer renderer = GetRendererOf(dialect);
        if (renderer != GetExecutingGfxDevice().GetRenderer() || !s_ProgramFactories[renderer]) return nullptr;
        std::string_view text = source;
        if (dialect == Dialect::GLES20) text.remove_prefix(strlen("!!GLES"));
        if (dialect == Dialect::GLES30) text.remove_prefix(strlen("!!GLES3"));
        return s_ProgramFactories[renderer](text, output);
    }
    if (source == "!!error")
        PrintToConsole("Shader had programs with errors, disabling subshader\n");
    else if (source.empty())
        output.errors.AddError("Empty program string", -1, false);
    else
        output.errors.AddError(FormatString("Unrecognized program string: %s ...", source.substr(0, 10).c_str()), -1,
                               false);
    return nullptr;
}
