/*
 * Times the sound system's update and rendering against a hand-written mixing loop. One looping
 * sound plays on all channels; mix moves them, updates the system and renders a block into output.
 * The plain loop then fills the same array from the raw samples. Both share the block counter,
 * which mix alone advances.
 */
#include "Benchmarks/Objects/Ratio.h"
#include "Packer/PackSound.h"
#include "Platform/Sound/Sound.h"
#include "Platform/Sound/System.h"

using namespace SoundKit;

// An update and a block of 100 moving 3D channels, against a loop that only interpolates and adds the same samples.
static void Mix100Channels(benchmark::State& state) {
    constexpr int kFrames = 512, kLength = 44100;
    const std::vector<float> samples(kLength, 0.01f);
    const std::string file = EncodeWAV({samples});
    System::rendersOnRequest = true;
    System system;
    system.Init({});
    std::unique_ptr<Sound> sound;
    Sound::Create(OpenMemoryFile({reinterpret_cast<const uint8_t*>(file.data()), file.size()}), k3D | kLoop, {}, sound);
    Channel channels[kMaxChannels];
    for (Channel& channel : channels) system.PlaySound(*sound, false, kDefaultPriority, channel);

    float output[kFrames * kMixChannels];
    int block = 0;
    const auto mix = [&] {
        ++block;
        for (int i = 0; i < kMaxChannels; ++i)
            channels[i].Set3DAttributes({float(i - 50), 0, float(block % 9)}, {float(i), 0, 0});
        system.Update();
        system.Render(output);
    };
    const auto plainLoop = [&] {
        std::ranges::fill(output, 0.0f);
        for (int channel = 0; channel < kMaxChannels; ++channel) {
            // Positions are fixed point, with the sample index in the upper 32 bits and the
            // fraction in the lower. Channel 50 steps by 0.95 samples for each output frame.
            const uint64_t step = uint64_t((0.9 + 0.001 * channel) * 0x1p32);
            // The remainder keeps the start below 44100 - 1024 = 43076. As steps are shorter than
            // one sample, a block of 512 moves fewer than 512 samples on, and at[1] stays inside
            // the array.
            uint64_t position = uint64_t(block * kFrames % (kLength - 2 * kFrames)) << 32;
            for (int i = 0; i < kFrames; ++i, position += step) {
                const float* at = &samples[position >> 32];
                const float sample = at[0] + (at[1] - at[0]) * (float(uint32_t(position)) * 0x1p-32f);
                // The squares of the two gains, 0.36 and 0.64, add up to 1, so panning keeps the
                // power.
                output[2 * i] += sample * 0.6f;
                output[2 * i + 1] += sample * 0.8f;
            }
        }
        benchmark::DoNotOptimize(output);
    };
    CompareWith(state, mix, plainLoop);
}
BENCHMARK(Mix100Channels)->UseManualTime();
