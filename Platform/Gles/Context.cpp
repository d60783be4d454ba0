#include "Platform/Gles/Context.h"
#include "Platform/Gles/Layer.h"
#define EGL_NO_X11
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>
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

bool Context::TakeStorage(Layer& layer) {
    GLint renderbuffer = 0;
    glGetIntegerv(GL_RENDERBUFFER_BINDING, &renderbuffer);
    if (!renderbuffer || layer.width <= 0 || layer.height <= 0) return false;
    glRenderbufferStorage(GL_RENDERBUFFER, layer.color32 ? GL_RGBA8 : GL_RGB565, layer.width, layer.height);
    layer.renderbuffer = unsigned(renderbuffer);
    return true;
}

void Context::ReleaseStorage(Layer& layer) { layer.renderbuffer = 0; }

void Context::Present(Layer& layer) {
    if (!layer.renderbuffer) return;
    glFlush(); // another context shows it
    ++layer.presented;
}

std::vector<uint8_t> Context::Read(const Layer& layer) {
    if (!layer.renderbuffer) return {};
    std::vector<uint8_t> pixels(size_t(layer.width) * size_t(layer.height) * 4);
    GLint bound = 0;
    GLuint framebuffer = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &bound);
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, layer.renderbuffer);
    glReadPixels(0, 0, layer.width, layer.height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(bound));
    glDeleteFramebuffers(1, &framebuffer);
    return pixels;
}

Function GetFunction(const char* name) { return eglGetProcAddress(name); }
} // namespace Gles
