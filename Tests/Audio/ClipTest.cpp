#include "Runtime/Audio/AudioDownload.h"
#include "Runtime/Audio/AudioModule.h"
#include "Runtime/Objects/Loading/Duplicate.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/ResourceImage.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Audio/Studio.h"
#include "Tests/Support/TemporaryFolder.h"
#include <fstream>
#include <sndfile.h>

using testing::ElementsAre;
using testing::HasSubstr;
using Clip = Studio;

TEST_F(Clip, EveryLoadModeLoopsAndEndsAlike) {
    const Samples tone = Tone(333, 10007);
    Samples expected;
    for (const StoredFields& fields : {StoredFields(), {{"m_Stream", 1}}, {{"m_Stream", 1}, {"m_Type", 0}}}) {
        AudioSource& source = MakeSource(&MakeClip(tone, fields), {{"Loop", true}, {"m_Pitch", 1.25f}});
        source.Play();
        Samples heard = Hear(100);
        source.SetLoop(false);
        std::ranges::copy(Hear(20), std::back_inserter(heard));
        EXPECT_FALSE(source.IsPlaying());
        if (expected.empty()) expected = heard;
        EXPECT_TRUE(heard == expected);
    }
    EXPECT_GT(Peak(expected), 0.3f);
}

TEST_F(Clip, HasOneStreamForEachSimultaneousPlayback) {
    AudioClip& clip = MakeClip(Tone(0, 2000), {{"m_Stream", 1}, {"m_Type", 0}});
    for (int round = 0; round < 2; ++round) {
        MakeSource(&clip).Play();
        MakeSource(&clip).Play();
        EXPECT_NEAR(Peak(Hear()), kCentre, 1e-3);
        EXPECT_EQ(clip.CountStreamInstances(), 2u);
    }
    MakeSource(&clip).Play();
    GetAudioManager().Update();
    DestroyObjectChecked(&clip);
    EXPECT_EQ(Peak(Hear()), 0);
}

TEST_F(Clip, ACopySoundsAlike) {
    for (const int loadMode : {0, 1}) {
        AudioClip& clip = MakeClip(Tone(440), {{"m_Stream", loadMode}});
        MakeSource(DuplicateObject(*DuplicateObject(clip))).Play();
        const Samples heard = Hear(40);
        EXPECT_NEAR(Peak(heard), 0.5f * kCentre, 1e-3);
        EXPECT_NEAR(MeasureFrequency(heard), 440, 3);
        Hear(100);
    }
}

TEST_F(Clip, BrokenDataIsReportedOnce) {
    AudioSource& source = MakeSource(&MakeClip({0}, {{"m_AudioData", "RIFF and no more"}}));
    source.Play();
    source.Play();
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("can't be played")));
}

namespace {
struct Download final : AudioDownload {
    void Retain() override { ++references; }
    void Release() override { --references; }
    const char* GetUrl() const override { return url; }
    void LockPartialData() override {}
    void UnlockPartialData() override {}
    const uint8_t* GetPartialData() const override { return reinterpret_cast<const uint8_t*>(file.data()); }
    size_t GetPartialSize() const override { return arrived; }
    float GetProgress() const override { return float(arrived) / float(file.size()); }
    bool IsDone() const override { return arrived == file.size(); }

    const char* url = "http://localhost/Tone.WAV?version=1.2";
    std::string file = EncodeWAV({Tone(0), kRate});
    size_t arrived = 0;
    int references = 0;
};
} // namespace

TEST_F(Clip, PlaysWhileItDownloadsAndWaitsForTheRest) {
    Download download;
    AudioClip* clip = GetAudioModule().CreateAudioClipFromWWW(download, false, true, false, {});
    AudioSource& source = MakeSource(clip);
    source.Play();
    EXPECT_FALSE(source.IsPlaying());

    download.arrived = download.file.size() / 3;
    source.Play();
    const auto countHeard = [] {
        return std::ranges::count_if(Hear(100), [](float sample) { return sample > 0.35f; });
    };
    const auto early = countHeard();
    EXPECT_GT(early, kRate / 5);
    EXPECT_TRUE(source.IsPlaying());
    download.arrived = download.file.size();
    EXPECT_NEAR(double(early + countHeard()), kRate, kBlock); // it fades in again after the gap
    EXPECT_FALSE(source.IsPlaying());

    GetAudioManager().ReloadFMOD();
    source.Play();
    EXPECT_GT(countHeard(), kRate - 2);
    DestroyObjectChecked(clip);
    EXPECT_EQ(download.references, 0);

    download.url = "http://localhost/Tone.ogg";
    EXPECT_FALSE(GetAudioModule().CreateAudioClipFromWWW(download, false, true, false, {}));
    EXPECT_THAT(TakeReports(), ElementsAre("Streaming of 'ogg' on this platform is not supported"));
}

static std::string EncodeTone(int format, double frequency = 440) {
    const TemporaryFolder folder;
    const std::string path = folder / "tone";
    SF_INFO info = {0, kRate, 1, format, 0, 0};
    SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
    sf_write_float(file, Tone(frequency, 3 * kRate).data(), 3 * kRate);
    sf_close(file);
    return (std::ostringstream() << std::ifstream(path).rdbuf()).str();
}

