/*
 * Funnels the draw calls of both entry points through one template, Draw, which records the
 * topology, lets the executing device apply its pending state, issues the GL call and adds it to
 * the statistics. The two public functions differ only in the GL call that they pass as a lambda.
 * A device has to exist and a context has to be current, since the shared state is reached through
 * gDeviceStateGLES without a check.
 */
#include "Runtime/GfxDevice/gles/DrawGLES.h"
#include "Platform/Gles/Context.h"
#include "Runtime/Core/Time.h"
#include "Runtime/GfxDevice/FramePresent.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/State/DeviceStateGLES.h"
#include <cassert>

void SetVertexColorPresent(bool present) { gDeviceStateGLES->fixedFunction.vertexColorPresent = present; }

static void SetDrawTopology(PrimitiveTopology topology) { gDeviceStateGLES->fixedFunction.topology = topology; }

template <class Call>
static void Draw(PrimitiveTopology topology, int elementCount, int vertexCount, bool immediateMode, Call call) {
    // Indexed by the topology's value, so the order has to follow PrimitiveTopology: 1 gives
    // GL_TRIANGLE_STRIP, 3 gives GL_LINES, 5 gives GL_POINTS.
    static constexpr GLenum modes[] = {GL_TRIANGLES, GL_TRIANGLE_STRIP, GL_TRIANGLES,
                                       GL_LINES,     GL_LINE_STRIP,     GL_POINTS};
    assert(topology != kPrimitiveQuads);
    assert(Gles::Context::GetCurrent());
    // Has to precede BeforeDrawCall, which hands the state holding the topology to the code that
    // prepares the draw.
    SetDrawTopology(topology);
    GfxDevice& device = GetExecutingGfxDevice();
    device.BeforeDrawCall(immediateMode);
    GfxDeviceStats& stats = device.GetLiveStats();
    // Asked once, so that both ends of the measurement agree. If timing were switched on between
    // two separate checks, start would be 0 and the whole tick count would be added.
    const bool isTimed = AreDrawCallsTimed();
    const uint64_t start = isTimed ? GetTicks() : 0;
    call(modes[topology]);
    if (isTimed) stats.drawTicks += GetTicks() - start;
    stats.AddDrawCall(GetPrimitiveCount(elementCount, topology), vertexCount);
}

void DrawVerticesGLES(PrimitiveTopology topology, int vertexCount, bool immediateMode) {
    Draw(topology, vertexCount, vertexCount, immediateMode, [=](GLenum mode) { gl.DrawArrays(mode, 0, vertexCount); });
}
void DrawIndicesGLES(PrimitiveTopology topology, int indexCount, const void* indices, int vertexCount,
                     bool immediateMode) {
    // Indices are 16 bits wide, so one call can reach vertices 0 to 65535 at most.
    Draw(topology, indexCount, vertexCount, immediateMode,
         [=](GLenum mode) { gl.DrawElements(mode, indexCount, GL_UNSIGNED_SHORT, indices); });
}
