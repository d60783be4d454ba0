// Time, fades, the queue and events of the Animation component.
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/Modules/IAnimationStateNetworkProvider.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Settings/TimeManager.h"
#include "ScriptApi/Media/Animation.h"
#include "Tests/Animation/Puppet.h"

using enum AnimationWrapMode;

namespace {
struct LegacyPlayback : PuppetTest {
    /// Moves the arm from `from` by 1 along x within a second.
    static PackedObject MakeSlide(const char* name, AnimationWrapMode mode, float from = 0,
                                  std::vector<AnimationEvent> events = {}) {
        LegacyClipBuilder clip(mode);
        clip.Position("Arm", Slide(from, from + 1));
        for (const AnimationEvent& event : events) clip.Event(event);
        return clip.Build(name);
    }
    AnimationState& PlayWithEvents(AnimationWrapMode mode, std::vector<AnimationEvent> events) {
        if (animation) DestroyObjectChecked(animation);
        animation = &AddAnimation(body, {MakeSlide("A", mode, 0, events), MakeSlide("B", Loop, 10)});
        animation->Play("A");
        return *animation->GetState("A");
    }
    /// Returns the events of each step, with a bar after each step.
    std::string Hear(std::initializer_list<float> steps) {
        for (float seconds : steps) {
            Step(seconds);
            puppet.heard += "|";
        }
        return puppet.TakeHeard();
    }

    Animation* animation = nullptr;
};
} // namespace

TEST(WrapTime, FoldsByMode) {
    const std::tuple<AnimationWrapMode, float, float> cases[] = {
        {Loop, 5.5f, 1.5f},     {Loop, -0.5f, 1.5f}, {PingPong, 2.5f, 1.5f}, {PingPong, 3.5f, 0.5f},
        {PingPong, 4.5f, 0.5f}, {Once, 3, 2},        {ClampForever, -1, 0},  {Default, 3, 3}};
    for (auto [mode, time, wrapped] : cases) EXPECT_EQ(WrapTime({0, 2}, mode, time), wrapped) << int(mode);
    for (auto mode : {Loop, PingPong}) EXPECT_EQ(WrapTime({1, 1}, mode, 5), 1);
}

TEST_F(LegacyPlayback, AClipThatEndsIsShownOnceMoreAndRewinds) {
    const AnimationState& state = PlayWithEvents(Once, {});
    Step(0.75f);
    EXPECT_ABOUT(ArmX(), 0.75f);
    Step(0.75f);
    EXPECT_ABOUT(ArmX(), 1);
    EXPECT_FALSE(animation->IsAnyStatePlaying());
    EXPECT_EQ(state.GetTime(), 0);
    arm.SetLocalPosition({7, 0, 0});
    Step(0.25f);
    EXPECT_EQ(ArmX(), 7);
}

TEST_F(LegacyPlayback, CrossFadesAndKeepsTheFasterFade) {
    const AnimationState& state = PlayWithEvents(Loop, {});
    animation->CrossFade("B", 0.5f);
    animation->CrossFade("B", 2);
    Step(0.25f);
    EXPECT_ABOUT(ArmX(), 5.25f);
    Step(0.5f);
    EXPECT_NEAR(ArmX(), 10.75f, 0.01f); // the final sample of A has hardly any weight
    EXPECT_FALSE(state.IsEnabled());

    EXPECT_TRUE(animation->Play("Fly"));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("The animation state Fly could not be played")));
}

TEST_F(LegacyPlayback, QueuedClonesStartByRemainingTimeAndAreDeleted) {
    PlayWithEvents(Once, {});
    const auto clone = animation->QueueCrossFade("A", 0, AnimationQueueMode::CompleteOthers)->GetScriptHandle();
    animation->Play("A - Queued Clone", AnimationPlayMode::Queued); // a clone of a clone
    EXPECT_ABOUT((Step(0.75f), ArmX()), 0.75f);
    Step(0.5f);
    EXPECT_FALSE(animation->GetState("A")->IsEnabled());
    EXPECT_TRUE(animation->IsPlaying("A"));
    EXPECT_ABOUT((Step(0.25f), ArmX()), 0.25f);
    Step(1);
    EXPECT_FALSE(bool(clone));
    EXPECT_THROW(Script::Ref<UlmarEngine::AnimationState>(clone)->time(), Script::NullReferenceException);
    EXPECT_ABOUT((Step(0.5f), ArmX()), 0.5f);
    Step(1);
    EXPECT_EQ(animation->GetStates().size(), 2u);

    animation->Play("B");
    animation->Play("A", AnimationPlayMode::Queued);
    Step(1, 3);
    EXPECT_FALSE(animation->IsPlaying("A")) << "a looping clip never lets the queue continue";
    animation->Play("B");
    Step(1);
    EXPECT_EQ(animation->GetStates().size(), 2u);
}

