/*
 * Tests tweens and the UIPlayTween component that starts them from pointer events. A test begins a
 * tween or adds an idle one, runs frames or seconds of simulated time and compares the value
 * reached, the state of the tween and the log written by finish handlers. A frame lasts 0.02 s, so
 * a duration of 0.1 s is five frames. Much of it is about the order of things at an end: value,
 * handlers, replay and deactivation.
 */
#include "ScriptApi/Graphics/Light.h"
#include "ScriptApi/Media/AnimationCurve.h"
#include "ScriptApi/Media/AudioSource.h"
#include "Tests/ToolkitControls/ControlsWorld.h"
#include "Toolkit/Arranging/UITable.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Triggers/UIPlayTween.h"
#include "Toolkit/Tweens/AnimatedAlpha.h"
#include "Toolkit/Tweens/AnimatedWidget.h"
#include "Toolkit/Tweens/SpringPosition.h"
#include "Toolkit/Tweens/TweenAlpha.h"
#include "Toolkit/Tweens/TweenColor.h"
#include "Toolkit/Tweens/TweenFOV.h"
#include "Toolkit/Tweens/TweenHeight.h"
#include "Toolkit/Tweens/TweenOrthoSize.h"
#include "Toolkit/Tweens/TweenPosition.h"
#include "Toolkit/Tweens/TweenRotation.h"
#include "Toolkit/Tweens/TweenScale.h"
#include "Toolkit/Tweens/TweenTransform.h"
#include "Toolkit/Tweens/TweenVolume.h"
#include "Toolkit/Tweens/TweenWidth.h"

using AnimationOrTween::Direction;

struct Tweens : ControlsWorld {
    /// Adds a tween of x from 0 to 1, which has been started once and is disabled at its beginning.
    Ref<TweenPosition> AddIdleTween(const Ref<GameObject>& go, float duration = 1) {
        const Ref<TweenPosition> tween = go->AddComponent<TweenPosition>();
        tween->to = {1, 0, 0};
        tween->duration = duration;
        // The frame starts the tween and already moves it. It is therefore disabled and set back
        // only afterwards, and a later play does not go through the first start again.
        RunFrames();
        tween->SetEnabled(false);
        tween->ResetToBeginning();
        return tween;
    }
};

TEST_F(Tweens, EasingsGiveTheirValues) {
    using enum UITweener::Method;
    const Ref<TweenPosition> tween = AddIdleTween(AddObject());
    // The tween runs from 0 to 1, so its x is the eased factor itself. EaseIn at 0.5 gives 1 -
    // sin(45°) = 0.29289, and the steeper curve squares this to 0.08579. Linear cuts 1.5 down to
    // 1. The bounce goes slightly above 1 where its first arc ends.
    const struct {
        UITweener::Method method;
        bool steeper;
        float factor, eased;
    } kCases[] = {{Linear, false, 1.5f, 1},
                  {EaseIn, false, 0.5f, 0.29289f},
                  {EaseIn, true, 0.5f, 0.08579f},
                  {EaseOut, false, 0.5f, 0.70711f},
                  {EaseOut, true, 0.5f, 0.91421f},
                  {EaseInOut, false, 0.25f, 0.09085f},
                  {EaseInOut, true, 0.25f, 0.01651f},
                  {BounceIn, false, 0.3636f, 1.00059f},
                  {BounceIn, false, 0.5f, 0.76562f},
                  {BounceIn, false, 0.8f, 0.94f},
                  {BounceIn, false, 1, 1},
                  {BounceOut, false, 0.5f, 0.23438f}};
    // The curve is applied on top of the easing, so it is taken away to compare the easing alone.
    tween->animationCurve = nullptr;
    for (const auto& [method, steeper, factor, eased] : kCases) {
        tween->method = method;
        tween->steeperCurves = steeper;
        tween->Sample(factor, false);
        EXPECT_NEAR(tween->value().x, eased, 1e-4) << int(method) << " at " << factor;
    }
    tween->method = Linear;
    tween->animationCurve = New<AnimationCurve>(Array<Keyframe>{{0, 0}, {1, 2}});
    tween->Sample(1, false);
    EXPECT_EQ(tween->value().x, 2) << "a curve may exceed 1";
}

