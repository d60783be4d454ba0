#include "Runtime/Audio/Filters/AudioFilter.h"
#include "Platform/Sound/ChannelGroup.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Audio/Filters/AudioCustomFilter.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void AudioFilter::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(AudioFilter)

void AudioFilter::CreateDSP() {
    if (m_DSP || IsDestroyed() || !GetSoundSystem()) return;
    m_DSP = SoundKit::DSP::Create(m_Type);
    if (m_DSP) m_DSP->SetBypass(!IsEnabled());
    UpdateParameters();
}

SoundKit::DSP* AudioFilter::GetDSP() {
    CreateDSP();
    return m_DSP.get();
}

void AudioFilter::UpdateParameters() {
    if (m_DSP) SetParameters(*m_DSP);
}

void AudioFilter::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    UpdateParameters();
}

void AudioFilter::JoinManager() {
    if (SoundKit::DSP* unit = GetDSP()) unit->SetBypass(false);
}

void AudioFilter::LeaveManager() {
    if (m_DSP) m_DSP->SetBypass(true);
}

static SoundKit::DSP* GetUnitOf(Component* component) {
    if (auto* filter = DynamicCast<AudioFilter>(component)) return filter->GetDSP();
    auto* script = DynamicCast<ScriptBehaviour>(component);
    auto* caller = script ? script->FindMethodCaller<AudioFilterCaller>() : nullptr;
    return caller ? caller->GetOrCreateDSP() : nullptr;
}

TempVector<SoundKit::DSP*> GetFilterDSPs(const GameObject& gameObject) {
    TempVector<SoundKit::DSP*> units;
    for (const GameObject::ComponentEntry& entry : gameObject.GetComponents())
        if (SoundKit::DSP* unit = GetUnitOf(entry.component.Get())) units.push_back(unit);
    return units;
}

void AddFiltersTo(SoundKit::ChannelGroup& group, const GameObject& gameObject) {
    for (SoundKit::DSP* unit : GetFilterDSPs(gameObject)) {
        const auto* script = static_cast<const AudioCustomFilter*>(unit->GetUserData());
        if (!script || !script->playingSource) group.AddDSP(*unit);
    }
}
