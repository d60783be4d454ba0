#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Media/AudioSource.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;

namespace {
uint64_t s_Delay;
float s_VolumeScale;
bool s_Mute;

void BindFakes(NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.AudioSource::Play", +[](AudioSource*, uint64_t delay) { s_Delay = delay; });
    binder.Bind(
        "UlmarEngine.AudioSource::PlayOneShot",
        +[](AudioSource*, const Ref<AudioClip>&, float volumeScale) { s_VolumeScale = volumeScale; });
    binder.Bind(
        "UlmarEngine.AudioSource::set_mute", +[](AudioSource*, bool mute) { s_Mute = mute; });
}
void Call(ScriptObject& object, const char* method, Value& argument) {
    const Method* found = object.GetType().FindMethod(method);
    ASSERT_TRUE(found);
    EXPECT_TRUE(found->Invoke(&object, {&argument, 1}));
}
} // namespace

TEST(ScriptAudioSource, Defaults) {
    RegisterTypes<AudioSource, AudioClip>();
    ScriptWorld world({[] { BindNatives(BindFakes); }});
    AudioSource source;
    source.Play(44100);
    EXPECT_EQ(s_Delay, 44100u);
    source.Play();
    EXPECT_EQ(s_Delay, 0u);
    source.PlayOneShot(nullptr, 0.5f);
    EXPECT_EQ(s_VolumeScale, 0.5f);
    source.PlayOneShot(nullptr);
    EXPECT_EQ(s_VolumeScale, 1);
    Value mute = true;
    const Property* itsMute = source.GetType().FindProperty("mute"); // as events and bindings find it
    ASSERT_TRUE(itsMute);
    EXPECT_EQ(itsMute->type, &TypeOf<bool>());
    EXPECT_FALSE(itsMute->CanRead());
    EXPECT_TRUE(itsMute->set.Invoke(&source, {&mute, 1}));
    EXPECT_TRUE(s_Mute);
}

TEST(ScriptAudioClip, TheEngineAsksForSamples) {
    RegisterTypes<AudioSource, AudioClip>();
    AudioClip clip;
    Value samples = Array<float>{1, 2}, position = int32_t(7);
    Call(clip, "InvokePCMReaderCallback_Internal", samples); // no callback is set yet
    Call(clip, "InvokePCMSetPositionCallback_Internal", position);

    int32_t at = 0;
    clip.m_PCMReaderCallback = [](Array<float>& data) { std::fill(data.begin(), data.end(), 0.5f); };
    clip.m_PCMSetPositionCallback = [&](int32_t newPosition) { at = newPosition; };
    Call(clip, "InvokePCMReaderCallback_Internal", samples);
    Call(clip, "InvokePCMSetPositionCallback_Internal", position);
    EXPECT_THAT(samples.Get<Array<float>>(), testing::ElementsAre(0.5f, 0.5f));
    EXPECT_EQ(at, 7);
}
