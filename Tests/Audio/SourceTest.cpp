#include "Runtime/Audio/AudioModule.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Settings/TimeManager.h"
#include "ScriptApi/Media/AudioSource.h"
#include "Tests/Audio/Studio.h"

using testing::ElementsAre;
using Source = Studio;

TEST_F(Source, LoudnessFollowsDistanceAndPanningFollowsPosition) {
    AudioSource& source = Play(Tone(0), {{"Loop", true}, {"DopplerLevel", 0}});
    const struct {
        RolloffMode mode;
        float distance, gain;
    } cases[] = {{RolloffMode::Logarithmic, 0.5f, 1},
                 {RolloffMode::Logarithmic, 4, 0.25f},
                 {RolloffMode::Linear, 250.5f, 0.5f},
                 {RolloffMode::Linear, 600, 0},
                 {RolloffMode::Custom, 250, 0.5f}};
    for (const auto& [mode, distance, gain] : cases) {
        Change(&source, {{"rolloffMode", mode}});
        Move(source, {0, 0, distance});
        EXPECT_NEAR(HearSettledLevel(), 0.5f * kCentre * gain, 1e-3) << distance;
    }
    Move(source, {1, 0, 0});
    EXPECT_NEAR(HearSettledLevel(0), 0, 1e-3);
    EXPECT_NEAR(HearSettledLevel(1), 0.5f, 1e-3);
    Change(&source, {{"spreadCustomCurve.m_Curve", {{0, 0.5f, 0, 0}}}});
    EXPECT_NEAR(HearSettledLevel(0), 0.5f * kCentre, 1e-3);
}

TEST_F(Source, PitchAndVolumeChangeWithoutClicks) {
    AudioSource& source = Play(Tone(100, 4800), {{"Loop", true}});
    Samples heard;
    for (int i = 0; i < 40; ++i) {
        source.SetVolume(float(i % 2));
        source.SetPitch(i % 3 ? 1.37f : -0.6f);
        std::ranges::copy(Hear(1), std::back_inserter(heard));
    }
    source.Stop(true);
    std::ranges::copy(Hear(1), std::back_inserter(heard));
    EXPECT_LT(LargestStep(heard), 0.01f);

    source.SetPitch(1.5f);
    source.Play();
    EXPECT_NEAR(MeasureFrequency(Hear(94)), 150, 1);
    source.SetPitch(3e38f);
    EXPECT_LE(Peak(Hear()), 1);
}

TEST_F(Source, AllChannelsOfAnApproachingSourceAreShifted) {
    GetTimeManager().SetCaptureFrameRate(50);
    GetTimeManager().Update();
    GetTimeManager().Update();
    AudioSource& source = MakeSource(nullptr, {{"MinDistance", 100}}, {0, 0, 50});
    for (int i = 0; i < 2; ++i) source.PlayOneShot(MakeClip(Tone(1000, 5 * kRate)), 0.5f);
    EXPECT_NEAR(MeasureFrequency(Hear(40)), 1000, 2);               // the first position is no movement
    const float step = 34 / GetTimeManager().GetInverseDeltaTime(); // at a tenth of the speed of sound
    Move(source, {0, 0, 50 - step});
    Hear(1);
    Move(source, {0, 0, 50 - 2 * step});
    EXPECT_NEAR(MeasureFrequency(Hear(40)), 1000 / 0.9, 3);
    Move(source, {0, 0, 50 - 3 * step});
    Move(*listener, {0, 0, -20}); // a cut to another camera
    EXPECT_NEAR(MeasureFrequency(Hear(40)), 1000 / 0.9, 3);
    for (const float place : {5, 30, -8, -8, 30}) { // where one hit after the other is heard
        Move(source, {0, 0, place});
        EXPECT_NEAR(MeasureFrequency(Hear(40)), 1000 / 0.9, 3) << place;
    }
}

TEST_F(Source, AHornOnAMovingCarBeginsAtItsPitch) {
    GetTimeManager().SetCaptureFrameRate(50);
    AudioSource& horn = MakeSource(&MakeClip(Tone(1000)), {{"MinDistance", 100}}, {0, 0, 50});
    Samples heard;
    for (int frame = 1; frame <= 5; ++frame) {
        GetTimeManager().Update();
        Move(horn, {0, 0, 50 - 34 * 0.02f * float(frame)}); // at a tenth of the speed of sound
        if (frame == 5) horn.Play();
        heard = Hear(5);
    }
    EXPECT_NEAR(MeasureFrequency(heard), 1000 / 0.9, 15);
}

