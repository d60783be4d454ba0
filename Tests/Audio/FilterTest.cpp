#include "Tests/Audio/Studio.h"

using Filters = Studio;

TEST_F(Filters, PassFiltersFallTwelveDecibelsAnOctave) {
    const auto measure = [](const char* filter, float cutoff, double frequency) {
        AudioSource& source = Play(Tone(frequency));
        Add(source, filter, {{"m_CutoffFrequency", cutoff}});
        const float level = HearSettledLevel();
        DestroyObjectChecked(source.GetGameObject());
        return level;
    };
    EXPECT_NEAR(measure("AudioLowPassFilter", 200, 1010) / measure("AudioLowPassFilter", 200, 2020), 4, 0.2);
    EXPECT_NEAR(measure("AudioHighPassFilter", 4000, 500) / measure("AudioHighPassFilter", 4000, 250), 4, 0.2);
}

TEST_F(Filters, AListenersEchoComesOnTimeEvenAfterAReload) {
    Add(*listener, "AudioEchoFilter", {{"m_Delay", 100}});
    Change(&GetAudioManager(), {{"Default Speaker Mode", 1}});
    Play({0.5f});
    const Samples heard = Hear(20);
    EXPECT_NEAR(heard[4800], heard[0], 1e-4);
    EXPECT_NEAR(heard[9600], 0.25f * kCentre, 1e-3);
    EXPECT_EQ(heard[4799], 0);
}

TEST_F(Filters, BesideTheListenerStayThereWhenASourceOnItsObjectPlays) {
    Add(*listener, "AudioHighPassFilter");
    Play(Tone(100, 4800), {{"Loop", true}});
    AudioSource& click = *listener->GetGameObject()->AddComponent<AudioSource>(); // as a user interface does
    EXPECT_THAT(TakeReports(), testing::ElementsAre(testing::HasSubstr("Only custom filters can be played")));
    EXPECT_LT(HearSettledLevel(), 0.01f);
    click.PlayOneShot(MakeClip(Samples(100)), 1);
    EXPECT_LT(HearSettledLevel(), 0.01f);
    Change(&click, {{"BypassEffects", true}});
    EXPECT_LT(HearSettledLevel(), 0.01f);
}

TEST_F(Filters, ProcessAllSourcesOfTheirObject) {
    AudioSource& engine = Play(Tone(100, 4800), {{"Loop", true}});
    AudioSource& horn = *engine.GetGameObject()->AddComponent<AudioSource>();
    Add(engine, "AudioHighPassFilter");
    horn.PlayOneShot(MakeClip(Tone(100)), 1);
    EXPECT_LT(HearSettledLevel(), 0.01f);
    horn.Stop(true);
    EXPECT_LT(HearSettledLevel(), 0.01f);
    DestroyObjectChecked(&horn);
    EXPECT_LT(HearSettledLevel(), 0.01f);
}

TEST_F(Filters, EachChangesTheSoundUntilItIsDisabled) {
    for (const char* name : {"AudioChorusFilter", "AudioDistortionFilter", "AudioReverbFilter"}) {
        AudioSource& source = Play(Tone(440));
        auto* filter = static_cast<Behaviour*>(Add(source, name));
        EXPECT_GT(std::abs(HearSettledLevel() - 0.5f * kCentre), 0.02f) << name;
        filter->SetEnabled(false);
        EXPECT_NEAR(HearSettledLevel(), 0.5f * kCentre, 1e-3) << name;
        DestroyObjectChecked(source.GetGameObject());
    }
}

TEST_F(Filters, SwitchAndMoveWithoutClicks) {
    const struct {
        const char *filter, *field;
        float low, high;
    } cases[] = {{"AudioLowPassFilter", "m_Enabled", 0, 1},
                 {"AudioHighPassFilter", "m_Enabled", 0, 1},
                 {"AudioDistortionFilter", "m_Enabled", 0, 1},
                 {"AudioDistortionFilter", "m_DistortionLevel", 0, 0.8f},
                 {"AudioChorusFilter", "m_Enabled", 0, 1},
                 {"AudioChorusFilter", "m_Delay", 5, 95},
                 {"AudioChorusFilter", "m_Depth", 0, 1},
                 {"AudioEchoFilter", "m_Delay", 13, 57},
                 {"AudioEchoFilter", "m_WetMix", 0, 1},
                 {"AudioLowPassFilter", "m_CutoffFrequency", 100, 2e4f},
                 {"AudioHighPassFilter", "m_CutoffFrequency", 20, 1000}};
    Samples tone = Tone(100, 4800, 0.1f);
    std::ranges::rotate(tone, tone.begin() + 120); // it begins at a zero crossing
    for (const auto& [name, field, low, high] : cases) {
        AudioSource& source = Play(tone, {{"Loop", true}});
        Component* filter = Add(source, name);
        Samples heard;
        for (int i = 0; i < 40; ++i) {
            Change(filter, {{field, i % 2 ? low : high}});
            std::ranges::copy(Hear(1 + i % 3), std::back_inserter(heard));
        }
        EXPECT_LT(LargestStep(heard), 0.01f) << name << ' ' << field;
        DestroyObjectChecked(source.GetGameObject());
        Hear();
    }
}

