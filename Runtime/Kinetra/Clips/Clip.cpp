#include "Runtime/Kinetra/Clips/Clip.h"
#include "Runtime/Kinetra/Blobs/Records.h"
#include "Runtime/Math/FloatToInt.h"
#include <algorithm>
#include <cassert>

namespace kinetra {

static constexpr uint32_t kLanes = 4;
using FourKeys = StreamedClipMemory::FourKeys;

// ---- records

ClipMemory* CreateClipMemory(const Clip& clip, uint32_t curveCount, Allocator& allocator) {
    auto* memory = New<ClipMemory>(allocator);
    if (!memory) return nullptr;
    PartMaker make(allocator);
    memory->streamed.cache = make.Span<FourKeys>((clip.m_StreamedClip.curveCount + kLanes - 1) / kLanes);
    const uint32_t firstConstant = clip.FirstConstantCurve();
    memory->constantCount = std::clamp(curveCount, firstConstant, clip.CurveCount()) - firstConstant;
    return make.Finish(memory, DestroyClipMemory);
}

void DestroyClipMemory(ClipMemory* memory, Allocator& allocator) {
    if (!memory) return;
    DeallocateBlob(memory->streamed.cache.data(), allocator);
    DeallocateBlob(memory, allocator);
}

ClipOutput* CreateClipOutput(uint32_t curveCount, Allocator& allocator) {
    auto* output = New<ClipOutput>(allocator);
    if (!output) return nullptr;
    PartMaker make(allocator);
    output->values = make.Span<float>(curveCount);
    return make.Finish(output, DestroyClipOutput);
}

void DestroyClipOutput(ClipOutput* output, Allocator& allocator) {
    if (!output) return;
    DeallocateBlob(output->values.data(), allocator);
    DeallocateBlob(output, allocator);
}

// ---- the streamed section

template <class T> static T ReadAt(const uint32_t* words) {
    T value;
    memcpy(&value, words, sizeof value);
    return value;
}

static void SetLane(float4& vector, uint32_t lane, float value) {
    memcpy(reinterpret_cast<std::byte*>(&vector) + lane * sizeof value, &value, sizeof value);
}

static void SeekStreamedClip(const StreamedClip& clip, StreamedClipMemory& memory, float time) {
    if (time == memory.time) return;
    if (!(time > memory.time)) { // also when either is NaN
        std::ranges::fill(memory.cache, FourKeys());
        memory.cursor = 0;
    }
    memory.time = time;

    const uint32_t* cursor = clip.data.begin() + memory.cursor;
    for (const uint32_t* const end = clip.data.end(); cursor != end;) {
        const auto frame = ReadAt<StreamedFrame>(cursor);
        if (!(frame.time <= time)) break;
        cursor += kStreamedFrameWords;
        // A first frame at minus infinity would give 0 * infinity in its cubics.
        const float keyTime = std::max(frame.time, std::numeric_limits<float>::lowest());
        for (uint32_t i = 0; i < frame.keyCount; ++i, cursor += kStreamedKeyWords) {
            const auto key = ReadAt<StreamedKey>(cursor);
            FourKeys& keys = memory.cache[key.curve / kLanes];
            const uint32_t lane = key.curve % kLanes;
            SetLane(keys.time, lane, keyTime);
            SetLane(keys.a, lane, key.a);
            SetLane(keys.b, lane, key.b);
            SetLane(keys.c, lane, key.c);
            SetLane(keys.d, lane, key.d);
        }
    }
    memory.cursor = uint32_t(cursor - clip.data.begin());
}

static float4 EvaluateCubics(const FourKeys& keys, float time) {
    const float4 u = float4All(time) - keys.time;
    return ((keys.a * u + keys.b) * u + keys.c) * u + keys.d;
}

void SampleStreamedClip(const StreamedClip& clip, StreamedClipMemory& memory, float* values, float time) {
    SeekStreamedClip(clip, memory, time);
    const FourKeys* keys = memory.cache.data();
    uint32_t left = clip.curveCount;
    for (; left >= kLanes; left -= kLanes, values += kLanes)
        Simd::Store(values, toLanes(EvaluateCubics(*keys++, time)));
    if (left == 0) return;
    const Simd::Float4 last = toLanes(EvaluateCubics(*keys, time));
    for (uint32_t lane = 0; lane < left; ++lane) values[lane] = last[lane];
}

// ---- the dense section

namespace {
struct DenseFrames {
    const float *from, *to;
    float fraction;