TEST_F(Source, AnEngineKeepsItsPitchWhenItsCarChangesCameras) {
    GetTimeManager().SetCaptureFrameRate(50);
    AudioSource& engine = Play(Tone(1000), {{"Loop", true}, {"MinDistance", 100}});
    Samples heard;
    for (int frame = 1; frame <= 6; ++frame) {
        GetTimeManager().Update();
        const float place = 34 * 0.02f * float(frame);
        if (frame == 6) {
            listener->SetEnabled(false);
            listener = GameObject::Create("Bonnet")->AddComponent<AudioListener>();
        }
        Move(*listener, {0, 0, place});
        Move(engine, {0, 0, place + 1});
        heard = Hear(5);
    }
    EXPECT_NEAR(MeasureFrequency(heard), 1000, 15);
}

TEST_F(Source, ARocketsPitchRisesWhileItAccelerates) {
    GetTimeManager().SetCaptureFrameRate(20);
    float distance = 100;
    AudioSource& rocket = Play(Tone(1000), {{"MinDistance", 100}}, {0, 0, distance});
    for (int frame = 1; frame <= 8; ++frame) {
        GetTimeManager().Update();
        const float speed = 15 * float(frame);
        Move(rocket, {0, 0, distance -= speed * 0.05f});
        const double frequency = MeasureFrequency(Hear(5));
        if (frame <= 4) continue; // the first changes are taken for jumps
        EXPECT_NEAR(frequency, 1000 / (1 - speed / 340), 25) << frame;
    }
}

TEST_F(Source, ADelayedStartIsExactAndAPauseShiftsIt) {
    MakeSource(&MakeClip(Tone(0))).Play(-0.25);
    EXPECT_EQ(Peak(Hear(4)), 0);
    GetAudioManager().SetPause(true);
    EXPECT_EQ(Peak(Hear(50)), 0);
    GetAudioManager().SetPause(false);
    EXPECT_EQ(FindFirstSound(Hear(30)), kRate / 4 - 4 * kBlock);
}

TEST_F(Source, StaysSilentBehindAPauseMenuWhenThePlayerComesBack) {
    Play(Tone(100), {{"Loop", true}});
    GetAudioManager().SetPause(true);
    GetAudioModule().SetPaused(true);
    GetAudioModule().SetPaused(false);
    EXPECT_EQ(HearSettledLevel(), 0);
    GetAudioManager().SetPause(false);
    EXPECT_GT(HearSettledLevel(), 0);

    GetAudioModule().SetPaused(true);
    GetAudioManager().SetPause(true); // the menu opens as the player leaves
    GetAudioModule().SetPaused(false);
    EXPECT_EQ(HearSettledLevel(), 0);
}

TEST_F(Source, ScriptsAreWarnedOfOddPitchesAndOldDelays) {
    AudioSource& source = MakeSource(&MakeClip(Tone(100, 4800)), {{"Loop", true}});
    const Script::Ref<UlmarEngine::AudioSource> script = Wrap<UlmarEngine::AudioSource>(&source);
    static std::vector<std::pair<std::string, InstanceID>> warnings;
    warnings.clear();
    SetReportObserver([](const char* message, int, int32_t about) { warnings.emplace_back(message, about); });
    script->SetPitch(INFINITY);
    script->SetPitch(NAN);
    EXPECT_THAT(
        warnings,
        ElementsAre(std::pair("Attempt to set pitch to infinite value from script ignored!", source.GetInstanceID()),
                    std::pair("Attempt to set pitch to NaN value from script ignored!", source.GetInstanceID())));
    warnings.clear();
    script->PlayOneShot(nullptr);
    script->Play(11025); // a quarter of a second
    EXPECT_EQ(warnings.size(), 1u);
    const Samples heard = Hear(100);
    EXPECT_NEAR(double(FindFirstSound(heard)), kRate / 4, kBlock);
    EXPECT_NEAR(MeasureFrequency({heard.end() - kRate / 2, heard.end()}), 100, 3);
}

TEST_F(Source, ResumingOneShotsDoesNotStartTheClip) {
    AudioSource& source = MakeSource(&MakeClip(Tone(0)), {{"m_Volume", 0.8f}});
    GetAudioManager().SetPause(true);
    source.PlayOneShot(*source.GetAudioClip(), 0.5f);
    EXPECT_EQ(Peak(Hear()), 0);
    GetAudioManager().SetPause(false);
    EXPECT_NEAR(HearSettledLevel(), 0.5f * kCentre * 0.4f, 1e-3);
    EXPECT_FALSE(source.IsPlaying());
    source.SetEnabled(false);
    source.Play();
    EXPECT_THAT(TakeReports(), ElementsAre("Can not play a disabled audio source"));
}

