#pragma once
#include <cstdint>

// Times in ticks are GetTicks() of Runtime/Core/Time.h.

/// Counters that the device updates.
struct GfxDeviceCounters {
    int32_t renderTargetChanges = 0;
    int32_t vertexBufferUploads = 0, vertexBufferUploadBytes = 0;
    int32_t indexBufferUploads = 0, indexBufferUploadBytes = 0;

    int32_t drawCalls = 0, triangles = 0, trianglesSent = 0, vertices = 0;
    int32_t batches = 0, batchedDrawCalls = 0, batchedTriangles = 0, batchedVertices = 0;
    uint64_t drawTicks = 0, batchingTicks = 0, clearTicks = 0;

    void AddDrawCall(int primitiveCount, int vertexCount) {
        ++drawCalls;
        triangles += primitiveCount;
        trianglesSent += primitiveCount;
        vertices += vertexCount;
    }
    void AddBatch(int triangleCount, int vertexCount, int callCount) {
        ++batches;
        batchedDrawCalls += callCount;
        batchedTriangles += triangleCount;
        batchedVertices += vertexCount;
    }
};

/// Counters that the render loops update.
struct RenderLoopCounters {
    int32_t shadowCasters = 0;
    uint64_t renderLoopTicks = 0, cameraTicks = 0;
};

/// What a device did in a frame, and how much memory the screen takes.
class GfxDeviceStats : public GfxDeviceCounters, public RenderLoopCounters {
public:
    float renderTime = 0; // seconds on the main thread
    float secondTime = 0; // seconds added by EndSecondTimer, which no device calls

    void Clear();      // resets all counters, and keeps renderTime and secondTime
    void ClearTimes(); // resets the render loops' counters and renderTime

    void BeginTimer();
    void EndRenderTimer() { renderTime += EndTimer(); }
    void EndSecondTimer() { secondTime += EndTimer(); }

    void CopyCounters(const GfxDeviceStats& from); // the device's counters and secondTime
    void CopyTimes(const GfxDeviceStats& from);    // the render loops' counters and renderTime

    /// The size of the screen in pixels, and what its buffers hold. Each value after the height may be negative, which
    /// keeps the last one.
    void SetLimits(int32_t width, int32_t height, int32_t colorBytesPerSample, int32_t resolvedBytesPerPixel,
                   int32_t depthBytesPerSample, int32_t sampleCount);
    int32_t GetScreenBytes() const { return m_ScreenBytes; }

private:
    float EndTimer();

    int32_t m_ResolvedBytesPerPixel = 4, m_ColorBytesPerSample = 4, m_DepthBytesPerSample = 4;
    int32_t m_SampleCount = 0;
    int32_t m_ScreenBytes = 64 * 64 * (4 + 4 + 4);
    uint64_t m_TimerStart = 0;
};
