// How an audio source passes its settings, its position and the values of its distance curves on to its channels.
#include "Runtime/Audio/AudioClip.h"
#include "Runtime/Audio/AudioListener.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Audio/Filters/AudioLowPassFilter.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Modules/IPhysics.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Physics/Rigidbody.h"

using SoundKit::Channel;
using SoundKit::Limit;

constexpr int kLeastPriority = 255;
constexpr float kHighestStoredPitch = 3, kHighestDopplerLevel = 5;
constexpr float kTinyDistance = 0.000001f, kFarthest = std::numeric_limits<float>::max();

static void MendCurve(AnimationCurve& curve, std::initializer_list<Keyframe> defaultKeys) {
    AnimationCurve::Keys& keys = curve.ChangeKeys();
    if (keys.empty()) keys = defaultKeys;
    if (keys.size() == 1) keys[0].value = Limit(keys[0].value, 0, 1);
}

void AudioSource::CheckConsistency() {
    m_Volume = Limit(m_Volume, 0, 1);
    m_Priority = std::clamp(m_Priority, 0, kLeastPriority);
    m_Pitch = Limit(m_Pitch, -kHighestStoredPitch, kHighestStoredPitch);
    m_DopplerLevel = Limit(m_DopplerLevel, 0, kHighestDopplerLevel);
    m_MinDistance = Limit(m_MinDistance, 0, kFarthest);
    m_MaxDistance = Limit(m_MaxDistance, m_MinDistance + kTinyDistance, kFarthest);
    MendCurve(m_RolloffCurve, {{0, 1}, {1, 0}});
    MendCurve(m_PanLevelCurve, {{0, 1}});
    MendCurve(m_SpreadCurve, {{0, 0}});
}

// ---- settings

void AudioSource::ApplyAllProperties() {
    ApplyProperties(m_Channel, 1, m_Loop);
    for (const OneShot& oneShot : m_OneShots) ApplyProperties(oneShot.channel, oneShot.volumeScale, false);
    if (!m_Channel.GetCurrentSound()) return;
    if (const AudioClip* clip = m_AudioClip) m_Channel.SetMode(clip->Is3D() ? SoundKit::k3D : SoundKit::k2D);
}

void AudioSource::ApplyProperties(Channel channel, float volumeScale, bool loops) const {
    if (!channel.IsPlaying()) return;
    channel.Set3DConeSettings(m_ConeInsideAngle, m_ConeOutsideAngle, m_ConeOutsideVolume);
    channel.SetReverbLevel(m_BypassReverbZones ? SoundKit::kSilentLevel : 0);
    channel.Set3DDopplerLevel(m_DopplerLevel);
    if (const SoundKit::Sound* sound = channel.GetCurrentSound())
        channel.SetFrequency(m_Pitch * float(sound->GetFormat().frequency));
    channel.SetPriority(m_Priority);
    channel.Set3DMinMaxDistance(m_MinDistance, m_MaxDistance);
    channel.SetPan(m_Pan2D);
    channel.SetVolume(m_Volume * volumeScale);
    channel.SetMode(loops ? SoundKit::kLoop : SoundKit::kLoopOff);
    channel.SetMute(m_Mute);
}

void AudioSource::SetPitch(float pitch) {
    if (!std::isfinite(pitch)) {
        ReportErrorAbout(GetInstanceID(),
                         std::isnan(pitch)
                             ? "Attempt to set pitch to NaN value in AudioSource::SetPitch ignored!"
                             : "Attempt to set pitch to infinite value in AudioSource::SetPitch ignored!");
        return;
    }
    m_Pitch = pitch;
    ApplyAllProperties();
}

void AudioSource::SetVolume(float volume) {
    m_Volume = Limit(volume, 0, 1);
    ApplyAllProperties();
}

void AudioSource::SetPriority(int priority) {
    m_Priority = std::clamp(priority, 0, kLeastPriority);
    ApplyAllProperties();
}

void AudioSource::SetMinDistance(float distance) {
    m_MinDistance = Limit(distance, 0, kFarthest);
    ApplyAllProperties();
}

void AudioSource::SetMaxDistance(float distance) {
    m_MaxDistance = Limit(distance, m_MinDistance, kFarthest);
    ApplyAllProperties();
}

