#pragma once
#include "Platform/Sound/DSP.h"
#include "Runtime/Scripting/ScriptMethodCaller.h"
#include <cstdint>

class AudioSource;
class ScriptBufferPool;
namespace Script {
class ScriptObject;
}

constexpr const char* kOnAudioFilterRead = "OnAudioFilterRead";

/// The unit of a script that has `void OnAudioFilterRead(Array<float>& data, int32_t channels)`. The script changes a
/// block of interleaved samples in place, on the mixer's thread; if it throws, the block stays as it was. Disabling or
/// releasing the unit waits for a call that is running, so OnDisable and OnDestroy never meet one.
class AudioCustomFilter : public Labeled<MemLabel::Audio> {
public:
    explicit AudioCustomFilter(ScriptBehaviour& behaviour); // reports a method with another signature
    ~AudioCustomFilter() { ReleaseDSP(); }

    SoundKit::DSP* GetOrCreateDSP(); // null without a sound system
    SoundKit::DSP* GetDSP() const { return m_DSP.get(); }
    void ReleaseDSP();

    AudioSource* playingSource = nullptr; // which has the unit as its main channel

private:
    void CreateDSP();
    static void ReadCallback(void* filter, const float* input, float* output, int frames, int channels);

    const ScriptBehaviour& m_Behaviour;
    // All that the mixer reads. Plain pointers, which the script half outlasts: no reference is counted on that thread.
    const Script::Method* m_Method;
    Script::ScriptObject* const m_Script;
    const int32_t m_InstanceID;
    ScriptBufferPool* m_Pool = nullptr;
    std::unique_ptr<SoundKit::DSP> m_DSP;
};

/// The behaviour's side: it gets its filter on the first request, and switches it on and off.
class AudioFilterCaller final : public ScriptMethodCaller {
public:
    using ScriptMethodCaller::ScriptMethodCaller;
    SoundKit::DSP* GetOrCreateDSP();
    void ReleaseDSP();

private:
    void Joined() override;
    void Left() override;
    void Ended() override { m_Filter.reset(); }
    std::unique_ptr<AudioCustomFilter> m_Filter;
};