TEST_F(LegacyPlayback, EachWrapModeHasItsEventWindows) {
    const std::vector<AnimationEvent> events = {Say(0, "a"), Say(0.5f, "b"), Say(1, "c")};
    const std::tuple<AnimationWrapMode, float, const char*> cases[] = {
        {Once, 1, "ab|c|||"},      {ClampForever, 1, "ab|c|||"}, {Loop, 1, "ab|ca|b|ca|"},
        {Loop, -1, "acb|a|cb|a|"}, {PingPong, 1, "ab|c|b|a|"},   {PingPong, -1, "ab|c|b|a|"}};
    for (auto [mode, speed, heard] : cases) {
        PlayWithEvents(mode, events).SetSpeed(speed);
        EXPECT_EQ(Hear({0.5f, 0.5f, 0.5f, 0.5f}), heard) << int(mode) << " at " << speed;
    }
    PlayWithEvents(PingPong, {Say(0, "a"), Say(0, "b"), Say(1, "c"), Say(1, "d")});
    EXPECT_EQ(Hear({0.75f, 0.5f, 0.5f, 0.5f, 0.5f}), "ab|cd||ba||") << "two at each turning point";
    PlayWithEvents(Loop, events);
    EXPECT_EQ(Hear({0.25f, 5}), "a|bca|") << "skipped cycles fire nothing";

    for (const auto& [mode, heard] : {std::pair{Default, "abc"}, {Loop, "abcabcabcabcab"}})
        for (const float step : {0.025f, 0.04f}) {
            PlayWithEvents(mode, events);
            Step(step, int(4.75f / step));
            EXPECT_EQ(puppet.TakeHeard(), heard) << "at steps of " << step;
        }

    AnimationState& state = PlayWithEvents(Once, {Say(0.25f, "a"), Say(0.5f, "b")});
    Step(0.1f);
    state.SetTime(0.75f);
    EXPECT_EQ(Hear({0.1f}), "|") << "no event lies ahead";
}

TEST_F(LegacyPlayback, AFixedStepFromBeforeTheStartLeavesAStateAtItsStart) {
    AnimationState& state = PlayWithEvents(Loop, {Say(1, "end")});
    EXPECT_FALSE(state.UpdateAnimation(GetTimeManager().GetTime() - 0.01, *animation));
    EXPECT_EQ(state.GetSampleTime(), 0);
    EXPECT_EQ(Hear({0.5f}), "|");
    EXPECT_ABOUT(ArmX(), 0.5f);
}

TEST_F(LegacyPlayback, ACrossFadedClipPlaysToItsLastEventUnlessAnotherTakesOver) {
    for (float speed : {1.f, 0.5f}) {
        PlayWithEvents(Once, {Say(1, "end")}).SetSpeed(speed);
        animation->CrossFade("A", 0.4f);
        Step(0.15f / speed, 6);
        EXPECT_ABOUT(ArmX(), 0.9f);
        EXPECT_EQ(Hear({0.15f / speed, 1}), "end||") << speed;
        EXPECT_ABOUT(ArmX(), 1);

        animation->CrossFade("A", 0.4f);
        Step(0.7f / speed);
        animation->CrossFade("B", 0.1f);
        EXPECT_EQ(Hear({0.125f, 1}), "||");
    }
}

TEST_F(LegacyPlayback, ABlowThatGivesWayToIdlingInItsLastFadeSendsItsLastEvent) {
    PlayWithEvents(Once, {Say(1, "end")});
    animation->CrossFade("A", 0.25f);
    Step(0.06f, 13);
    animation->CrossFade("B", 0.25f);
    Step(0.06f, 5);
    EXPECT_EQ(puppet.TakeHeard(), "end");
}

