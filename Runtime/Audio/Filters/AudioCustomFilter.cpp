#include "Runtime/Audio/Filters/AudioCustomFilter.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Audio/Filters/ScriptBufferPool.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Modules/IAudio.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptLog.h"
#include "ScriptCore/Type.h"

AudioCustomFilter::AudioCustomFilter(ScriptBehaviour& behaviour)
    : m_Behaviour(behaviour),
      m_Method(behaviour.FindMethod(kOnAudioFilterRead)),
      m_Script(behaviour.GetScriptingObject()),
      m_InstanceID(behaviour.GetInstanceID()) {
    if (m_Method && *m_Method->signature != typeid(void(Script::Array<float>&, int32_t))) {
        ReportErrorAbout(m_InstanceID,
                         "%s::OnAudioFilterRead is not called: it must be void OnAudioFilterRead(Array<float>& data, "
                         "int32_t channels).",
                         behaviour.ScriptClassNameOrEmpty());
        m_Method = nullptr;
    }
    CreateDSP();
}

void AudioCustomFilter::CreateDSP() {
    if (m_DSP || !m_Method || !GetSoundSystem()) return;
    m_Pool = &GetAudioManager().GetScriptBufferPool();
    m_DSP = SoundKit::DSP::Create(ReadCallback, this);
    ApplyBypass();
}

void AudioCustomFilter::ApplyBypass() {
    m_DSP->SetBypass(!m_Behaviour.IsActiveAndEnabled() || GetAudioManager().IsPaused());
}

SoundKit::DSP* AudioCustomFilter::GetOrCreateDSP() {
    CreateDSP();
    return m_DSP.get();
}

void AudioCustomFilter::ReleaseDSP() {
    if (playingSource) playingSource->Stop(true);
    m_DSP.reset();
}

void AudioCustomFilter::ReadCallback(void* userData, const float* input, float* output, int frames, int channels) {
    const auto& filter = *static_cast<const AudioCustomFilter*>(userData);
    const int32_t instanceID = filter.m_InstanceID; // without a device, the script may destroy the filter in this call
    const size_t length = size_t(frames * channels);
    Script::Array<float>& data = filter.m_Pool->GetFilterArray(length);
    std::copy_n(input, length, data.data());
    try {
        ScriptCallScope scope;
        void* const arguments[] = {&data, &channels};
        filter.m_Method->call(*filter.m_Method, filter.m_Script, arguments, nullptr);
        std::copy_n(data.data(), std::min(length, data.size()), output);
    } catch (...) { LogScriptException(instanceID); }
}

SoundKit::DSP* AudioFilterCaller::GetOrCreateDSP() {
    IAudio* audio = GetIAudio();
    if (!audio || !behaviour.IsActive()) return nullptr;
    if (!m_Filter) m_Filter.reset(audio->CreateAudioCustomFilter(behaviour));
    return audio->GetOrCreateCustomFilterDSP(*m_Filter);
}

void AudioFilterCaller::ReleaseDSP() {
    if (m_Filter) m_Filter->ReleaseDSP();
}

void AudioFilterCaller::Joined() {
    if (SoundKit::DSP* unit = GetOrCreateDSP()) GetIAudio()->SetCustomFilterBypass(*unit, false);
}

void AudioFilterCaller::Left() {
    if (!m_Filter) return;
    if (SoundKit::DSP* unit = GetIAudio()->GetCustomFilterDSP(*m_Filter))
        GetIAudio()->SetCustomFilterBypass(*unit, true);
}