TEST_F(Tweens, StylesWrapTheFactor) {
    const Ref<TweenPosition> tween = AddIdleTween(AddObject(), 0.04f); // half the duration in each frame
    tween->style = UITweener::Style::PingPong;
    tween->SetTweenFactor(0.75f);
    // PlayForward makes a step at once, without waiting for a frame: 0.75 + 0.5 = 1.25, which is
    // folded back to 0.75 and turns the direction round.
    tween->PlayForward();
    EXPECT_NEAR(tween->tweenFactor(), 0.75f, 1e-3);
    EXPECT_EQ(tween->direction(), Direction::Reverse);
    // The first frame leads to 0.25. The second would lead to -0.25, which is folded to 0.25 and
    // turns the direction again.
    RunFrames(2);
    EXPECT_NEAR(tween->tweenFactor(), 0.25f, 1e-3);
    EXPECT_EQ(tween->direction(), Direction::Forward);

    tween->style = UITweener::Style::Loop;
    // The factor goes to 0.75 and then to 1.25, of which the loop keeps 0.25.
    RunFrames(2);
    EXPECT_NEAR(tween->tweenFactor(), 0.25f, 1e-3);
    tween->PlayReverse();
    RunFrames(3);
    EXPECT_EQ(tween->value().x, 0) << "a loop in reverse must stay at its start";
    EXPECT_TRUE(tween->enabled());
    tween->PlayForward();
    EXPECT_NEAR(tween->tweenFactor(), 0.5f, 1e-3) << "it must start again at once, however long it has rested";
}

TEST_F(Tweens, TheDelayAndTheDurationFollowTheChosenClock) {
    const Ref<TweenPosition> real = TweenPosition::Begin(AddObject(), 1, {100, 0, 0});
    const Ref<TweenPosition> paused = TweenPosition::Begin(AddObject(), 1, {100, 0, 0});
    const Ref<TweenPosition> late = TweenPosition::Begin(AddObject(), 1, {100, 0, 0});
    // This one uses the scaled clock, which stands still below; the other two keep to real time.
    paused->ignoreTimeScale = false;
    late->delay = 0.49f;
    Time::SetTimeScale(0);
    // The delay counts from the first frame. Frame 25 comes 0.48 s after that, just before the
    // delay of 0.49 s is over, and frame 26 is past it.
    RunFrames(25);
    EXPECT_NEAR(real->value().x, 52, 0.1) << "the first frame takes two steps";
    EXPECT_EQ(paused->value().x, 0);
    EXPECT_EQ(late->value().x, 0);
    RunFrames();
    EXPECT_NEAR(late->value().x, 2, 0.1);
}

TEST_F(Tweens, FinishHandlersMayReplayAndEditTheList) {
    const Ref<TweenPosition> tween = AddIdleTween(AddObject(), 0.1f);
    const Ref<Listener> listener = Add<Listener>();
    tween->eventReceiver = listener->gameObject();
    tween->callWhenFinished = "Hear";
    const Ref<EventDelegate> removed = New<EventDelegate>(Logger("removed"));
    Log(tween->onFinished, "kept");
    tween->AddOnFinished(removed);
    // This handler is registered for one run, so the reverse run that it starts does not call it
    // again.
    EventDelegate::Add(
        tween->onFinished,
        [&] {
            EXPECT_EQ(UITweener::current, tween);
            EXPECT_EQ(tween->value().x, 1);
            EXPECT_FALSE(tween->enabled());
            // The removed handler has already run at this end and must be missing at the next,
            // although the list is being worked through.
            tween->RemoveOnFinished(removed);
            tween->AddOnFinished(Logger("added"));
            // The replay must survive the rest of this end: the tween may not be disabled again
            // after its handlers have returned.
            tween->PlayReverse();
        },
        true);
    tween->PlayForward();
    RunSeconds(0.5);
    // The first end calls "kept" and "removed". At the second, "added" comes before "kept",
    // because handlers that stay are put back behind those added meanwhile.
    EXPECT_THAT(log, ElementsAre("kept", "removed", "added", "kept"));
    EXPECT_EQ(tween->value().x, 0);
    EXPECT_EQ(listener->heard, 2);
    EXPECT_FALSE(UITweener::current);
}

