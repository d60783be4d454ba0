/*
 * Fills the global table of GL functions for the current context. Core functions are loaded by
 * name first, then the driver is asked for its extension string, and that string decides which
 * extension functions are looked up. On OpenGL ES 2, extension functions also fill some fields
 * that belong to OpenGL ES 3, so that callers find them in one place. Each load starts from an
 * empty table and replaces the extension string, so both describe the latest context only.
 */
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Platform/Gles/Context.h"
#include "Runtime/GfxDevice/gles/GLExtensions.h"
#include <algorithm>
#include <string>

GLFunctions gl;
static void (*s_LoadHook)();
static std::string s_Extensions;

void SetGLLoadHook(void (*hook)()) { s_LoadHook = hook; }

// Compares whole words, since one extension's name can be the beginning of another's; a plain
// search for "GL_EXT_a" would also find "GL_EXT_ab".
bool IsGLExtensionSupported(const char* name) {
    std::string_view wanted = name, rest = s_Extensions;
    while (!rest.empty()) {
        // After the last word find returns npos, which is cut down to the length of the rest.
        size_t end = std::min(rest.find(' '), rest.size());
        // end is 0 at a leading or doubled space; such empty words are passed over, so an empty
        // name is never found.
        if (end && rest.substr(0, end) == wanted) return true;
        // Skips the word and its space. The last word may have no space after it, and removing
        // more than is left would be undefined.
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return false;
}

template <class Function> static void Load(Function& function, const char* name) {
    function = reinterpret_cast<Function>(Gles::GetFunction(name));
}

/// Loads the function of the first extension that is supported. Drivers return addresses even for functions that they
/// lack, so the extension string decides.
template <class Function>
static void LoadFirst(Function& function, std::initializer_list<std::pair<const char*, const char*>> choices) {
    // Starting from null makes the first choice that yields an address win, and leaves null when
    // none does. A supported extension whose lookup gives null lets the next choice have its turn.
    function = nullptr;
    for (auto [extension, name] : choices)
        if (!function && IsGLExtensionSupported(extension)) Load(function, name);
}

static void LoadCommon(bool es3) {
    // Drops the pointers of an earlier context, so that a function which this one lacks reads as
    // null.
    gl = {};
#define GL_LOAD(name, NAME) Load(gl.name, "gl" #name);
    GL_ES2_FUNCTIONS(GL_LOAD)
    if (es3) { GL_ES3_FUNCTIONS(GL_LOAD) }
#undef GL_LOAD
    // Runs before GetString, so a hook that replaces it also decides which extensions appear to be
    // supported.
    if (s_LoadHook) s_LoadHook();
    // GetString returns null on an error; the list is then empty and every LoadFirst below leaves
    // null.
    auto* extensions = reinterpret_cast<const char*>(gl.GetString(GL_EXTENSIONS));
    s_Extensions = extensions ? extensions : "";

    LoadFirst(gl.PushGroupMarkerEXT, {{"GL_EXT_debug_marker", "glPushGroupMarkerEXT"}});
    LoadFirst(gl.PopGroupMarkerEXT, {{"GL_EXT_debug_marker", "glPopGroupMarkerEXT"}});
    LoadFirst(gl.DebugMessageControlKHR, {{"GL_KHR_debug", "glDebugMessageControlKHR"}});
    LoadFirst(gl.DebugMessageCallbackKHR, {{"GL_KHR_debug", "glDebugMessageCallbackKHR"}});
    LoadFirst(gl.AlphaFuncQCOM, {{"GL_QCOM_alpha_test", "glAlphaFuncQCOM"}});
    LoadFirst(gl.QueryCounterEXT,
              {{"GL_EXT_disjoint_timer_query", "glQueryCounterEXT"}, {"GL_NV_timer_query", "glQueryCounterNV"}});
    LoadFirst(gl.GetQueryObjectui64vEXT, {{"GL_EXT_disjoint_timer_query", "glGetQueryObjectui64vEXT"},
                                          {"GL_NV_timer_query", "glGetQueryObjectui64vNV"}});
}

void LoadGLES30EntryPoints() { LoadCommon(true); }

// LoadCommon has to come first: it empties the table, which would undo the lines below, and reads
// the extensions that they depend on.
void LoadGLES20EntryPoints() {
    LoadCommon(false);
    // Both extensions define these functions under the same names, so either is enough.
    auto loadQuery = [](auto& function, const char* name) {
        LoadFirst(function, {{"GL_EXT_occlusion_query_boolean", name}, {"GL_EXT_disjoint_timer_query", name}});
    };
    loadQuery(gl.GenQueries, "glGenQueriesEXT");
    loadQuery(gl.DeleteQueries, "glDeleteQueriesEXT");
    loadQuery(gl.BeginQuery, "glBeginQueryEXT");
    loadQuery(gl.EndQuery, "glEndQueryEXT");
    loadQuery(gl.GetQueryObjectuiv, "glGetQueryObjectuivEXT");

    LoadFirst(gl.MapBufferRange, {{"GL_EXT_map_buffer_range", "glMapBufferRangeEXT"}});
    LoadFirst(gl.FlushMappedBufferRange, {{"GL_EXT_map_buffer_range", "glFlushMappedBufferRangeEXT"}});
    LoadFirst(gl.MapBufferOES, {{"GL_OES_mapbuffer", "glMapBufferOES"}});
    // Both extensions share this one name for unmapping, so memory mapped through either can be
    // released.
    LoadFirst(gl.UnmapBuffer,
              {{"GL_OES_mapbuffer", "glUnmapBufferOES"}, {"GL_EXT_map_buffer_range", "glUnmapBufferOES"}});
    LoadFirst(gl.GetProgramBinary, {{"GL_OES_get_program_binary", "glGetProgramBinaryOES"}});
    LoadFirst(gl.ProgramBinary, {{"GL_OES_get_program_binary", "glProgramBinaryOES"}});
    LoadFirst(gl.DiscardFramebufferEXT, {{"GL_EXT_discard_framebuffer", "glDiscardFramebufferEXT"}});
    LoadFirst(gl.DrawBuffersNV, {{"GL_NV_draw_buffers", "glDrawBuffersNV"}});

    // Two kinds of multisampling: APPLE's is resolved by a call, EXT's and IMG's whenever the texture is read.
    LoadFirst(gl.ResolveMultisampleFramebufferAPPLE,
              {{"GL_APPLE_framebuffer_multisample", "glResolveMultisampleFramebufferAPPLE"}});
    // IMG goes before EXT here and in the next lookup, so that with both present the texture and
    // the renderbuffer function come from the same extension.
    LoadFirst(gl.FramebufferTexture2DMultisampleEXT,
              {{"GL_IMG_multisampled_render_to_texture", "glFramebufferTexture2DMultisampleIMG"},
               {"GL_EXT_multisampled_render_to_texture", "glFramebufferTexture2DMultisampleEXT"}});
    LoadFirst(gl.RenderbufferStorageMultisample,
              {{"GL_IMG_multisampled_render_to_texture", "glRenderbufferStorageMultisampleIMG"},
               {"GL_EXT_multisampled_render_to_texture", "glRenderbufferStorageMultisampleEXT"},
               {"GL_APPLE_framebuffer_multisample", "glRenderbufferStorageMultisampleAPPLE"}});
}