void AudioSource::SetPan(float pan) {
    m_Pan2D = Limit(pan, -1, 1);
    ApplyAllProperties();
}

void AudioSource::SetLoop(bool loop) {
    m_Loop = loop;
    ApplyAllProperties();
}

void AudioSource::SetMute(bool mute) {
    m_Mute = mute;
    ApplyAllProperties();
}

void AudioSource::SetDopplerLevel(float level) {
    m_DopplerLevel = Limit(level, 0, kHighestDopplerLevel);
    ApplyAllProperties();
}

void AudioSource::SetConeInsideAngle(float degrees) {
    m_ConeInsideAngle = degrees;
    ApplyAllProperties();
}

void AudioSource::SetConeOutsideAngle(float degrees) {
    m_ConeOutsideAngle = degrees;
    ApplyAllProperties();
}

void AudioSource::SetConeOutsideVolume(float volume) {
    m_ConeOutsideVolume = Limit(volume, 0, 1);
    ApplyAllProperties();
}

void AudioSource::SetIgnoreListenerVolume(bool ignore) {
    m_IgnoresListenerVolume = ignore;
    ApplyFilterRouting();
}

// ---- position and distance

void AudioSource::UpdateChannels() {
    if (!IsActiveAndEnabled()) return;
    std::erase_if(m_OneShots, [](const OneShot& oneShot) { return !oneShot.channel.IsPlaying(); });
    if (m_Channel && !m_Channel.IsPlaying()) StopMainChannel();
    if (!m_Channel && m_OneShots.empty()) return AudioManager::UntrackSource(*this); // its filters stay, and ring out

    m_Velocity = GetVelocity();
    if (IPhysics* physics = GetIPhysics())
        if (const auto* body = GetGameObject()->FindComponent<Rigidbody>(); body && !body->IsKinematic())
            m_Velocity = physics->GetRigidbodyVelocity(*body);
    FollowDistanceCurves();
    Update3DAttributes(m_Channel);
    for (const OneShot& oneShot : m_OneShots) Update3DAttributes(oneShot.channel);
}

void AudioSource::FollowDistanceCurves() {
    const AudioListener* listener = GetAudioManager().GetFirstListener();
    if (!listener) return;
    const float fraction = Limit(Magnitude(GetPosition() - listener->GetPosition()) / m_MaxDistance, 0, kFarthest);
    const auto evaluate = [&](AnimationCurve& curve) {
        return curve.GetKeys().size() == 1 ? curve.GetKeys()[0].value : curve.EvaluateClamp(fraction);
    };
    m_PanLevel = evaluate(m_PanLevelCurve);
    if (m_AudioClip.GetInstanceID()) m_Spread = evaluate(m_SpreadCurve);
    if (auto* filter = GetGameObject()->FindComponent<AudioLowPassFilter>()) filter->FollowDistance(fraction);
}

void AudioSource::Update3DAttributes(Channel channel) {
    channel.Set3DAttributes(ToSoundKit(GetPosition()), ToSoundKit(m_Velocity));
    channel.Set3DPanLevel(m_PanLevel);
    channel.Set3DSpread(m_Spread * 360);
}

float AudioSource::CalculateRolloff(float distance) {
    float gain = 1;
    if (m_RolloffMode == RolloffMode::Logarithmic) {
        if (distance > m_MinDistance)
            distance = m_MinDistance + GetAudioManager().GetRolloffScale() * (distance - m_MinDistance);
        gain = m_MinDistance / std::max(distance, kTinyDistance);
    } else if (m_RolloffMode == RolloffMode::Linear && m_MaxDistance > m_MinDistance) {
        gain = (m_MaxDistance - distance) / (m_MaxDistance - m_MinDistance);
    } else if (m_RolloffMode == RolloffMode::Custom && m_MaxDistance > 0) {
        gain = m_RolloffCurve.Evaluate(Limit(distance / m_MaxDistance, 0, kFarthest));
    }
    return Limit(gain, 0, 1);
}

float SourceRolloffCallback(Channel channel, float distance) {
    AudioSource* source = AudioSource::GetSourceFromChannel(channel);
    return source ? source->CalculateRolloff(distance) : 0;
}