TEST_F(Tweens, AnEndDuringItsOwnHandlersIsNotAnnouncedAndAHandlerMayDestroyTheTween) {
    // With a duration of 0 a play ends as soon as it begins, so PlayReverse below reaches its end
    // while the handlers of the first one are still running.
    const Ref<TweenPosition> tween = AddIdleTween(AddObject(), 0);
    Log(tween->onFinished, "end");
    EventDelegate::Add(tween->onFinished, [&] {
        tween->PlayReverse();
        // After this the tween is gone, and the code that called the handler must not touch it any
        // more.
        UlmarEngine::Object::DestroyImmediate(tween->gameObject());
    });
    tween->PlayForward();
    RunFrames();
    EXPECT_THAT(log, ElementsAre("end"));
}

TEST_F(Tweens, BeginReusesOnlyUngroupedTweensAndWithoutADurationCallsNoHandlers) {
    const Ref<GameObject> go = AddSprite()->gameObject();
    const Ref<TweenAlpha> grouped = go->AddComponent<TweenAlpha>();
    grouped->tweenGroup = 1;
    grouped->SetEnabled(false);
    // The only tween there belongs to a group, so a new one is added and the grouped one is left
    // to its owner.
    const Ref<TweenAlpha> added = TweenAlpha::Begin(go, 1, 0.5f);
    EXPECT_NE(added, grouped);
    Log(added->onFinished, "end");
    // The same tween is reused and set to its target at once, without an "end".
    EXPECT_EQ(TweenAlpha::Begin(go, 0, 0.25f), added);
    EXPECT_EQ(SpriteOf(go)->alpha(), 0.25f);
    RunFrames(2);
    EXPECT_THAT(log, IsEmpty());
}

TEST_F(Tweens, EachKindReachesItsTarget) {
    const Ref<GameObject> holder = AddObject(), lamp = AddObject(), eye = New<GameObject>("Eye");
    const Ref<UISprite> below = AddSprite("White", {}, {100, 100}, holder);
    const Ref<Light> light = lamp->AddComponent<Light>();
    const Ref<AudioSource> source = lamp->AddComponent<AudioSource>();
    const Ref<Camera> lens = eye->AddComponent<Camera>();
    // The camera is there for its settings; enabled, it would draw over the picture that is
    // compared below.
    lens->SetEnabled(false);
    // The holder has no widget of its own, so the colour must reach the sprite below it.
    TweenColor::Begin(holder, 0.1f, Color::red());
    TweenScale::Begin(holder, 0.1f, {2, 2, 2});
    TweenRotation::Begin(lamp, 0.1f, Quaternion::Euler(0, 0, 90));
    const Ref<TweenWidth> width = TweenWidth::Begin(below, 0.1f, 40);
    width->updateTable = true;
    TweenColor::Begin(lamp, 0.1f, Color::black());
    TweenVolume::Begin(lamp, 0.1f, 0);
    TweenFOV::Begin(eye, 0.1f, 20);
    TweenOrthoSize::Begin(eye, 0.1f, 3);
    RunSeconds(0.2);

    // A width of 40 at twice the size ends at x 40, between the two points. The height of 90 is
    // inside only because of the scale, as the sprite reaches to 50 without it.
    EXPECT_EQ(GetColorAt({38, 90}), 0xFF0000FF);
    EXPECT_EQ(GetColorAt({42, 90}), 0xFF000000);
    EXPECT_FALSE(width->updateTable) << "updateTable must be cleared without a table";
    EXPECT_NEAR(lamp->transform()->eulerAngles().z, 90, 0.01);
    // A black light and a silent source are switched off by their tweens.
    EXPECT_FALSE(light->enabled());
    EXPECT_FALSE(source->enabled());
    EXPECT_EQ(lens->fieldOfView(), 20);
    EXPECT_EQ(lens->orthographicSize(), 3);

    // The holder has nothing to play sound with, so the tween is returned disabled and a report
    // names what is missing.
    EXPECT_FALSE(TweenVolume::Begin(holder, 1, 1)->enabled());
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("AudioSource")));
}

