#pragma once
#include "Runtime/Kinetra/Values/ValueArray.h"

// The curves of a clip, in three sections, and their sampling. Curves are numbered across the sections: streamed, then
// dense, then constant. Times are in seconds.
namespace kinetra {

/// From its frame's time on, and until its next key, a curve is ((a u + b) u + c) u + d with u the time since then.
struct StreamedKey {
    uint32_t curve;
    float a, b, c, d;
};

/// The header of a frame in the stream. Its keys follow it.
struct StreamedFrame {
    float time;
    uint32_t keyCount;
};

inline constexpr uint32_t kStreamedFrameWords = sizeof(StreamedFrame) / sizeof(uint32_t);
inline constexpr uint32_t kStreamedKeyWords = sizeof(StreamedKey) / sizeof(uint32_t);

/// Piecewise cubic curves with irregular keys, all sorted into one stream of frames in ascending time.
struct StreamedClip {
    static constexpr const char* kTypeName = "StreamedClip";
    BlobArray<uint32_t> data;
    uint32_t curveCount = 0;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(data, "data");
        t.Transfer(curveCount, "curveCount");
    }
};

/// Curves sampled at a fixed rate, and interpolated linearly.
struct DenseClip {
    static constexpr const char* kTypeName = "DenseClip";
    int32_t m_FrameCount = 0;
    uint32_t m_CurveCount = 0;
    float m_SampleRate = 0; // frames a second
    float m_BeginTime = 0;
    BlobArray<float> m_SampleArray; // m_CurveCount values for each frame

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_FrameCount, "m_FrameCount");
        t.Transfer(m_CurveCount, "m_CurveCount");
        t.Transfer(m_SampleRate, "m_SampleRate");
        t.Transfer(m_BeginTime, "m_BeginTime");
        t.Transfer(m_SampleArray, "m_SampleArray");
    }
};

/// One value for each curve that never changes.
struct ConstantClip {
    static constexpr const char* kTypeName = "ConstantClip";
    BlobArray<float> data;

    template <class Kind> void Transfer(Kind& t) { t.Transfer(data, "data"); }
};

struct Clip {
    static constexpr const char* kTypeName = "Clip";
    StreamedClip m_StreamedClip;
    DenseClip m_DenseClip;
    ConstantClip m_ConstantClip;
    OffsetPtr<ValueArrayConstant> m_Binding; // stored, but not used: AnimationClip has the bindings

    uint32_t FirstConstantCurve() const { return m_StreamedClip.curveCount + m_DenseClip.m_CurveCount; }
    uint32_t CurveCount() const { return FirstConstantCurve() + m_ConstantClip.data.size(); }

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_StreamedClip, "m_StreamedClip");
        t.Transfer(m_DenseClip, "m_DenseClip");
        t.Transfer(m_ConstantClip, "m_ConstantClip");
        t.Transfer(m_Binding, "m_Binding");
    }
};

/// The cursor of one instance in one stream. Playing forwards reads each frame once; it restarts when time goes back.
struct StreamedClipMemory {
    /// The current keys of four curves, one in each lane. A curve has the value 0 before its first key.
    struct FourKeys {
        float4 time, a, b, c, d;
    };
    std::span<FourKeys> cache;
    float time = -std::numeric_limits<float>::infinity();
    uint32_t cursor = 0; // the first word of the first frame not yet applied
};

struct ClipMemory {
    StreamedClipMemory streamed;
    uint32_t constantCount = 0; // how many of the constant curves SampleClip copies
};

struct ClipOutput {
    std::span<float> values; // one for each curve
};

/// SampleClip will write the first curveCount curves; but never fewer than the streamed and dense ones.
ClipMemory* CreateClipMemory(const Clip& clip, uint32_t curveCount, Allocator& allocator);
void DestroyClipMemory(ClipMemory* memory, Allocator& allocator);
ClipOutput* CreateClipOutput(uint32_t curveCount, Allocator& allocator);
void DestroyClipOutput(ClipOutput* output, Allocator& allocator);

void SampleClip(const Clip& clip, float time, ClipMemory& memory, ClipOutput& output);
float SampleClipCurve(const Clip& clip, float time, ClipMemory& memory, uint32_t curve);

void SampleStreamedClip(const StreamedClip& clip, StreamedClipMemory& memory, float* values, float time);
/// Holds the first and the last frame outside the clip's range, but extrapolates within one frame before its start.
void SampleDenseClip(const DenseClip& clip, float* values, float time);
void SampleConstantClip(const ConstantClip& clip, uint32_t count, float* values);

/// Bindings number curves in 16 bits.
inline constexpr uint32_t kMaxClipCurveCount = 32767;

/// What is wrong with a stored clip, or null when it can be sampled.
const char* FindFault(const Clip& clip);

} // namespace kinetra