    DenseFrames(const DenseClip& clip, float time) {
        float whole;
        fraction = std::modf((time - clip.m_BeginTime) * clip.m_SampleRate, &whole);
        const auto frame = [&](int64_t index) {
            return clip.m_SampleArray.data() + std::clamp<int64_t>(index, 0, clip.m_FrameCount - 1) * clip.m_CurveCount;
        };
        const int64_t index = FloatToInt(whole);
        from = frame(index);
        to = frame(index + 1);
    }
    float Sample(uint32_t curve) const { return from[curve] + fraction * (to[curve] - from[curve]); }
    Simd::Float4 SampleFour(uint32_t curve) const {
        const Simd::Float4 start = Simd::Load(from + curve);
        return start + fraction * (Simd::Load(to + curve) - start);
    }
};
} // namespace

void SampleDenseClip(const DenseClip& clip, float* values, float time) {
    const DenseFrames frames(clip, time);
    const uint32_t count = clip.m_CurveCount;
    uint32_t curve = 0;
    for (; curve + kLanes <= count; curve += kLanes) Simd::Store(values + curve, frames.SampleFour(curve));
    for (; curve < count; ++curve) values[curve] = frames.Sample(curve);
}

// ---- the whole clip

void SampleConstantClip(const ConstantClip& clip, uint32_t count, float* values) {
    assert(count <= clip.data.size());
    std::copy_n(clip.data.begin(), count, values);
}

void SampleClip(const Clip& clip, float time, ClipMemory& memory, ClipOutput& output) {
    assert(output.values.size() >= clip.FirstConstantCurve() + memory.constantCount);
    float* values = output.values.data();
    if (clip.m_StreamedClip.curveCount) SampleStreamedClip(clip.m_StreamedClip, memory.streamed, values, time);
    values += clip.m_StreamedClip.curveCount;
    if (clip.m_DenseClip.m_CurveCount) SampleDenseClip(clip.m_DenseClip, values, time);
    values += clip.m_DenseClip.m_CurveCount;
    SampleConstantClip(clip.m_ConstantClip, memory.constantCount, values);
}

float SampleClipCurve(const Clip& clip, float time, ClipMemory& memory, uint32_t curve) {
    assert(curve < clip.CurveCount());
    if (curve >= clip.FirstConstantCurve()) return clip.m_ConstantClip.data[curve - clip.FirstConstantCurve()];
    if (curve >= clip.m_StreamedClip.curveCount)
        return DenseFrames(clip.m_DenseClip, time).Sample(curve - clip.m_StreamedClip.curveCount);
    SeekStreamedClip(clip.m_StreamedClip, memory.streamed, time);
    return toLanes(EvaluateCubics(memory.streamed.cache[curve / kLanes], time))[curve % kLanes];
}

// ---- checks

static const char* FindFault(const StreamedClip& clip) {
    float previousTime = -std::numeric_limits<float>::infinity();
    for (const uint32_t *cursor = clip.data.begin(), *end = clip.data.end(); cursor != end;) {
        if (end - cursor < kStreamedFrameWords) return "its streamed data ends inside a frame";
        const auto frame = ReadAt<StreamedFrame>(cursor);
        cursor += kStreamedFrameWords;
        if (frame.keyCount > (end - cursor) / kStreamedKeyWords) return "its streamed data ends inside a frame";
        if (!(frame.time >= previousTime)) return "its streamed frames are not in the order of their times";
        previousTime = frame.time;
        for (uint32_t i = 0; i < frame.keyCount; ++i, cursor += kStreamedKeyWords)
            if (ReadAt<StreamedKey>(cursor).curve >= clip.curveCount) return "a streamed key names a curve it lacks";
    }
    return nullptr;
}

const char* FindFault(const Clip& clip) {
    const DenseClip& dense = clip.m_DenseClip;
    if (uint64_t(clip.m_StreamedClip.curveCount) + dense.m_CurveCount + clip.m_ConstantClip.data.size() >
        kMaxClipCurveCount)
        return "it has too many curves";
    if (dense.m_CurveCount && dense.m_FrameCount < 1) return "its dense curves have no frames";
    if (uint64_t(dense.m_FrameCount) * dense.m_CurveCount > dense.m_SampleArray.size())
        return "its dense curves lack samples";
    return FindFault(clip.m_StreamedClip);
}

} // namespace kinetra