TEST_F(Tweens, ALongFadeInDoesNotStopTheMusicThatItStarts) {
    const Ref<AudioSource> music = AddObject()->AddComponent<AudioSource>();
    music->SetVolume(0);
    TweenVolume::Begin(music->gameObject(), 100, 1);
    // After two frames of a fade of 100 s the volume is about 0.0004. That is nearly silent but on
    // its way up, so the source must stay on.
    RunFrames(2);
    EXPECT_TRUE(music->enabled());
}

TEST_F(Tweens, AnAnchoredWidgetStaysWhereItsTweenPutsIt) {
    const Ref<UISprite> sprite = AddSprite();
    sprite->SetAnchor(AddWidget()->gameObject());
    RunFrames();
    TweenPosition::Begin(sprite->gameObject(), 0.1f, {30, -20, 0});
    RunSeconds(0.3);
    // Anchors are worked out again by hand. They would pull the sprite back if the tween had moved
    // it without adjusting their offsets.
    sprite->UpdateAnchors();
    EXPECT_EQ(PlaceOf(sprite), Vector3(30, -20, 0));
}

TEST_F(Tweens, AWorldPositionIsReachedBelowAMovedAndScaledParent) {
    const Ref<GameObject> parent = AddObject({50, 0}), goal = AddObject({110, 20});
    parent->transform()->SetLocalScale({2, 2, 2});
    const Ref<UISprite> sprite = AddSprite("White", {10, 0}, {20, 20}, parent);
    const Vector3 start = sprite->transform()->position(), end = goal->transform()->position();
    // The last argument asks for world coordinates, so the start must be recorded in them too. In
    // pixels of the root the sprite goes from 50 + 2 * 10 = 70 to 110, which is a local x of 30.
    EXPECT_EQ(TweenPosition::Begin(sprite->gameObject(), 0.2f, end, true)->from, start);
    RunSeconds(0.3);
    EXPECT_LT(Vector3::Distance(sprite->transform()->position(), end), 1e-5);
}

TEST_F(Tweens, ATableMakesRoomForARowThatGrows) {
    const Ref<UITable> table = Add<UITable>();
    table->columns = 1;
    const Ref<UISprite> row = AddSprite("White", {}, {100, 40}, table->gameObject()),
                        next = AddSprite("Red", {}, {100, 40}, table->gameObject());
    RunFrames(2);
    const float before = PlaceOf(next).y;
    TweenHeight::Begin(row, 0.1f, 80)->updateTable = true;
    RunSeconds(0.3);
    EXPECT_EQ(row->height(), 80);
    // The row above has grown by 40 pixels, and the next one must move down by all of them.
    EXPECT_EQ(PlaceOf(next).y, before - 40);
}

