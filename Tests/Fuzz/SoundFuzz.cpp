// Whatever a sound's file holds, it is refused, or it plays and loops with samples that a speaker can take.
#include "Packer/PackSound.h"
#include "Platform/Sound/Sound.h"
#include "Platform/Sound/System.h"
#include "Tests/Fuzz/Fuzz.h"

using namespace SoundKit;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    System::rendersOnRequest = true;
    System system;
    system.Init({});
    for (const uint32_t mode : {uint32_t(kCreateStream), uint32_t(kCreateCompressed), 0u}) {
        std::unique_ptr<Sound> sound;
        if (Sound::Create(OpenMemoryFile({data, size}), mode | kLoop, {}, sound) != Result::Ok) break;
        Channel channel;
        system.PlaySound(*sound, false, kDefaultPriority, channel);
        system.Update();
        float samples[4096];
        system.Render(samples);
        for (const float sample : samples)
            if (!(std::abs(sample) <= 1)) abort();
        if (sound->GetFormat().length > 10 * kMixRate) break; // decoding it whole would only be slow
    }
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    const std::vector<float> samples(600, 0.5f);
    return {ToSeed(EncodeWAV({samples})), ToSeed(EncodeWAV({samples, 8000, 2})),
            ToSeed(EncodeWAV({samples, 96000, 6}))};
}
