#include "ScriptApi/Media/Animation.h"
#include "Runtime/Bindings/Animation/BindAnimation.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Media/AnimationCurve.h"
#include "ScriptApi/Media/AnimationEvent.h"
#include "ScriptApi/Media/AnimationInfo.h"
#include "ScriptApi/Media/Animator.h"
#include "ScriptApi/Media/AnimatorTransitionInfo.h"
#include "Tests/Support/CallLog.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using namespace CallLog;
using namespace UlmarEngine;

namespace {
class Mover : public ScriptBehaviour {
public:
    static void Describe(Description<Mover>& type) {
        type.Class<ScriptBehaviour>("Test.Mover");
        type.Field("path", &Mover::path);
    }
    Ref<AnimationCurve> path;
};

std::vector<Ref<AnimationState>> s_States;
void BindFakes(NativeBinder& binder) {
    calls.clear();
    binder.Bind(
        "UlmarEngine.Animation::PlayDefaultAnimation", +[](Animation*, int32_t mode) {
            Record("PlayDefault", mode);
            return true;
        });
    binder.Bind(
        "UlmarEngine.Animation::Play", +[](Animation*, const String& name, int32_t mode) {
            Record("Play", name, mode);
            return true;
        });
    binder.Bind(
        "UlmarEngine.Animation::CrossFade", +[](Animation*, const String& name, float fadeLength, int32_t mode) {
            Record("CrossFade", name, fadeLength, mode);
        });
    binder.Bind(
        "UlmarEngine.Animation::GetStateCount", +[](const Animation*) { return int32_t(s_States.size()); });
    binder.Bind(
        "UlmarEngine.Animation::GetStateAtIndex",
        +[](const Animation*, int32_t index) { return s_States.at(size_t(index)); });
    binder.Bind(
        "UlmarEngine.AnimationEvent::Create", +[]() -> void* { return &calls; });
    binder.Bind(
        "UlmarEngine.AnimationEvent::Destroy", +[](void*) { Record("Destroy"); });
}
} // namespace

TEST(ScriptAnimationCurve, EvaluatesKeysInAnyOrder) {
    ScriptWorld world;
    const auto curve = New<AnimationCurve>(Array<Keyframe>{{2, 10}, {0, 4}, {1, 6, 0, 0}});
    const std::pair<float, float> values[] = {{-1, 4}, {0, 4}, {0.5f, 5}, {1, 6}, {1.5f, 8}, {2, 10}, {9, 10}};
    for (auto [time, value] : values) EXPECT_FLOAT_EQ(curve->Evaluate(time), value) << time;
    const auto slope = New<AnimationCurve>(Array<Keyframe>{{0, 0, 0, 3}, {1, 3, 3, 0}});
    EXPECT_FLOAT_EQ(slope->Evaluate(0.25f), 0.75f);
    EXPECT_EQ(New<AnimationCurve>()->Evaluate(1), 0);
    EXPECT_EQ(New<AnimationCurve>(Array<Keyframe>{{1, 7}})->Evaluate(5), 7);

    curve->Cleanup();
    EXPECT_THROW(curve->Evaluate(0), NullReferenceException);
}

TEST(ScriptAnimationCurve, IsStoredWithItsScript) {
    ScriptWorld world;
    const Ref<Mover> mover = world.Add<Mover>();
    mover->path = New<AnimationCurve>(Array<Keyframe>{{0, 1}, {1, 3}});
    const Ref<Mover> copy = Object::Instantiate(mover);
    EXPECT_NE(copy->path, mover->path);
    EXPECT_FLOAT_EQ(copy->path->Evaluate(0.5f), 2);
}

TEST(ScriptAnimation, Defaults) {
    ScriptWorld world({[] { BindNatives(BindFakes); }});
    Animation animation;
    animation.Play();
    animation.Play(PlayMode::StopAll);
    animation.Play("walk");
    animation.CrossFade("run");
    animation.CrossFade("run", 1, PlayMode::StopAll);
    EXPECT_EQ(calls, "PlayDefault 0; PlayDefault 4; Play walk 0; CrossFade run 0.3 0; CrossFade run 1 4; ");
}