TEST_F(Tweens, TweenTransformStartsEachRunFromTheFirstPose) {
    const Ref<GameObject> go = AddObject({10, 0}), goal = AddObject({110, 0});
    const Ref<TweenTransform> tween = TweenTransform::Begin(go, 0, goal->transform());
    EXPECT_NEAR(PlaceOf(go).x, 110, 0.01);
    // Begin returns the same tween again. Halfway between 10 and 110 is 60; a run that started
    // from the present place would stay at 110.
    TweenTransform::Begin(go, 0.1f, goal->transform())->Sample(0.5f, false);
    EXPECT_NEAR(PlaceOf(go).x, 60, 0.01);
    // The tween is still running, so this takes effect when it ends.
    tween->parentWhenFinished = true;
    RunSeconds(0.2);
    EXPECT_EQ(go->transform()->parent(), goal->transform());
}

TEST_F(Tweens, ASpringReachesItsTargetExactlyAndItsHandlerCanBeginTheNextRun) {
    const Ref<GameObject> go = AddObject();
    SpringPosition::Begin(go, {100, 0, 0}, 20)->onFinished = [&] {
        // The spring must land on its target before it calls the handler, and not merely come
        // close to it.
        EXPECT_EQ(PlaceOf(SpringPosition::current).x, 100);
        // The new run uses the same object from inside the handler of the old one, which must not
        // switch it off on returning.
        SpringPosition::Begin(go, {100, 50, 0}, 20)->onFinished = Logger("second");
    };
    RunSeconds(1);
    EXPECT_EQ(PlaceOf(go), Vector3(100, 50, 0));
    EXPECT_THAT(log, ElementsAre("second"));
}

TEST_F(Tweens, AnimatedFieldsReachTheWidget) {
    const Ref<UISprite> sprite = AddSprite();
    sprite->gameObject()->AddComponent<AnimatedAlpha>()->alpha = 0.5f;
    sprite->gameObject()->AddComponent<AnimatedWidget>()->width = 30.5f;
    RunFrames();
    EXPECT_EQ(sprite->alpha(), 0.5f);
    // Widths are whole numbers, and a half is rounded up rather than to the even 30.
    EXPECT_EQ(sprite->width(), 31);
}

// --- UIPlayTween

TEST_F(Tweens, APressOpensAWindowAndTheReleaseClosesIt) {
    const Ref<GameObject> window = AddObject();
    // The two tweens end at different times, so the tests below can tell the end of the group from
    // that of its first member.
    const Ref<TweenPosition> quick = AddIdleTween(window, 0.1f), slow = AddIdleTween(AddObject({}, window), 0.3f);
    const Ref<TweenPosition> other = AddIdleTween(AddObject({}, window));
    other->tweenGroup = 1;
    // The window is closed only now, because the tweens had to start while it was active.
    window->SetActive(false);
    const Ref<UIPlayTween> play = AddControl<UIPlayTween>();
    play->tweenTarget = window;
    play->includeChildren = true;
    play->trigger = AnimationOrTween::Trigger::OnPress;
    play->disableWhenFinished = AnimationOrTween::DisableCondition::DisableAfterReverse;
    Log(play->onFinished, "end");
    RunFrames();
    // By default a closed window is left alone, so neither the press nor the release of this tap
    // opens it.
    Tap({});
    EXPECT_FALSE(window->activeSelf());

    play->ifDisabledOnPlay = AnimationOrTween::EnableCondition::EnableThenPlay;
    const int finger = PressFinger({});
    // The quick tween has ended but the slow one has not, so the end must not be announced yet.
    RunSeconds(0.2);
    EXPECT_THAT(log, IsEmpty());
    RunSeconds(0.2);
    EXPECT_THAT(TakeLog(), ElementsAre("end"));
    EXPECT_EQ(slow->value().x, 1);
    // The other tween is in group 1, which this component does not play.
    EXPECT_EQ(other->value().x, 0);

    LiftFinger(finger);
    // The window has to stay open until the slow tween is back as well.
    RunSeconds(0.2);
    EXPECT_TRUE(window->activeSelf());
    RunSeconds(0.2);
    EXPECT_FALSE(window->activeSelf());
    EXPECT_THAT(log, ElementsAre("end"));
}

