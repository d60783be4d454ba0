#include "Platform/App/Desktop/WindowPainter.h"
#include "Platform/App/Window.h"
#include "Platform/Gles/Layer.h"
#include <GLES3/gl3.h>
#include <cmath>
#include <functional>

namespace App {
static void VisitVisible(View& view, const std::function<void(View&)>& visit) {
    if (view.hidden) return;
    visit(view);
    for (View* child : view.GetSubviews()) VisitVisible(*child, visit);
}

static int CountPresentedFrames(Window& window) {
    int frames = 0;
    VisitVisible(window, [&](View& view) {
        if (const Gles::Layer* layer = view.GetLayer()) frames += layer->presented;
    });
    return frames;
}

/// Views that are drawn on a canvas don't tell of changes, so they are painted every time. They are few, and rare.
static bool HasDrawnViews(Window& window) {
    bool found = false;
    VisitVisible(window, [&](View& view) { found |= &view != &window && !view.GetLayer(); });
    return found;
}

bool WindowPainter::IsDue(Window& window) const {
    return HasDrawnViews(window) || CountPresentedFrames(window) != m_PresentedFrames;
}

void WindowPainter::Paint(Window& window, int width, int height, double scale) {
    m_PresentedFrames = CountPresentedFrames(window);
    glViewport(0, 0, width, height);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    if (!m_Framebuffer) glGenFramebuffers(1, &m_Framebuffer);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_Framebuffer);
    VisitVisible(window, [&](View& view) {
        const Gles::Layer* layer = view.GetLayer();
        if (!layer || !layer->renderbuffer || !layer->presented) return;
        const std::lock_guard lock(layer->front.mutex);
        if (layer->front.texture)
            glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, layer->front.texture, 0);
        else
            glFramebufferRenderbuffer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, layer->renderbuffer);
        Rect frame = view.GetFrame();
        GLint left = GLint(std::lround(frame.x * scale)), right = GLint(std::lround((frame.x + frame.width) * scale));
        GLint top = height - GLint(std::lround(frame.y * scale));
        GLint bottom = height - GLint(std::lround((frame.y + frame.height) * scale));
        glBlitFramebuffer(0, 0, layer->width, layer->height, left, bottom, right, top, GL_COLOR_BUFFER_BIT, GL_LINEAR);
        if (layer->front.texture) glFinish();
    });
    glFramebufferRenderbuffer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, 0);
    if (!HasDrawnViews(window)) return;
    Canvas canvas(width, height, scale);
    canvas.DrawViews(window);
    PaintOver(canvas);
}

static GLuint CompileStage(GLenum stage, const char* text) {
    GLuint shader = glCreateShader(stage);
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    return shader;
}

/// Draws a texture with its top row first, on one triangle that covers the screen.
static GLuint MakeProgram() {
    GLuint program = glCreateProgram();
    glAttachShader(program, CompileStage(GL_VERTEX_SHADER, R"(#version 300 es
        out vec2 at;
        void main() {
            at = vec2(gl_VertexID == 1 ? 2 : 0, gl_VertexID == 2 ? 2 : 0);
            gl_Position = vec4(at.x * 2.0 - 1.0, 1.0 - at.y * 2.0, 0, 1);
        })"));
    glAttachShader(program, CompileStage(GL_FRAGMENT_SHADER, R"(#version 300 es
        precision mediump float;
        uniform sampler2D views;
        in vec2 at;
        out vec4 color;
        void main() { color = texture(views, at).bgra; })"));
    glLinkProgram(program);
    return program;
}

void WindowPainter::PaintOver(Canvas& canvas) {
    if (!m_Program) {
        m_Program = MakeProgram();
        glGenTextures(1, &m_Texture);
        glBindTexture(GL_TEXTURE_2D, m_Texture);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    }
    glBindTexture(GL_TEXTURE_2D, m_Texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, canvas.GetWidth(), canvas.GetHeight(), 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 canvas.GetPixels().data());
    glUseProgram(m_Program);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    glDisable(GL_BLEND);
}
} // namespace App
