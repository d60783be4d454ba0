#include "Runtime/GfxDevice/gles/Targets/RenderingTargetBlit.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include <initializer_list>

static GLuint s_Program;

static constexpr const char* kVertexText = R"(
attribute vec2 corner;
varying mediump vec2 coord;
void main() {
    coord = corner * 0.5 + 0.5;
    gl_Position = vec4(corner, 0.0, 1.0);
})";
static constexpr const char* kFragmentText = R"(
varying mediump vec2 coord;
uniform sampler2D picture;
void main() { gl_FragColor = texture2D(picture, coord); }
)";

static void AttachShader(GLenum stage, const char* text) {
    GLuint shader = gl.CreateShader(stage);
    gl.ShaderSource(shader, 1, &text, nullptr);
    gl.CompileShader(shader);
    gl.AttachShader(s_Program, shader);
    gl.DeleteShader(shader); // takes effect once the program is deleted
}

static void MakeProgram() {
    s_Program = gl.CreateProgram();
    AttachShader(GL_VERTEX_SHADER, kVertexText);
    AttachShader(GL_FRAGMENT_SHADER, kFragmentText);
    gl.BindAttribLocation(s_Program, 0, "corner");
    gl.LinkProgram(s_Program); // samplers read unit 0 by default
}

void ForgetRenderingTargetBlitGLES() { s_Program = 0; }

void BlitRenderingTargetGLES(uint32_t texture, int width, int height) {
    if (!s_Program) MakeProgram();
    for (GLenum test : {GL_BLEND, GL_CULL_FACE, GL_DEPTH_TEST, GL_SCISSOR_TEST, GL_STENCIL_TEST}) gl.Disable(test);
    gl.ColorMask(true, true, true, true);
    gl.Viewport(0, 0, width, height);
    gl.UseProgram(s_Program);
    gl.ActiveTexture(GL_TEXTURE0);
    gl.BindTexture(GL_TEXTURE_2D, texture);

    static constexpr GLfloat kCorners[] = {-1, -1, 3, -1, -1, 3}; // one triangle that covers the whole framebuffer
    gl.BindBuffer(GL_ARRAY_BUFFER, 0);
    gl.EnableVertexAttribArray(0);
    gl.VertexAttribPointer(0, 2, GL_FLOAT, false, 0, kCorners);
    gl.DrawArrays(GL_TRIANGLES, 0, 3);
    gl.DisableVertexAttribArray(0);
}
