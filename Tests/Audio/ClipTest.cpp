#include "Runtime/Audio/AudioDownload.h"
#include "Runtime/Audio/AudioModule.h"
#include "Tests/Audio/Studio.h"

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

TEST_F(Clip, BrokenDataIsReportedOnce) {
    AudioSource& source = MakeSource(&MakeClip({0}, {{"m_AudioData", "RIFF and no more"}}));
    source.Play();
    source.Play();
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("can't be played")));
    std::unique_ptr<SoundKit::File> file;
    EXPECT_EQ(OpenFileRange("README.md", 1, UINT32_MAX, file), SoundKit::Result::FileBad);
}

namespace {
struct Download final : AudioDownload {
    void Retain() override { ++references; }
    void Release() override { --references; }
    const char* GetUrl() const override { return url; }
    void SetStreamingClip(AudioClip*) override {}
    void LockPartialData() override {}
    void UnlockPartialData() override {}
    const uint8_t* GetPartialData() const override { return reinterpret_cast<const uint8_t*>(file.data()); }
    size_t GetPartialSize() const override { return arrived; }
    float GetProgress() const override { return float(arrived) / float(file.size()); }
    bool IsDone() const override { return arrived == file.size(); }

    const char* url = "http://localhost/Tone.WAV";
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
    EXPECT_NEAR(double(early + countHeard()), kRate, kBlock); // it comes back with a ramp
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
