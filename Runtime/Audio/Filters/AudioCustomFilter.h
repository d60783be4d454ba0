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
    void ApplyBypass(); // the script is heard while it is enabled and the game isn't paused

    AudioSource* playingSource = nullptr; // the source that plays the unit on its main channel, or null

private:
    void CreateDSP();
    static void ReadCallback(void* filter, const float* input, float* output, int frames, int channels);

    const ScriptBehaviour& m_Behaviour;
    // Everything that the mixer's thread reads. The script half outlives the filter, so plain pointers do, and that
    // thread counts no references.
    const Script::Method* m_Method;
    Script::ScriptObject* const m_Script;
    const int32_t m_InstanceID;
    ScriptBufferPool* m_Pool = nullptr;
    std::unique_ptr<SoundKit::DSP> m_DSP;
};

/// Owns the filter of one behaviour: creates it on the first request, and bypasses it while the behaviour is disabled.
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
