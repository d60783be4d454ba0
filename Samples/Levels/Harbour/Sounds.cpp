#include "Samples/Levels/Harbour/Sounds.h"
#include "Packer/PackSound.h"
#include <cmath>
#include <numbers>
#include <random>

constexpr int kFrequency = 22050;

/// `wave` returns the sample at a time in seconds. It is called in order of time, so it may keep state.
static PackedObject Synthesize(const char* name, int seconds, auto wave, const StoredFields& fields = {}) {
    std::vector<float> samples(size_t(seconds * kFrequency));
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = float(wave(double(i) / kFrequency));
    return PackSoundSamples(name, {samples, kFrequency}, fields);
}

static double Sine(double hertz, double time) { return std::sin(2 * std::numbers::pi * hertz * time); }

/// Noise that grows louder and brighter as each wave breaks.
static PackedObject MakeWaves() {
    constexpr int kSeconds = 12; // two waves, a large and a small one
    std::minstd_rand random;
    double surf = 0;
    const auto wave = [&](double time) {
        const double swell = std::pow(Sine(1.0 / kSeconds, time), 4) * (time < kSeconds / 2 ? 1 : 0.6);
        const double noise = 2.0 * double(random()) / double(random.max()) - 1;
        surf += (noise - surf) * (0.04 + 0.2 * swell);
        return surf * (0.4 + 0.6 * swell);
    };
    return Synthesize("Waves", kSeconds, wave, {{"m_3D", false}, {"m_Stream", 1}});
}

/// The partials of a church bell; the higher ones die sooner.
static double Bell(double time) {
    double sum = 0;
    for (const double partial : {0.5, 1.0, 1.2, 1.5, 2.0, 2.67})
        sum += Sine(620 * partial, time) * std::exp(-2 * partial * time);
    return sum / 6;
}

static double Horn(double time) {
    constexpr double kBlastSeconds = 2, kSwellSeconds = 0.15;
    double sum = 0;
    for (int harmonic = 1; harmonic <= 6; ++harmonic) sum += Sine(147 * harmonic, time) / harmonic;
    return sum / 3 * Mathf::Clamp01(float(std::min(time, kBlastSeconds - time) / kSwellSeconds));
}

void MakeHarbourSounds(const Ref<Transform>& scene, const Ref<Transform>& camera) {
    constexpr int kCavePreset = 9;
    AddComponent(camera, "AudioListener");
    AddComponent(Place(scene, "Waves"), "AudioSource",
                 {{"m_audioClip", MakeWaves()}, {"Loop", true}, {"m_Volume", 0.5f}, {"BypassReverbZones", true}});
    AddComponent(Place(scene, "Bell", {8.6f, 1, -14}), "AudioSource",
                 {{"m_audioClip", Synthesize("Bell", 7, Bell)}, {"Loop", true}, {"MinDistance", 8}});
    AddComponent(Place(scene, "Sea cave", {0, 4, -44}), "AudioReverbZone",
                 {{"m_ReverbPreset", kCavePreset}, {"m_MinDistance", 6}, {"m_MaxDistance", 14}});
}

void AddHorn(const Ref<Transform>& boat) {
    // Sailing boats are slow: their Doppler shift is exaggerated to be heard.
    AddComponent(
        boat, "AudioSource",
        {{"m_audioClip", Synthesize("Horn", 9, Horn)}, {"Loop", true}, {"MinDistance", 12}, {"DopplerLevel", 5}});
}