TEST_F(Source, PriorityDecidesWhoKeepsAChannelAndThenWhoLoops) {
    AudioClip& clip = MakeClip(Tone(0));
    AudioSource &least = MakeSource(&clip, {{"Priority", 200}}), &crowd = MakeSource(&clip),
                &late = MakeSource(&clip, {{"Priority", 0}}),
                &music = MakeSource(&clip, {{"Loop", true}, {"m_Volume", 0}}),
                &speech = MakeSource(&MakeClip(Tone(0, 10 * kRate)), {{"m_Volume", 0.001f}});
    music.Play();
    speech.Play();
    least.Play();
    for (int i = 3; i < SoundKit::kMaxChannels; ++i) crowd.PlayOneShot(clip, 0.01f);
    late.Play();
    Hear(); // how loud each is
    crowd.PlayOneShot(clip, 1);
    EXPECT_TRUE(speech.IsPlaying()) << "the rest would be missed";
    EXPECT_TRUE(music.IsPlaying()) << "it may be turned up again";
    EXPECT_FALSE(least.IsPlaying());
    least.Play();
    EXPECT_FALSE(least.IsPlaying());
    EXPECT_TRUE(late.IsPlaying());
    crowd.Stop(true);

    for (int i = 0; i < SoundKit::kMaxChannels; ++i) MakeSource(&clip, {{"Loop", true}}, {0, 0, 1000}).Play();
    Hear(); // how quiet these torches are
    AudioSource &shot = MakeSource(&clip), &nextShot = MakeSource(&clip);
    shot.Play();
    nextShot.Play();
    EXPECT_TRUE(shot.IsPlaying()) << "a distant torch is missed less";
    for (int i = 0; i < 50; ++i) MakeSource(&clip).PlayOneShot(clip, 1);
    EXPECT_GE(std::ranges::count_if(FindObjectsOfClass<AudioSource>(), &AudioSource::IsPlaying), 80)
        << "but a firefight doesn't put out all torches";
}

TEST_F(Source, PanLevelAndLowPassFollowTheirCurves) {
    AudioSource& side = Play(Tone(0), {{"Loop", true}, {"MinDistance", 50}, {"MaxDistance", 100}}, {1, 0, 0});
    Change(&side, {{"DopplerLevel", 0}, {"panLevelCustomCurve.m_Curve", {{0.1f, 1, 0, 0}, {0.2f, 0, 0, 0}}}});
    EXPECT_NEAR(HearSettledLevel(0), 0, 1e-3);
    Move(side, {30, 0, 0});
    EXPECT_NEAR(HearSettledLevel(0), 0.5f * kCentre, 1e-3);
    side.Stop(true);

    AudioSource& muffled = Play(Tone(1000), {{"Loop", true}, {"MinDistance", 50}, {"MaxDistance", 100}});
    Change(&muffled, {{"DopplerLevel", 0}});
    Add(muffled, "AudioLowPassFilter", {{"lowpassLevelCustomCurve.m_Curve", {{0.1f, 0, 0, 0}, {0.2f, 1, 0, 0}}}});
    EXPECT_NEAR(HearSettledLevel(), 0.5f * kCentre, 0.01f);
    Move(muffled, {0, 0, 30});
    Hear(40);
    EXPECT_LT(HearSettledLevel(), 0.01f);
}

TEST_F(Source, NoStoredValuePoisonsTheMix) {
    const auto expectSound = [](const char* field, float value) {
        const auto isSound = [](float sample) { return std::abs(sample) <= 1; };
        EXPECT_TRUE(std::ranges::all_of(Hear(4), isSound)) << field << " = " << value;
    };
    const std::pair<const char*, std::vector<const char*>> classes[] = {
        {"AudioManager", {"m_Volume", "Rolloff Scale", "Doppler Factor"}},
        {"AudioSource", {"m_Pitch", "Pan2D", "DopplerLevel", "MinDistance", "MaxDistance"}},
        {"AudioReverbFilter", {"m_ReflectionsDelay", "m_DecayTime", "m_Density"}},
        {"AudioChorusFilter", {"m_Delay", "m_Rate", "m_Depth"}},
        {"AudioLowPassFilter", {"m_CutoffFrequency", "m_LowpassResonanceQ"}},
        {"AudioReverbZone", {"m_MinDistance", "m_MaxDistance"}}};
    for (const float value : {NAN, INFINITY, -1e30f, 1e30f}) {
        for (const auto& [className, fields] : classes)
            for (const char* field : fields) {
                AudioSource& source = Play(Tone(440, 4800), {{"Loop", true}}, {0, 0, 2});
                Object* owner = &source;
                if (std::string_view(className) == "AudioManager")
                    owner = &GetAudioManager();
                else if (std::string_view(className) != "AudioSource")
                    owner = Add(source, className);
                Change(owner, {{field, value}});
                expectSound(field, value);
                Change(owner, {{field, 1}});
                DestroyObjectChecked(source.GetGameObject());
            }
    }
    Hear(300); // the last zone rings out
    Play(Tone(0));
    EXPECT_NEAR(HearSettledLevel(), 0.5f * kCentre, 0.01f);
}