TEST_F(LegacyPlayback, ABlowFadesIntoWhatItsLastEventCalls) {
    PlayWithEvents(Once, {Say(1, "end")});
    animation->CrossFade("A", 0.25f);
    puppet.onEvent = [this] { animation->CrossFade("B", 0.5f); };
    Step(0.25f, 4);
    EXPECT_ABOUT((Step(0.25f), ArmX()), (1 + 10.25f) / 2);
    EXPECT_FALSE(animation->IsPlaying("A")) << "scripts wait for that before they strike again";
}

TEST_F(LegacyPlayback, AClipNoLongerThanItsCrossFadeIsSeen) {
    for (float speed : {1.f, 0.5f}) {
        PlayWithEvents(Once, {}).SetSpeed(speed);
        animation->Play("B");
        Step(0.25f);
        animation->CrossFade("A", 1 / speed);
        EXPECT_ABOUT((Step(0.125f / speed, 6), ArmX()), 0.75f) << speed;
    }
}

TEST_F(LegacyPlayback, AClipThatAnotherFadesOutDoesNotSnapAtItsEnd) {
    PlayWithEvents(Once, {});
    Step(0.9f);
    animation->CrossFade("B", 0.4f);
    EXPECT_ABOUT((Step(0.2f), ArmX()), (1 + 10.2f) / 2);
    animation->Play("A");
    EXPECT_ABOUT((Step(0.25f), ArmX()), 0.25f) << "it has ended, and starts again";
}

TEST_F(LegacyPlayback, AClipThatWasCutShortGoesOnFromItsTime) {
    PlayWithEvents(Once, {});
    animation->CrossFade("A", 0.4f);
    Step(0.25f, 2);
    animation->CrossFade("B", 0.5f);
    Step(0.25f);
    animation->Play("A");
    EXPECT_ABOUT((Step(0.125f), ArmX()), 0.875f);
}

TEST_F(LegacyPlayback, AFadeBeginsAtNothingOrAtOnceIfNothingElsePlays) {
    PlayWithEvents(Once, {});
    animation->GetState("B")->SetLayer(1);
    animation->Stop(); // as for a foe in a pool
    animation->CrossFade("B", 0.5f);
    animation->Sample();
    EXPECT_ABOUT(ArmX(), 10);
    animation->Stop();
    animation->Play("A");
    animation->CrossFade("B", 0.5f);
    EXPECT_ABOUT((Step(0.25f), ArmX()), (0.25f + 10.25f) / 2);
}

TEST_F(LegacyPlayback, TheLayerBelowDoesNotShowThroughACrossFade) {
    animation = &AddAnimation(body, {MakeSlide("Idle", Loop, 100), MakeSlide("Fall", ClampForever, 0, {Say(0.5f, "")}),
                                     MakeSlide("Rise", Once)});
    for (const char* name : {"Fall", "Rise"}) animation->GetState(name)->SetLayer(1);
    animation->Play("Idle");
    animation->Play("Fall");
    puppet.onEvent = [this] {
        animation->CrossFade("Fall", 0.3f); // as a script asks in each frame
        animation->CrossFade("Rise", 0.3f);
    };
    for (int i = 0; i < 10; ++i) EXPECT_LE((Step(0.1f), ArmX()), 1) << i;
}

TEST_F(LegacyPlayback, HandlersPauseReverseAndSeek) {
    const std::vector<AnimationEvent> events = {Say(0.25f, "a"), Say(0.5f, "b"), Say(0.625f, "c")};
    auto playUntilB = [&](AnimationWrapMode mode, std::function<void(AnimationState&)> act) -> AnimationState& {
        AnimationState& state = PlayWithEvents(mode, events);
        puppet.onEvent = [this, &state, act] {
            if (puppet.heard == "ab") act(state);
        };
        return state;
    };

    AnimationState& paused = playUntilB(Loop, [](AnimationState& state) { state.SetSpeed(0); });
    EXPECT_EQ(Hear({0.75f, 1}), "ab||");
    EXPECT_ABOUT(paused.GetTime(), 0.5f);
    EXPECT_ABOUT(ArmX(), 0.5f);
    paused.SetSpeed(1);
    EXPECT_EQ(Hear({0.25f}), "c|");

    PlayWithEvents(Once, {}).SetSpeed(-0.f); // of a stick at rest, turned round
    Step(1);
    EXPECT_TRUE(animation->IsPlaying("A"));

    playUntilB(Once, [](AnimationState& state) { state.SetSpeed(-1); });
    EXPECT_EQ(Hear({0.75f, 0.375f}), "ab|a|");
    EXPECT_ABOUT(ArmX(), 0.125f);

    playUntilB(Loop, [](AnimationState& state) { state.SetTime(0); });
    EXPECT_EQ(Hear({0.75f}), "ab|");
    EXPECT_ABOUT(ArmX(), 0);

    AnimationState& returning = PlayWithEvents(PingPong, {Say(0.25f, "a")});
    puppet.onEvent = [] {};
    Step(1.5f);
    puppet.onEvent = [&] { returning.SetSpeed(0); };
    Step(0.375f);
    EXPECT_ABOUT(returning.GetTime(), 1.75f) << "it pauses on the way back";
}