/// A tracker module with one pattern, whose first note plays a looped square wave.
static std::string MakeModule() {
    constexpr size_t kSampleHeader = 42, kOrderCount = 950, kMagic = 1080, kPatternSize = 1024;
    std::string module(kMagic, 0);
    module.replace(kSampleHeader, 8, {0, 16, 0, 64, 0, 0, 0, 16}); // length, tuning, volume, loop
    module[kOrderCount] = 1;
    std::string pattern(kPatternSize, 0);
    pattern.replace(0, 3, "\x01\xAC\x10");
    return module + "M.K." + pattern + std::string(16, 100) + std::string(16, -100);
}

TEST_F(Clip, EveryFormatPlaysDecodedAndCompressed) {
    const std::pair<std::string, double> files[] = {{EncodeTone(SF_FORMAT_OGG | SF_FORMAT_VORBIS), 440},
                                                    {EncodeTone(SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III), 440},
                                                    {EncodeTone(SF_FORMAT_AIFF | SF_FORMAT_PCM_24), 440},
                                                    {MakeModule(), 260}};
    for (const auto& [file, frequency] : files)
        for (const int loadMode : {0, 1}) {
            AudioClip* clip = PPtr<AudioClip>(PackSoundBytes("Clip", file, {{"m_Stream", loadMode}}).instanceID);
            ASSERT_TRUE(clip && clip->LoadSound());
            AudioSource& source = MakeSource(clip, {{"Loop", true}});
            source.Play();
            Hear(800); // long enough to reach a later repetition
            EXPECT_NEAR(MeasureFrequency(Hear(40)), frequency, 4) << int(clip->GetFormat().type);
            source.Stop(true);
        }
}

TEST_F(Clip, ALoopOfADPCMHasNoGapAtItsSeam) {
    const std::string file = EncodeTone(SF_FORMAT_WAV | SF_FORMAT_MS_ADPCM, 0); // its last block is padded with silence
    for (const int loadMode : {0, 1}) {
        AudioClip* clip = PPtr<AudioClip>(PackSoundBytes("Clip", file, {{"m_Stream", loadMode}}).instanceID);
        ASSERT_TRUE(clip && clip->LoadSound());
        AudioSource& source = MakeSource(clip, {{"Loop", true}});
        source.Play();
        EXPECT_GT(std::ranges::min(Hear(3 * kRate / kBlock + 10)), 0.3f) << loadMode;
        source.Stop(true);
        Hear(1);
    }
}

TEST_F(Clip, ATrackerTuneKeepsItsBeatWhenItLoops) {
    constexpr int kTuneBlocks = 720; // 64 rows of 0.12 seconds
    for (const int loadMode : {0, 1}) {
        AudioClip* clip = PPtr<AudioClip>(PackSoundBytes("Clip", MakeModule(), {{"m_Stream", loadMode}}).instanceID);
        ASSERT_TRUE(clip && clip->LoadSound());
        AudioSource& source = MakeSource(clip, {{"Loop", true}});
        source.Play();
        const float level = Peak(Hear(kTuneBlocks - 5));
        for (int block = 0; block < 20; ++block) EXPECT_GT(Peak(Hear(1)), 0.8f * level) << loadMode;
        source.Stop(true);
        Hear(1);
    }
}

TEST_F(Clip, MPEGPlaysWhileItDownloads) {
    Download download;
    download.url = "http://localhost/Tone.mp3";
    download.file = EncodeTone(SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III);
    download.arrived = download.file.size() / 2;
    AudioClip* clip = GetAudioModule().CreateAudioClipFromWWW(download, false, true, false, {});
    AudioSource& source = MakeSource(clip);
    source.Play();
    EXPECT_NEAR(MeasureFrequency(Hear(60)), 440, 4);
    Hear(300);
    EXPECT_TRUE(source.IsPlaying());
    download.arrived = download.file.size();
    EXPECT_NEAR(MeasureFrequency(Hear(60)), 440, 4);
    DestroyObjectChecked(clip);
}

TEST_F(Clip, StreamsFromItsSideFileOnlyWhatLiesInside) {
    const std::string file = EncodeWAV({Tone(0), kRate});
    const TemporaryFolder folder;
    std::ofstream(folder / "side") << "Before" << file;
    const ResourceImage image(folder / "side", true);
    const ResourceImageGroup images = {nullptr, nullptr, &image};
    for (const uint32_t offset : {6, 7}) {
        // A stored clip: no name, 16 bits, WAV, 2D, streamed, and the size and offset in the side file.
        const uint32_t words[] = {0, 2, 20, 0, 2, uint32_t(file.size()), offset};
        MemoryCacheReader cache({reinterpret_cast<const uint8_t*>(words), sizeof words});
        StreamReadTransfer transfer(cache, 0, sizeof words);
        transfer.SetResourceImages(images);
        AudioClip* clip = CreateObjectAsleep<AudioClip>();
        clip->TransferBinaryRead(transfer);
        clip->AwakeAfterLoad(kAwakeFromFile);
        for (AudioClip* each : {clip, DuplicateObject(*clip)}) {
            AudioSource& source = MakeSource(each);
            source.Play();
            EXPECT_NEAR(HearSettledLevel(), offset == 6 ? 0.5f * kCentre : 0, 1e-3);
            source.Stop(true);
        }
        DestroyObjectChecked(clip);
    }
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("cut short")));
}
