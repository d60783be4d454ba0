#include "Packer/PackSound.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "ScriptApi/Media/AudioSource.h"
#include "ScriptApi/Object/GameObject.h"
#include "Tests/Audio/Studio.h"
#include "Tests/Support/PackedGame.h"

static void MakeCave(const Script::Ref<UlmarEngine::Transform>& scene) {
    const PackedObject clip = PackSoundSamples("Drip", {std::vector<float>(4410, 0.5f)});
    const auto drip = Place(scene, "Drip"), ear = Place(scene, "Ear");
    AddComponent(drip, "AudioSource", {{"m_audioClip", clip}, {"Loop", true}});
    AddComponent(drip, "AudioEchoFilter");
    AddComponent(drip, "AudioReverbZone");
    AddComponent(ear, "AudioListener");
    AddComponent(ear, "AudioChorusFilter");
}

TEST(SoundInLevels, EndsWithItsLevelAndBeginsWithEachLoad) {
    for (int start = 0; start < 2; ++start) { // the first game quits while a sound plays
        PackedGame game({{"Cave", MakeCave}, {"Empty", [](auto& scene) { Place(scene, "Nothing"); }}});
        auto countPlaying = [&] {
            game.RunFrames(10);
            return std::ranges::count_if(FindObjectsOfClass<AudioSource>(), &AudioSource::IsPlaying);
        };
        EXPECT_EQ(countPlaying(), 1);
        game.LoadLevel("Cave");
        EXPECT_EQ(countPlaying(), 1);
        game.LoadLevel("Empty");
        EXPECT_EQ(countPlaying(), 0);
        game.LoadLevel("Cave", true);
        EXPECT_EQ(countPlaying(), 1);
    }
}

TEST(SoundInLevels, AClickThatLoadsALevelIsHeardToItsEnd) {
    PackedGame game({{"Menu",
                      [](auto& scene) {
                          const PackedObject clip = PackSoundSamples("Click", {std::vector<float>(4410, 0.5f)});
                          AddComponent(Place(scene, "Button"), "AudioSource", {{"m_audioClip", clip}});
                          AddComponent(Place(scene, "Speaker"), "AudioSource");
                      }},
                     {"Empty", [](auto& scene) { Place(scene, "Nothing"); }}});
    using UlmarEngine::GameObject;
    const auto speaker = GameObject::Find("Speaker")->GetComponent<UlmarEngine::AudioSource>();
    UlmarEngine::Object::DontDestroyOnLoad(speaker->gameObject());
    speaker->PlayOneShot(GameObject::Find("Button")->GetComponent<UlmarEngine::AudioSource>()->clip());
    game.LoadLevel("Empty");
    EXPECT_EQ(FindObjectsOfClass<AudioClip>().size(), 1u);
    game.RunFrames(10);
    game.LoadLevel("Empty");
    EXPECT_EQ(FindObjectsOfClass<AudioClip>().size(), 0u);
}

TEST(SoundInLevels, ABodyIsHeardWhereItIsBetweenTheFixedSteps) {
    const Studio::OnRequest onRequest;
    PackedGame game({{"Road", [](auto& scene) {
                          const PackedObject clip = PackSoundSamples("Engine", {std::vector<float>(4410, 0.5f)});
                          const auto car = Place(scene, "Car");
                          AddComponent(car, "Rigidbody", {{"m_UseGravity", false}});
                          AddComponent(car, "AudioSource", {{"m_audioClip", clip}, {"Loop", true}});
                          AddComponent(Place(scene, "Ear", {0, 0, 100}), "AudioListener");
                      }}});
    game.RunFrames(2);
    UlmarEngine::GameObject::Find("Car")->transform()->SetPosition({0, 0, 100});
    EXPECT_GT(Peak(Studio::Hear()), 0.3f);
}

TEST(SoundInLevels, ATrainThatAScriptMovesIsShiftedThoughItIsABody) {
    const Studio::OnRequest onRequest;
    PackedGame game({{"Line", [](auto& scene) {
                          const auto train = Place(scene, "Train");
                          AddComponent(train, "Rigidbody", {{"m_IsKinematic", true}});
                          AddComponent(train, "AudioSource",
                                       {{"m_audioClip", PackSoundSamples("Horn", {Tone(1000), kRate})},
                                        {"Loop", true},
                                        {"MinDistance", 100}});
                          AddComponent(Place(scene, "Ear", {0, 0, 100}), "AudioListener");
                      }}});
    const auto train = UlmarEngine::GameObject::Find("Train")->transform();
    for (int frame = 0; frame < 5; ++frame) {
        train->SetPosition({0, 0, 34 * 0.02f * float(frame)}); // at a tenth of the speed of sound
        game.RunFrames();
    }
    EXPECT_NEAR(MeasureFrequency(Studio::Hear(40)), 1000 / 0.9, 3);
}