TEST_F(LegacyPlayback, EventsTakeEachKindOfParameter) {
    auto call = [&](const char* method, const Object* object) {
        return AnimationEvent{0.5f, method, "text", object, 1.5f, 1};
    };
    const GameObject* armObject = arm.GetGameObject();
    PlayWithEvents(Once, {call("Plain", armObject), call("TakeFloat", armObject), call("TakeInt", armObject),
                          call("TakeMood", armObject), call("TakeObject", armObject), call("TakeObject", nullptr),
                          call("Nobody", armObject), call("TakeDouble", armObject), call("TakeEvent", armObject)});
    EXPECT_EQ(Hear({1}), "plain 1.5 1 glad Arm null A:text|");
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Failed to call AnimationEvent TakeDouble of class Test.Puppet")));
    EXPECT_THROW(puppet.keptEvent->time(), Script::NullReferenceException);
}

TEST_F(LegacyPlayback, HandlersMayRearrangeTheStates) {
    AnimationState& a = PlayWithEvents(Once, {Say(0.25f, "a")});
    AnimationState& b = *animation->GetState("B");
    b.SetLayer(-1);
    animation->Play("B");
    puppet.onEvent = [&] {
        b.SetLayer(1);
        for (int i = 0; i < 8; ++i) animation->Play("B", AnimationPlayMode::Queued);
        animation->Sample();
        DestroyObjectChecked(animation);
    };
    EXPECT_EQ(Hear({0.5f}), "a|");
    EXPECT_EQ(a.GetTime(), 0.5f);
    EXPECT_EQ(b.GetTime(), 0.5f);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Use Destroy instead")));
}

TEST_F(LegacyPlayback, AStateThatStoppedCanBePlayedByALaterHandler) {
    animation = &AddAnimation(body, {MakeSlide("Short", Once), MakeSlide("Long", Loop, 0, {Say(0.125f, "a")})});
    animation->GetState("Short")->SetLayer(1);
    animation->Play("Short");
    animation->Play("Long");
    Step(0.75f);
    puppet.onEvent = [&] { animation->Play("Short"); };
    Step(0.5f);
    EXPECT_TRUE(animation->IsPlaying("Short"));
}

TEST_F(LegacyPlayback, ACulledComponentCatchesUpWhenVisible) {
    const PackedObject clip = MakeSlide("A", Loop);
    Renderer& renderer = *arm.GetGameObject()->AddComponent<MeshRenderer>();
    AddAnimation(body, {clip}, {{"m_Animation", clip}, {"m_CullingType", 3}});
    Step(0.25f, 3);
    EXPECT_EQ(ArmX(), 0);
    renderer.InvokeEventListeners(ObjectEvent::BecameVisible);
    EXPECT_ABOUT(ArmX(), 0.75f);
    DestroyObjectChecked(&renderer);
    EXPECT_ABOUT((Step(0.125f), ArmX()), 0.75f);
}

TEST_F(LegacyPlayback, AFoeWhoDiesOutOfSightLiesFlat) {
    Renderer& renderer = *arm.GetGameObject()->AddComponent<MeshRenderer>();
    const PackedObject idle = MakeSlide("Idle", Loop);
    animation = &AddAnimation(body, {idle, MakeSlide("Die", Once, 100)}, {{"m_Animation", idle}, {"m_CullingType", 1}});
    animation->CrossFade("Die", 0.3f);
    Step(1, 3);
    renderer.InvokeEventListeners(ObjectEvent::BecameVisible);
    EXPECT_NEAR(ArmX(), 101, 1);
}

