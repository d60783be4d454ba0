#include "Runtime/Scripting/ScriptHalf.h"
#include "Tests/Audio/Studio.h"
#include "Tests/Support/CountAllocations.h"
#include <thread>

namespace {
struct Hum : UlmarEngine::ScriptBehaviour {
    static void Describe(Script::Description<Hum>& type) {
        type.Class<UlmarEngine::ScriptBehaviour>("Hum");
        type.Method("OnAudioFilterRead", &Hum::OnAudioFilterRead);
    }
    void OnAudioFilterRead(Script::Array<float>& data, int32_t) {
        for (float& sample : data) sample += 0.25f;
        if (throws) throw Script::Exception("Out of tune");
    }
    bool throws = false;
};

Script::Ref<Hum> AddHum(Component& beside) {
    return Wrap<UlmarEngine::GameObject>(beside.GetGameObject())->AddComponent<Hum>();
}
} // namespace

using ScriptFilter = Studio;

TEST_F(ScriptFilter, PlaysWithoutAClipAndAThrowWritesNothing) {
    AudioSource& source = MakeSource(nullptr);
    const Script::Ref<Hum> hum = AddHum(source);
    source.Play();
    EXPECT_NEAR(HearSettledLevel(), 0.25f, 1e-3);
    hum->throws = true;
    EXPECT_EQ(Peak(Hear(1)), 0);
    EXPECT_THAT(TakeReports(), testing::ElementsAre(testing::HasSubstr("Out of tune")));
    UlmarEngine::Object::DestroyImmediate(hum);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(Peak(Hear()), 0);
}

TEST_F(ScriptFilter, IsHeardOnceBesideASourceAndAListener) {
    AudioSource& source = MakeSource(nullptr);
    AddHum(source);
    source.Play();
    source.GetGameObject()->AddComponent<AudioListener>();
    EXPECT_NEAR(HearSettledLevel(), 0.25f, 1e-3);
    source.Play();
    source.SetVolume(0.4f);
    EXPECT_NEAR(HearSettledLevel(), 0.1f, 1e-3);
    source.Stop(true);
    EXPECT_EQ(HearSettledLevel(), 0);
}

TEST_F(ScriptFilter, PausesWithTheGameWhereverItStands) {
    AudioSource& radio = Play(Samples(4800), {{"Loop", true}});
    for (Component* beside : {static_cast<Component*>(&radio), static_cast<Component*>(listener)}) {
        const Script::Ref<Hum> hum = AddHum(*beside);
        for (const bool isPaused : {true, false}) {
            GetAudioManager().SetPause(isPaused);
            EXPECT_NEAR(HearSettledLevel(), isPaused ? 0 : 0.25f, 1e-3);
        }
        UlmarEngine::Object::DestroyImmediate(hum);
    }
}

TEST_F(ScriptFilter, IsSwitchedAndDestroyedWithoutClicks) {
    AudioSource& source = Play(Tone(100, 4800, 0.1f), {{"Loop", true}});
    Samples heard = Hear(1);
    const Script::Ref<Hum> hum = AddHum(source);
    for (const bool isEnabled : {true, false, true}) {
        hum->SetEnabled(isEnabled);
        std::ranges::copy(Hear(3), std::back_inserter(heard));
    }
    UlmarEngine::Object::DestroyImmediate(hum);
    std::ranges::copy(Hear(3), std::back_inserter(heard));
    EXPECT_LT(LargestStep(heard), 0.005f);
}

TEST_F(ScriptFilter, TheMixerThreadAllocatesNothingWhileSourcesAndFiltersComeAndGo) {
    AudioClip& clip = MakeClip(Tone(440, 3000));
    Add(*listener, "AudioReverbZone");
    std::atomic<bool> isDone = false;
    SoundKit::System& system = *GetSoundSystem();
    std::thread mixer([&] {
        float block[2 * kBlock];
        const long before = CountAllocations();
        while (!isDone) system.Render(block);
        EXPECT_EQ(CountAllocations(), before);
    });
    for (int round = 0; round < 50; ++round) {
        AudioSource& source = MakeSource(round % 2 ? &clip : nullptr);
        AddHum(source);
        Add(source, "AudioChorusFilter");
        source.Play();
        GetAudioManager().Update();
        for (const uint64_t clock = system.GetDSPClock(); system.GetDSPClock() == clock;) std::this_thread::yield();
        DestroyObjectChecked(source.GetGameObject());
        FreeDestroyedObjects();
    }
    isDone = true;
    mixer.join();
}
