#include "Platform/Gles/Context.h"
#include "Platform/Gles/Layer.h"
#define EGL_NO_X11
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>
#include <cassert>
#include <utility>

namespace Gles {
static EGLDisplay s_WindowDisplay;
static EGLContext s_WindowContext;
static thread_local Context* s_Current;

static EGLDisplay GetDisplay() {
    if (s_WindowDisplay) return s_WindowDisplay;
    static const EGLDisplay s_OffScreen = [] {
        EGLDisplay display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        if (!display) display = eglGetDisplay(EGL_DEFAULT_DISPLAY);
        return display && eglInitialize(display, nullptr, nullptr) ? display : EGL_NO_DISPLAY;
    }();
    return s_OffScreen;
}

void UseCurrentDisplay() {
    s_WindowDisplay = eglGetCurrentDisplay();
    s_WindowContext = eglGetCurrentContext();
}

void UseNoDisplay() { s_WindowDisplay = s_WindowContext = nullptr; }

std::unique_ptr<Context> Context::Create(int api, const Context* shareWith) {
    EGLDisplay display = GetDisplay();
    if (!display || (api != 2 && api != 3)) return nullptr;
    eglBindAPI(EGL_OPENGL_ES_API);
    EGLint attributes[] = {EGL_CONTEXT_CLIENT_VERSION, api, EGL_NONE};
    EGLContext share = shareWith ? shareWith->m_Context : s_WindowContext;
    EGLContext context = eglCreateContext(display, EGL_NO_CONFIG_KHR, share, attributes);
    return context ? std::unique_ptr<Context>(new Context(context, api)) : nullptr;
}

Context::~Context() {
    if (s_Current == this) SetCurrent(nullptr);
    eglDestroyContext(GetDisplay(), m_Context);
}

Context* Context::GetCurrent() { return s_Current; }

bool Context::SetCurrent(Context* context) {
    if (context == s_Current) return true;
    EGLContext handle = context ? context->m_Context : EGL_NO_CONTEXT;
    if (!eglMakeCurrent(GetDisplay(), EGL_NO_SURFACE, EGL_NO_SURFACE, handle)) return false;
    s_Current = context;
    return true;
}

static void CreateFrontBuffer(Layer& layer) {
    GLint boundBefore = 0;
    glGetIntegerv(GL_TEXTURE_BINDING_2D, &boundBefore);
    if (!layer.front.texture) glGenTextures(1, &layer.front.texture);
    glBindTexture(GL_TEXTURE_2D, layer.front.texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGB, layer.width, layer.height, 0, GL_RGB,
                 layer.color32 ? GL_UNSIGNED_BYTE : GL_UNSIGNED_SHORT_5_6_5, nullptr);
    glBindTexture(GL_TEXTURE_2D, GLuint(boundBefore));
    layer.front.width = layer.width;
    layer.front.height = layer.height;
}

/// Calls the function with the layer's renderbuffer bound for reading.
template <class Function> static void ReadFrom(const Layer& layer, Function read) {
    GLint bound = 0;
    GLuint framebuffer = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &bound);
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, layer.renderbuffer);
    read();
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(bound));
    glDeleteFramebuffers(1, &framebuffer);
}

static void CopyToFrontBuffer(const Layer& layer) {
    glFinish(); // before taking the mutex, so that the window never waits for the frame's rendering
    const std::lock_guard lock(layer.front.mutex);
    GLint boundBefore = 0;
    glGetIntegerv(GL_TEXTURE_BINDING_2D, &boundBefore);
    glBindTexture(GL_TEXTURE_2D, layer.front.texture);
    ReadFrom(layer, [&] { glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, layer.front.width, layer.front.height); });
    glBindTexture(GL_TEXTURE_2D, GLuint(boundBefore));
    glFinish();
}

bool Context::TakeStorage(Layer& layer) {
    assert(s_Current == this);
    GLint renderbuffer = 0;
    glGetIntegerv(GL_RENDERBUFFER_BINDING, &renderbuffer);
    if (!renderbuffer || layer.width <= 0 || layer.height <= 0) return false;
    glRenderbufferStorage(GL_RENDERBUFFER, layer.color32 ? GL_RGBA8 : GL_RGB565, layer.width, layer.height);
    layer.renderbuffer = unsigned(renderbuffer);
    if (layer.isPresentedByWorker && s_WindowDisplay) CreateFrontBuffer(layer);
    return true;
}

void Context::ReleaseStorage(Layer& layer) {
    assert(s_Current == this);
    layer.renderbuffer = 0;
    if (layer.front.texture) glDeleteTextures(1, &layer.front.texture);
    layer.front.texture = 0;
}

void Context::Present(Layer& layer) {
    assert(s_Current == this);
    if (!layer.renderbuffer) return;
    if (layer.front.texture) CopyToFrontBuffer(layer);
    glFlush(); // the window reads it through another context
    ++layer.presented;
}

std::vector<uint8_t> Context::Read(const Layer& layer) {
    assert(s_Current == this);
    if (!layer.renderbuffer) return {};
    std::vector<uint8_t> pixels(size_t(layer.width) * size_t(layer.height) * 4);
    ReadFrom(layer, [&] { glReadPixels(0, 0, layer.width, layer.height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data()); });
    return pixels;
}

Function GetFunction(const char* name) { return eglGetProcAddress(name); }
} // namespace Gles