TEST_F(LegacyPlayback, DeactivatingStopsAndActivatingPlaysTheDefaultClip) {
    const PackedObject clip = MakeSlide("A", Default);
    AddAnimation(body, {clip}, {{"m_Animation", clip}, {"m_WrapMode", Loop}});
    EXPECT_ABOUT((Step(1.5f), ArmX()), 0.5f);
    body.GetGameObject()->SetActive(false);
    Step(0.125f);
    body.GetGameObject()->SetActive(true);
    EXPECT_ABOUT((Step(0.25f), ArmX()), 0.25f);
}

TEST_F(LegacyPlayback, TimeStandsStillWhileTheComponentIsDisabled) {
    const PackedObject clip = MakeSlide("A", Loop);
    Animation& sliding = AddAnimation(body, {clip}, {{"m_Animation", clip}, {"m_Enabled", false}});
    for (float x : {0.25f, 0.5f}) {
        Step(0.375f);
        sliding.SetEnabled(true);
        EXPECT_ABOUT((Step(0.25f), ArmX()), x);
        sliding.SetEnabled(false);
    }
}

TEST_F(LegacyPlayback, ScriptsReachTheStates) {
    PlayWithEvents(Loop, {});
    const auto script = Wrap<UlmarEngine::Animation>(animation);
    const auto state = script->GetStateAtIndex(0);
    EXPECT_EQ(state.Record(), script->GetStateAtIndex(0).Record());
    EXPECT_EQ(state->name(), "A");
    EXPECT_EQ(state->clip()->length(), 1);
    state->SetTime(1.5f);
    script->Sample();
    EXPECT_ABOUT(ArmX(), 0.5f);
    EXPECT_THROW(script->GetStateAtIndex(2), UlmarEngine::UlmarException);
    DestroyObjectChecked(animation);
    EXPECT_TRUE(state == nullptr);
}

TEST_F(LegacyPlayback, TheNetworkProviderCopiesStatesToAPeer) {
    PlayWithEvents(Loop, {});
    Step(1.25f);
    Transform &peer = Place("Peer"), &peerArm = Place("Arm", &peer);
    Animation& copy =
        AddAnimation(peer, {MakeSlide("A", Loop), MakeSlide("B", Loop, 10)}, {{"m_PlayAutomatically", false}});
    IAnimationStateNetworkProvider& provider = *GetIAnimationStateNetworkProvider();
    std::vector<NetworkedAnimationState> records(size_t(provider.GetNetworkedStateCount(*animation)) + 1);
    provider.GetNetworkedStates(*animation, records);
    provider.SetNetworkedStates(copy, records);
    Step(0.25f);
    EXPECT_ABOUT(peerArm.GetPosition().x, 0.5f);

    std::ranges::fill(records, NetworkedAnimationState{true, std::numeric_limits<float>::max(), 0});
    provider.SetNetworkedStates(copy, records);
    copy.Sample();
    EXPECT_EQ(peerArm.GetPosition().x, 0) << "the sum of a hostile peer's weights is infinite";
}

TEST_F(LegacyPlayback, APeerSeesAClipThatAnotherIsQueuedBehindAndThenThatOne) {
    PlayWithEvents(Once, {});
    animation->QueueCrossFade("B", 0, AnimationQueueMode::CompleteOthers);
    Transform &peer = Place("Peer"), &peerArm = Place("Arm", &peer);
    Animation& copy =
        AddAnimation(peer, {MakeSlide("A", Once), MakeSlide("B", Loop, 10)}, {{"m_PlayAutomatically", false}});
    IAnimationStateNetworkProvider& provider = *GetIAnimationStateNetworkProvider();
    for (const float x : {0.75f, 10.f, 10.75f}) {
        Step(0.75f);
        std::vector<NetworkedAnimationState> records(size_t(provider.GetNetworkedStateCount(copy)));
        provider.GetNetworkedStates(*animation, records);
        provider.SetNetworkedStates(copy, records);
        copy.Sample();
        EXPECT_ABOUT(peerArm.GetPosition().x, x);
    }
}
