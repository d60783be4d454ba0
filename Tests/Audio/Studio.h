#pragma once
#include "Packer/PackSound.h"
#include "Runtime/Audio/AudioListener.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Audio/RegisterAudio.h"
#include "Runtime/Bindings/Audio/BindAudio.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>
#include <numbers>

using Samples = std::vector<float>;
constexpr int kRate = SoundKit::kMixRate, kBlock = 512;
constexpr float kCentre = 0.7071f; // what each side gets of a mono sound in the middle

inline Samples Tone(double frequency, int frames = kRate, float amplitude = 0.5f) {
    Samples samples(frames);
    for (int i = 0; i < frames; ++i)
        samples[i] = amplitude * float(std::cos(2 * std::numbers::pi * frequency * i / kRate));
    return samples;
}
inline float Peak(std::span<const float> samples) {
    float peak = 0;
    for (const float sample : samples) peak = std::max(peak, std::abs(sample));
    return peak;
}
inline float LargestStep(const Samples& samples) {
    float step = 0;
    for (size_t i = 1; i < samples.size(); ++i) step = std::max(step, std::abs(samples[i] - samples[i - 1]));
    return step;
}
inline double MeasureFrequency(const Samples& samples) {
    int crossings = 0;
    for (size_t i = 1; i < samples.size(); ++i) crossings += (samples[i] < 0) != (samples[i - 1] < 0);
    return crossings / 2.0 * kRate / double(samples.size());
}
inline ptrdiff_t FindFirstSound(const Samples& samples) {
    return std::ranges::find_if(samples, [](float sample) { return sample != 0; }) - samples.begin();
}

/// The audio area with a listener at the origin, rendering on request.
struct Studio : testing::Test {
    struct OnRequest {
        OnRequest() { SoundKit::System::rendersOnRequest = true; }
        ~OnRequest() { SoundKit::System::rendersOnRequest = false; }
    } onRequest;
    ScriptWorld world{{RegisterSettings, RegisterAudio, BindAudio}};
    AudioListener* listener = GameObject::Create("Ear")->AddComponent<AudioListener>();

    static void Change(Object* object, const StoredFields& fields) {
        SetFields(object, fields);
        object->AwakeAfterLoad(kAwakeFieldsWritten);
    }
    static AudioClip& MakeClip(const Samples& samples, const StoredFields& fields = {}) {
        AudioClip& clip = *PPtr<AudioClip>(PackSoundSamples("Clip", {samples, kRate}, fields).instanceID);
        clip.AwakeAfterLoad(kAwakeCreated);
        return clip;
    }
    static AudioSource& MakeSource(AudioClip* clip, const StoredFields& fields = {}, Vector3f position = {0, 0, 1}) {
        AudioSource& source = *GameObject::Create("Source")->AddComponent<AudioSource>();
        Move(source, position);
        Change(&source, fields);
        source.SetAudioClip(clip);
        return source;
    }
    static AudioSource& Play(const Samples& samples, const StoredFields& fields = {}, Vector3f position = {0, 0, 1}) {
        AudioSource& source = MakeSource(&MakeClip(samples), fields, position);
        source.Play();
        return source;
    }
    static void Move(Component& component, Vector3f to) { component.GetGameObject()->GetTransform()->SetPosition(to); }
    static Component* Add(Component& beside, const char* className, const StoredFields& fields = {}) {
        Component* added = beside.GetGameObject()->AddComponent(ClassRegistry::NameToClassID(className));
        Change(added, fields);
        return added;
    }
    /// Runs one update, renders that many blocks, and returns one side of them.
    static Samples Hear(int blocks = 8, int side = 0) {
        GetAudioManager().Update();
        Samples both(size_t(blocks * kBlock * 2)), one;
        GetSoundSystem()->Render(both);
        for (size_t i = size_t(side); i < both.size(); i += 2) one.push_back(both[i]);
        return one;
    }
    static float HearSettledLevel(int side = 0) {
        Hear();
        return Peak(Hear(8, side));
    }
};
