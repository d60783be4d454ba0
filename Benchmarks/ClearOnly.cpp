// The baseline for measuring the player's start: opens an OpenGL ES 3 context off screen, clears it once, and ends.
#define EGL_NO_X11
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>
#include <cstdio>

int main(int argc, char** argv) {
    int width = 0, height = 0;
    // Both numbers must be read: "960x640" gives 2, while "960" gives 1 and ends in the usage
    // text.
    if (argc != 2 || sscanf(argv[1], "%dx%d", &width, &height) != 2) {
        fprintf(stderr, "Usage: %s 960x640\n", argv[0]);
        return 1;
    }
    // The surfaceless platform needs neither a window nor a display server.
    EGLDisplay display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    eglInitialize(display, nullptr, nullptr);
    eglBindAPI(EGL_OPENGL_ES_API);
    const EGLint attributes[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
    EGLContext context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, attributes);
    if (!context || !eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context)) {
        fputs("This machine gives no OpenGL ES 3 context.\n", stderr);
        return 1;
    }
    // The context is current without a surface and so has no default framebuffer to clear. A
    // renderbuffer of the requested size takes its place.
    GLuint color = 0, framebuffer = 0;
    glGenRenderbuffers(1, &color);
    glBindRenderbuffer(GL_RENDERBUFFER, color);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, width, height);
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color);
    glClear(GL_COLOR_BUFFER_BIT);
    // Waits until the clear has been carried out; otherwise the process could end with the work
    // still queued.
    glFinish();
}
