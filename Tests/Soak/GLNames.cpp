/*
 * Swaps functions in the engine's table gl for ones that note which names are made and deleted,
 * then call the driver. WatchGLNames only sets a hook; the swap happens when the table is loaded,
 * and s_Driver keeps the functions from before it. The sets in s_Kinds have no lock, so
 * CountGLNames and LoseGLContext take ownership of the device before they read them.
 */
#include "Tests/Soak/GLNames.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/threaded/DeviceThread.h"
#include "Runtime/Screen/DisplaySurface.h"
#include "Runtime/Screen/Shell.h"
#include <gtest/gtest.h>
#include <set>

namespace {
struct Kind {
    std::set<GLuint> names;
    void (*deleteInDriver)(GLuint name);
};
std::map<std::string, Kind> s_Kinds;
GLFunctions s_Driver;

// Each pair of functions gets its own instance with its own statics. The lambdas can therefore do
// without captures, which lets them become the plain function pointers that gl holds. The
// reference into s_Kinds stays valid while other kinds are added, as std::map doesn't move its
// elements.
template <auto Make, auto Delete> void Watch(const char* kindName) {
    // A function that the loaded table lacks stays null, and its kind gets no entry to count.
    if (!(gl.*Make)) return;
    static const char* s_KindName = kindName;
    static Kind& s_Kind = s_Kinds[kindName];
    static constexpr auto kNote = [](GLuint name) { return *s_Kind.names.insert(name).first; };
    static constexpr auto kDelete = [](GLuint name) {
        // OpenGL ignores the deletion of name 0, so that is no failure.
        if (name && !s_Kind.names.erase(name)) ADD_FAILURE() << "Deleted twice: one of the " << s_KindName;
        s_Kind.deleteInDriver(name);
    };
    if constexpr (std::is_invocable_v<decltype(gl.*Delete), GLuint>) { // programs and shaders are deleted singly
        s_Kind.deleteInDriver = s_Driver.*Delete;
        gl.*Make = [](auto... stage) { return kNote((s_Driver.*Make)(stage...)); };
        gl.*Delete = kDelete;
    } else {
        // Wraps the driver's array call for one name, so that all kinds can be deleted through the
        // same signature.
        s_Kind.deleteInDriver = [](GLuint name) { (s_Driver.*Delete)(1, &name); };
        gl.*Make = [](GLsizei count, GLuint* names) {
            (s_Driver.*Make)(count, names);
            std::for_each_n(names, count, kNote);
        };
        gl.*Delete = [](GLsizei count, const GLuint* names) { std::for_each_n(names, count, kDelete); };
    }
}

std::map<std::string, std::set<GLuint>> GetNames(const UlmarDisplaySurfaceGLES& surface) {
    return {
        {"framebuffers", {surface.systemFramebuffer, surface.targetFramebuffer, surface.msaaFramebuffer}},
        {"renderbuffers", {surface.systemColorRenderbuffer, surface.msaaColorRenderbuffer, surface.depthRenderbuffer}},
        {"textures", {surface.targetColorTexture}}};
}
} // namespace

void WatchGLNames() {
    SetGLLoadHook([] {
        // Must come before the first Watch, which overwrites entries of gl; otherwise the new
        // functions would call themselves.
        s_Driver = gl;
        using F = GLFunctions;
        Watch<&F::GenBuffers, &F::DeleteBuffers>("buffers");
        Watch<&F::GenTextures, &F::DeleteTextures>("textures");
        Watch<&F::GenFramebuffers, &F::DeleteFramebuffers>("framebuffers");
        Watch<&F::GenRenderbuffers, &F::DeleteRenderbuffers>("renderbuffers");
        Watch<&F::GenVertexArrays, &F::DeleteVertexArrays>("vertex arrays");
        Watch<&F::GenTransformFeedbacks, &F::DeleteTransformFeedbacks>("transform feedbacks");
        Watch<&F::CreateShader, &F::DeleteShader>("shaders");
        Watch<&F::CreateProgram, &F::DeleteProgram>("programs");
    });
}

std::map<std::string, long> CountGLNames() {
    const ScopedDeviceOwnership ownership;
    std::map<std::string, long> counts;
    for (const auto& [name, kind] : s_Kinds) counts[name] = long(kind.names.size());
    return counts;
}

void LoseGLContext() {
    const ScopedDeviceOwnership ownership;
    auto& surface = *static_cast<UlmarDisplaySurfaceGLES*>(GetMainDisplaySurface());
    auto kept = GetNames(surface);
    // OpenGL puts off deleting a program while it is in use, so none may be current here.
    gl.UseProgram(0);
    // The set is emptied before the loop, so names can be put back while the old ones are walked.
    // Kinds that GetNames doesn't list, such as buffers, get an empty set from kept and lose all
    // their names. If the engine deletes one of the lost names later, the watcher reports it.
    for (auto& [kindName, kind] : s_Kinds)
        for (GLuint name : std::exchange(kind.names, {}))
            if (kept[kindName].contains(name))
                kind.names.insert(name);
            else
                kind.deleteInDriver(name);

    // Does what a shell does with a new context: clears the surfaces, and passes them to the device again.
    for (GLuint framebuffer : {surface.systemFramebuffer, surface.targetFramebuffer, surface.msaaFramebuffer}) {
        // Binding 0 would select the default framebuffer instead of one of the surface's.
        if (!framebuffer) continue;
        gl.BindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        gl.Clear(GL_COLOR_BUFFER_BIT);
    }
    GetExecutingGfxDevice().RecreateResourcesAfterContextLoss();
    const DisplaySurfaceRoutines& routines = *GetDisplaySurfaceRoutines(surface.api);
    routines.initRendering();
    routines.createEngineSurfaces(surface);
}