TEST_F(Tweens, APressAnimatesAButtonThatAlsoChangesItsColour) {
    const Ref<UIButton> button = AddControl<UIButton>();
    // The button fades its colour with a tween on the same object. The press must play the
    // position without getting in the way of that fade.
    const Ref<GameObject> go = button->tweenTarget = button->gameObject();
    go->AddComponent<UIPlayTween>()->trigger = AnimationOrTween::Trigger::OnPress;
    const Ref<TweenPosition> tween = AddIdleTween(go, 0.1f);
    for (const bool closesWhileHeld : {false, true}) {
        const int finger = PressFinger({});
        RunSeconds(0.3);
        EXPECT_EQ(tween->value().x, 1);
        EXPECT_EQ(SpriteOf(go)->color(), button->pressed);
        // An inactive object does not hear the release. Both the tween and the colour must still
        // be back at rest once it is active again.
        if (closesWhileHeld) go->SetActive(false);
        LiftFinger(finger);
        go->SetActive(true);
        RunSeconds(0.3);
        EXPECT_EQ(tween->value().x, 0);
        EXPECT_EQ(SpriteOf(go)->color(), Color::white());
    }
}

TEST_F(Tweens, AClickReversesAToggledTweenEvenWhileItRuns) {
    const Ref<UIPlayTween> play = AddControl<UIPlayTween>();
    const Ref<TweenPosition> tween = AddIdleTween(AddObject(), 0.2f);
    play->tweenTarget = tween->gameObject();
    play->playDirection = Direction::Toggle;
    Log(play->onFinished, "end");
    for (const float end : {1, 0}) {
        Tap({});
        RunSeconds(0.3);
        EXPECT_EQ(tween->value().x, end);
        EXPECT_THAT(TakeLog(), ElementsAre("end"));
    }
    // The second tap comes after 0.06 s, in the middle of the run or, with the delay, before it
    // has moved at all. Either way it must turn back, and the interrupted run must not announce an
    // end.
    for (const float delay : {0.f, 0.2f}) {
        tween->delay = delay;
        Tap({});
        RunSeconds(0.06);
        Tap({});
        RunSeconds(0.5);
        EXPECT_EQ(tween->value().x, 0) << "after a delay of " << delay;
        EXPECT_THAT(TakeLog(), ElementsAre("end"));
    }
}

TEST_F(Tweens, AHoverTriggerPlaysForwardUnderADragAndBackWhenItLeaves) {
    const Ref<UIPlayTween> play = AddControl<UIPlayTween>();
    const Ref<TweenPosition> tween = AddIdleTween(AddObject(), 0.1f);
    play->tweenTarget = tween->gameObject();
    play->trigger = AnimationOrTween::Trigger::OnHover;
    AddTouchable({100, 0});
    RunFrames();
    // The drag starts on the neighbour and enters the control with the finger down, which must
    // count as a hover.
    const int finger = Swipe({100, 0}, {});
    RunSeconds(0.2);
    EXPECT_EQ(tween->value().x, 1);
    MoveFinger(finger, {0, 100});
    RunSeconds(0.2);
    EXPECT_EQ(tween->value().x, 0);
}

TEST_F(Tweens, AGroupWithInstantTweensFinishesOnceAtItsEnd) {
    const Ref<UIPlayTween> play = Add<UIPlayTween>();
    play->includeChildren = play->resetOnPlay = true;
    // The first two tweens end within Play itself, before the third has moved. The end may be
    // announced neither then nor three times.
    for (const float duration : {0.0f, 0.0f, 0.1f}) AddIdleTween(AddObject({}, play->gameObject()), duration);
    Log(play->onFinished, "end");
    // The second run starts from the beginning because of resetOnPlay, and must count the ends
    // anew.
    for (int run = 0; run < 2; ++run) {
        play->Play(true);
        EXPECT_THAT(log, IsEmpty());
        RunSeconds(0.2);
        EXPECT_THAT(TakeLog(), ElementsAre("end"));
    }
}