TEST(ScriptAnimation, EnumeratesTheCurrentStates) {
    ScriptWorld world({[] { BindNatives(BindFakes); }});
    Animation animation;
    s_States.clear();
    EXPECT_FALSE(animation.begin() != nullptr);
    for (int i = 0; i < 3; ++i) s_States.push_back(New<AnimationState>());
    std::vector<Ref<AnimationState>> seen;
    for (const auto& state : animation) seen.push_back(state);
    EXPECT_EQ(seen, s_States);

    auto states = animation.GetEnumerator();
    EXPECT_TRUE(states.MoveNext());
    s_States.resize(1);
    EXPECT_FALSE(states.MoveNext());
    states.Reset();
    EXPECT_TRUE(states.MoveNext());
    s_States.clear();
}

TEST(ScriptAnimationEvent, OnlyItsMakerDestroysTheRecord) {
    ScriptWorld world({[] { BindNatives(BindFakes); }});
    New<AnimationEvent>();
    EXPECT_EQ(calls, "Destroy; ");
    New<AnimationEvent>(&calls);
    EXPECT_EQ(calls, "Destroy; ");
}

TEST(ScriptAnimationEvent, StoresItsProperties) {
    ScriptWorld world({BindAnimation});
    const auto event = New<AnimationEvent>();
    EXPECT_EQ(event->messageOptions(), SendMessageOptions::RequireReceiver);
    EXPECT_EQ(event->functionName(), "");
    EXPECT_EQ(event->animationState(), nullptr);

    const auto door = New<GameObject>("Door");
    event->SetTime(1.5f);
    event->SetFunctionName("Open");
    event->SetMessageOptions(SendMessageOptions::DontRequireReceiver);
    event->SetData("slowly"); // the string parameter
    event->SetFloatParameter(0.25f);
    event->SetIntParameter(7);
    event->SetObjectReferenceParameter(door);
    EXPECT_EQ(event->time(), 1.5f);
    EXPECT_EQ(event->functionName(), "Open");
    EXPECT_EQ(event->messageOptions(), SendMessageOptions::DontRequireReceiver);
    EXPECT_EQ(event->stringParameter(), "slowly");
    EXPECT_EQ(event->floatParameter(), 0.25f);
    EXPECT_EQ(event->intParameter(), 7);
    EXPECT_EQ(event->objectReferenceParameter(), door);
    Object::DestroyImmediate(door);
    EXPECT_EQ(event->objectReferenceParameter(), nullptr);
}

TEST(ScriptAnimator, NamesAreHashes) {
    ScriptWorld world({BindAnimator});
    EXPECT_EQ(Animator::StringToHash("123456789"), int32_t(0xCBF43926));
    EXPECT_EQ(Animator::StringToHash(""), 0);
    EXPECT_EQ(Animator::StringToHash(nullptr), 0);

    AnimatorStateInfo state;
    state.m_Name = Animator::StringToHash("Jump");
    state.m_Path = Animator::StringToHash("Base Layer.Jump");
    state.m_Tag = Animator::StringToHash("air");
    EXPECT_TRUE(state.IsName("Jump"));
    EXPECT_TRUE(state.IsName("Base Layer.Jump"));
    EXPECT_FALSE(state.IsName("air"));
    EXPECT_TRUE(state.IsTag("air"));
    EXPECT_EQ(state.nameHash(), state.m_Path);

    const AnimatorTransitionInfo transition{state.m_Path, state.m_Tag, 0};
    EXPECT_TRUE(transition.IsName("Base Layer.Jump"));
    EXPECT_TRUE(transition.IsUserName("air"));
    EXPECT_FALSE(transition.IsUserName("Jump"));
    EXPECT_EQ(AnimationInfo().clip(), nullptr);
}