TEST_F(Filters, ComeAndGoWithoutClicks) {
    Change(&GetAudioManager(), {{"m_Volume", 0.1f}}); // groups with filters apply it in another place
    AudioSource& source = Play(Tone(100, 4800, 1), {{"Loop", true}});
    Hear(1);
    for (const bool isFirst : {true, false}) {
        Samples heard = Hear(1);
        Component* filter = nullptr;
        for (int i = 0; i < 20; ++i) {
            if (filter)
                DestroyObjectChecked(std::exchange(filter, nullptr));
            else
                filter = Add(source, "AudioHighPassFilter");
            std::ranges::copy(Hear(1 + i % 3), std::back_inserter(heard));
        }
        EXPECT_LT(LargestStep(heard), 0.01f) << isFirst;
        Add(source, "AudioEchoFilter");
    }
}

TEST_F(Filters, AreBypassedWithoutClicks) {
    AudioSource& source = Play(Tone(100, 4800, 0.1f), {{"Loop", true}});
    Add(source, "AudioHighPassFilter");
    Hear(10);
    Samples heard = Hear(1);
    for (const bool isBypassed : {true, false}) {
        Change(&source, {{"BypassEffects", isBypassed}});
        std::ranges::copy(Hear(3), std::back_inserter(heard));
    }
    EXPECT_LT(LargestStep(heard), 0.001f);
}

TEST_F(Filters, KeepTheirPlacesWhenTheFirstOfThemGoes) {
    AudioSource& source = Play(Tone(100, 4800, 0.1f), {{"Loop", true}});
    Component* chorus = Add(source, "AudioChorusFilter");
    Add(source, "AudioHighPassFilter");
    Hear(10);
    Samples heard = Hear(1);
    DestroyObjectChecked(chorus);
    std::ranges::copy(Hear(4), std::back_inserter(heard));
    EXPECT_LT(LargestStep(heard), 0.001f);
}

TEST_F(Filters, KeepTheirTailWhenTheSourcePlaysAgainAtOnce) {
    AudioSource& source = Play(Tone(100, 4800, 0.1f), {{"Loop", true}});
    Add(source, "AudioEchoFilter", {{"m_Delay", 13}});
    Hear(20);
    Samples heard = Hear(1);
    source.Stop(true);
    source.SetAudioClip(&MakeClip(Samples(4800)));
    GetAudioManager().Update();
    source.Play();
    std::ranges::copy(Hear(1), std::back_inserter(heard));
    EXPECT_LT(LargestStep(heard), 0.005f);
}

TEST_F(Filters, LetTheirSourceBreakOffWithoutAClick) {
    Add(*listener, "AudioLowPassFilter", {{"m_CutoffFrequency", 4000}});
    for (const char* name : {"AudioLowPassFilter", "AudioHighPassFilter", "AudioReverbFilter"})
        for (const bool isDestroyed : {false, true}) {
            AudioSource& source = Play(Tone(100, 4800, 0.1f));
            Add(source, name);
            Hear(5);
            Samples heard = Hear(1);
            isDestroyed ? DestroyObjectChecked(source.GetGameObject()) : source.Stop(true);
            Play(Samples(100)); // on the channel that has just become free
            std::ranges::copy(Hear(1), std::back_inserter(heard));
            std::ranges::copy(Hear(4), std::back_inserter(heard));
            EXPECT_LT(LargestStep(heard), 0.005f) << name << (isDestroyed ? " destroyed" : " stopped");
            EXPECT_NEAR(heard.back(), 0, 1e-9);
        }
}

