#pragma once
#include <cstdint>

// Ticks are those of Runtime/Core/Time.h.

/// What the device counts.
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

/// What the render loops count.
struct RenderLoopCounters {
    int32_t shadowCasters = 0;
    uint64_t renderLoopTicks = 0, cameraTicks = 0;
};

/// What a device did in a frame.
class GfxDeviceStats : public GfxDeviceCounters, public RenderLoopCounters {
public:
    float renderTime = 0, secondTime = 0; // seconds

    void Clear();      // all but the seconds
    void ClearTimes(); // the render loops' counters and the render time

    void BeginTimer();
    void EndRenderTimer() { renderTime += EndTimer(); }
    void EndSecondTimer() { secondTime += EndTimer(); }

    void CopyCounters(const GfxDeviceStats& from); // the device's, and the second time
    void CopyTimes(const GfxDeviceStats& from);    // what ClearTimes clears

    /// A negative p3, p4, p5 or p6 keeps what is there.
    void SetLimits(int32_t p1, int32_t p2, int32_t p3, int32_t p4, int32_t p5, int32_t p6);
    int32_t GetDerivedSize() const { return m_DerivedSize; }

private:
    float EndTimer();

    int32_t m_Limits[6] = {64, 64, 4, 4, 4, 0};
    int32_t m_DerivedSize = 0xC000;
    uint64_t m_TimerStart = 0;
};
