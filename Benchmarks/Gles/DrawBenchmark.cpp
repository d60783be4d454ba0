/*
 * Compares the cost of a draw call through GfxDevice with that of plain GL calls. Both benchmarks
 * use the same triangle, shader texts and values for each draw. Each first builds its buffers and
 * program with working GL, then creates a WithoutGLWork, and only then enters the timed loop. What
 * remains is the processor's work for each draw. The device version runs once for ES 2 and once
 * for ES 3, the manual one on an ES 2 screen.
 */
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/Programs/GraphicsHelper.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES20.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES30.h"
#include "Runtime/GfxDevice/gles/GraphicsCapsGLES.h"
#include "Runtime/GfxDevice/gles/Programs/GlslGpuProgramGLES.h"
#include "Tests/Support/GLTesting.h"
#include <benchmark/benchmark.h>

// Ten thousand draw calls of one mesh, each with a matrix and a colour of its own: through the device, and by hand.
// The driver does nothing on either side.

static constexpr int kDrawCount = 10000;
static constexpr uint16_t kIndices[] = {0, 1, 2};
static constexpr float kVertices[] = {0, 0, 0, 0.1f, 0, 0, 0, 0.1f, 0};
static constexpr char kVertexText[] = "uniform highp mat4 glstate_matrix_mvp;\nattribute vec4 _glesVertex;\n"
                                      "void main() { gl_Position = glstate_matrix_mvp * _glesVertex; }\n";
static constexpr char kFragmentText[] = "uniform lowp vec4 _Color;\nvoid main() { gl_FragColor = _Color; }\n";

static void DrawThroughTheDevice(benchmark::State& state) {
    const bool isES2 = state.range(0) == 2;
    // The screen comes first because reading the capabilities needs a current context. It also
    // outlives the device, which is destroyed at the end of the inner block.
    GLScreen screen(isES2 ? 2 : 3, 16, 16);
    (isES2 ? InitGLES20Caps : InitGLES30Caps)(gGraphicsCaps);
    gGraphicsCaps.hasBinaryShaders = false; // so that it leaves no files
    RegisterGlslPrograms();
    {
        // Declared first in the block, so the sheet and the program are destroyed before the
        // device.
        std::unique_ptr<GfxDeviceGLES> owner;
        if (isES2)
            owner = std::make_unique<GfxDeviceGLES20>();
        else
            owner = std::make_unique<GfxDeviceGLES30>();
        GfxDevice& device = *owner;
        SetGfxDevice(&device);
        device.SetViewport({0, 0, 16, 16});
        device.SetProjectionMatrix({});
        device.SetViewMatrix({});

        // Both stages share one text and are told apart by the VERTEX and FRAGMENT conditions. The
        // first line names the language, "!!GLES" or "!!GLES3".
        std::string text = std::string(isES2 ? "!!GLES" : "!!GLES3") + "\n#ifdef VERTEX\n" + kVertexText +
                           "\n#endif\n#ifdef FRAGMENT\n" + kFragmentText + "\n#endif\n";
        ShaderErrors errors;
        PropertyUsage usage;
        CompiledPassProgram program(text, errors, &usage);
        // Only the second entry is set; the others are null. The one program holds both stages.
        CompiledPassProgram* const programs[kShaderStageCount] = {nullptr, &program};
        ShadeWork::PropertySheet sheet;
        GraphicsHelper::SetShaders(device, programs, &sheet);

        VBO* buffer = device.CreateVBO();
        VertexBufferData data;
        data.channels[kShaderChannelVertex] = {0, 0, kVertexFormatFloat, 3};
        // Twelve bytes is the stride of three floats; the triangle has positions and nothing else.
        data.streams[0] = {ChannelMask(kShaderChannelVertex), 0, 0, 12, 0};
        data.data = kVertices;
        data.vertexCount = 3;
        buffer->UpdateVertexData(data);
        // Three indices of two bytes each make 6 bytes.
        buffer->UpdateIndexData({kIndices, 3, 6});

        Matrix4x4f world;
        float color[] = {1, 0, 0, 1};
        // Describes the one value set for each draw; the numbers themselves stay in the color
        // array, which the loop rewrites.
        PropertyBlockProperty property;
        property.name = FastPropertyName("_Color");
        property.columns = 4;
        buffer->DrawVBO(program.channels, 0, 3, kPrimitiveTriangles, 0, 3); // creates what a steady frame reuses
        WithoutGLWork noDriver;
        for (auto _ : state) {
            for (int i = 0; i < kDrawCount; ++i) {
                // Element 12 is the x translation of a column-major matrix, and color[1] is green.
                // Draw 2500 sets both to 0.25. As no two successive draws share a value, neither
                // side can skip an update as unchanged.
                world.m[12] = color[1] = float(i) / kDrawCount;
                device.SetWorldMatrix(world);
                device.SetMaterialProperties({{&property, 1}, color});
                buffer->DrawVBO(program.channels, 0, 3, kPrimitiveTriangles, 0, 3);
            }
            // Belongs to the timed frame, as gl.Finish does in DrawByHand.
            device.FinishRendering();
        }
        state.SetItemsProcessed(state.iterations() * kDrawCount);
        device.DeleteVBO(buffer);
    }
    // The device has been destroyed by now, so the global pointer must not keep its address.
    // Resetting the capabilities lets the next run, perhaps for the other version, start from the
    // defaults.
    SetGfxDevice(nullptr);
    gGraphicsCaps = {};
}
BENCHMARK(DrawThroughTheDevice)->Arg(2)->Arg(3)->Unit(benchmark::kMillisecond);

