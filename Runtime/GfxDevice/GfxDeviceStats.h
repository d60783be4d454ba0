#pragma once
#include <cstdint>

/// What a device did in a frame. Ticks are those of the system's steady clock: see Runtime/Threads/Time.h.
class GfxDeviceStats {
public:
    virtual ~GfxDeviceStats() = default;

    int32_t renderTargetChanges = 0;
    int32_t vertexBufferUploads = 0, vertexBufferUploadBytes = 0;
    int32_t indexBufferUploads = 0, indexBufferUploadBytes = 0;

    int32_t drawCalls = 0, triangles = 0, trianglesSent = 0, vertices = 0;
    int32_t batches = 0, batchedDrawCalls = 0, batchedTriangles = 0, batchedVertices = 0;
    uint64_t drawTicks = 0, batchingTicks = 0, clearTicks = 0;

    // The render loops write these three.
    int32_t shadowCasters = 0;
    uint64_t renderLoopTicks = 0, cameraTicks = 0;

    float renderTime = 0, secondTime = 0; // seconds

    void AddDrawCall(int primitiveCount, int vertexCount) {
        ++drawCalls;
        triangles += primitiveCount;
        trianglesSent += primitiveCount;
        vertices += vertexCount;
    }

    void Clear();      // all but the seconds
    void ClearTimes(); // the render loops' three, and the render time

    void BeginTimer();
    void EndRenderTimer();
    void EndSecondTimer();

    void CopyCounters(const GfxDeviceStats& from); // and the second time
    void CopyTimes(const GfxDeviceStats& from);    // what ClearTimes clears

    /// A negative p3, p4, p5 or p6 keeps the value that is there.
    virtual void SetLimits(int32_t p1, int32_t p2, int32_t p3, int32_t p4, int32_t p5, int32_t p6);
    int32_t GetDerivedSize() const { return m_DerivedSize; }

private:
    int32_t m_Limits[6] = {64, 64, 4, 4, 4, 0};
    int32_t m_DerivedSize = 0xC000;
    double m_TimerStart = 0;
    bool m_TimerRunning = false;
};