TEST_F(Filters, ForgetWhatTheyHeardBeforeABreak) {
    AudioClip &tone = MakeClip(Tone(440, 9600)), &silence = MakeClip(Samples(9600));
    for (const char* name : {"AudioChorusFilter", "AudioEchoFilter", "AudioLowPassFilter", "AudioReverbFilter"})
        for (const bool isStopped : {true, false}) {
            AudioSource& source = MakeSource(&tone);
            auto* filter = static_cast<Behaviour*>(Add(source, name));
            source.Play();
            Hear(10);
            isStopped ? source.Stop(true) : filter->SetEnabled(false);
            Hear(60);
            filter->SetEnabled(true);
            source.SetAudioClip(&silence);
            source.Play();
            EXPECT_EQ(Peak(Hear(60)), 0) << name << (isStopped ? " stopped" : " disabled");
            DestroyObjectChecked(source.GetGameObject());
        }
}

TEST_F(Filters, AReverbZoneIsHeardOnlyFromInsideAndDiesAway) {
    Component* zone = Add(*GameObject::Create("Cave")->GetTransform(), "AudioReverbZone", {{"m_ReverbPreset", 9}});
    const auto hearTail = [](const StoredFields& fields) {
        Play(Tone(700, 4000), fields);
        Hear(20);
        return Peak(Hear(20));
    };
    EXPECT_EQ(hearTail({{"BypassReverbZones", true}}), 0);
    Move(*zone, {0, 0, 16});
    EXPECT_EQ(hearTail({}), 0);
    Move(*zone, {0, 0, 5});
    const float tail = hearTail({});
    EXPECT_THAT(tail, testing::AllOf(testing::Gt(0.005f), testing::Lt(0.3f)));
    Hear(300);
    EXPECT_LT(Peak(Hear()), tail / 100);
}

TEST_F(Filters, MuffleWhatComesBackFromAReverbZoneToo) {
    Add(*GameObject::Create("Cave")->GetTransform(), "AudioReverbZone", {{"m_ReverbPreset", 9}});
    AudioSource& hiss = Play(Tone(5000), {{"Loop", true}});
    for (Component* beside : {static_cast<Component*>(&hiss), static_cast<Component*>(listener)}) {
        Component* filter = Add(*beside, "AudioLowPassFilter", {{"m_CutoffFrequency", 100}});
        Hear(400); // until what was bright has died away
        EXPECT_LT(HearSettledLevel(), 0.001f);
        DestroyObjectChecked(filter);
    }
}

TEST_F(Filters, EachSourceOfAnObjectSaysWhetherReverbZonesHearIt) {
    Add(*GameObject::Create("Cave")->GetTransform(), "AudioReverbZone", {{"m_ReverbPreset", 9}});
    AudioSource& voice = MakeSource(&MakeClip(Tone(700, 4000)), {{"BypassReverbZones", true}});
    AudioSource& steps = *voice.GetGameObject()->AddComponent<AudioSource>();
    steps.SetAudioClip(&MakeClip(Samples(kRate)));
    Add(voice, "AudioHighPassFilter", {{"m_CutoffFrequency", 20}});
    for (AudioSource* source : {&voice, &steps}) source->Play();
    Hear(20);
    EXPECT_LT(Peak(Hear(20)), 0.001f);
}

TEST_F(Filters, AWalkThroughOverlappingZonesDoesNotCrackle) {
    for (const auto& [preset, place] : {std::pair(9, -12.0f), {16, 12}}) // a cave in a forest
        Move(*Add(*GameObject::Create("Zone")->GetTransform(), "AudioReverbZone", {{"m_ReverbPreset", preset}}),
             {place, 0, 0});
    Play(Tone(440, 4800, 0.15f), {{"Loop", true}, {"DopplerLevel", 0}, {"MinDistance", 100}});
    Samples heard;
    for (int i = 0; i < 200; ++i) {
        Move(*listener, {float(i) * 0.05f - 5, 0, 0});
        std::ranges::copy(Hear(1), std::back_inserter(heard));
    }
    EXPECT_LT(LargestStep(heard), 0.015f);
}

TEST_F(Filters, AZoneChangesItsPresetAndLosesItsSoundWithoutClicks) {
    Component* zone = Add(*GameObject::Create("Zone")->GetTransform(), "AudioReverbZone");
    AudioSource& alarm = Play(Tone(100, 4800, 0.15f), {{"Loop", true}});
    Hear(300); // the echoes of its attack die away
    Samples heard;
    for (const int preset : {9, 25, 15, 21, 25, 15}) { // among them the longest decay and the shortest lines
        Change(zone, {{"m_ReverbPreset", preset}});
        std::ranges::copy(Hear(20), std::back_inserter(heard));
    }
    EXPECT_LT(LargestStep(heard), 0.003f);

    Change(zone, {{"m_ReverbPreset", 9}});
    Hear(300);
    alarm.Stop(true);
    EXPECT_LT(LargestStep(Hear(20)), 0.003f);
}