static void DrawByHand(benchmark::State& state) {
    GLScreen screen(2, 16, 16);
    GLuint program = gl.CreateProgram();
    // Building the pair turns the character array into a pointer, whose address ShaderSource
    // needs. The null lengths tell GL that the text ends at its zero.
    for (auto [kind, text] : {std::pair(GL_VERTEX_SHADER, kVertexText), {GL_FRAGMENT_SHADER, kFragmentText}}) {
        GLuint shader = gl.CreateShader(GLenum(kind));
        gl.ShaderSource(shader, 1, &text, nullptr);
        gl.CompileShader(shader);
        gl.AttachShader(program, shader);
    }
    // A bound location takes effect at the next link, so this must come before LinkProgram.
    // Location 0 is the one enabled and described below.
    gl.BindAttribLocation(program, 0, "_glesVertex");
    gl.LinkProgram(program);
    gl.UseProgram(program);
    GLint matrixLocation = gl.GetUniformLocation(program, "glstate_matrix_mvp"),
          colorLocation = gl.GetUniformLocation(program, "_Color");
    GLuint buffers[2];
    gl.GenBuffers(2, buffers);
    gl.BindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    gl.BufferData(GL_ARRAY_BUFFER, sizeof kVertices, kVertices, GL_STATIC_DRAW);
    gl.BindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    gl.BufferData(GL_ELEMENT_ARRAY_BUFFER, sizeof kIndices, kIndices, GL_STATIC_DRAW);
    gl.EnableVertexAttribArray(0);
    // Takes its data from the buffer bound to GL_ARRAY_BUFFER at this moment, so the null pointer
    // is an offset of 0 and not an address.
    gl.VertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, 12, nullptr);
    gl.Viewport(0, 0, 16, 16);

    Matrix4x4f world, viewProjection, worldViewProjection;
    // Hides the matrix's value from the compiler, which could otherwise simplify the
    // multiplication in the loop.
    benchmark::DoNotOptimize(viewProjection);
    float color[] = {1, 0, 0, 1};
    WithoutGLWork noDriver;
    for (auto _ : state) {
        for (int i = 0; i < kDrawCount; ++i) {
            world.m[12] = color[1] = float(i) / kDrawCount;
            MultiplyMatrices4x4(viewProjection, world, worldViewProjection);
            gl.UniformMatrix4fv(matrixLocation, 1, GL_FALSE, worldViewProjection.m);
            gl.Uniform4fv(colorLocation, 1, color);
            // The null pointer is again an offset, here into the bound index buffer.
            gl.DrawElements(GL_TRIANGLES, 3, GL_UNSIGNED_SHORT, nullptr);
        }
        gl.Finish();
    }
    state.SetItemsProcessed(state.iterations() * kDrawCount);
}
BENCHMARK(DrawByHand)->Unit(benchmark::kMillisecond);
