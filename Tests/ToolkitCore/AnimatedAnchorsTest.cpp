#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Packer/Authoring.h"
#include "Runtime/Math/Rotations.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Media/Animator.h"
#include "Tests/ToolkitCore/ToolkitTesting.h"
#include "Toolkit/Layout/UIAnchor.h"
#include "Toolkit/Layout/UIStretch.h"
#include "Toolkit/Triggers/ActiveAnimation.h"
#include "Toolkit/Tweens/TweenPosition.h"
#include "Toolkit/Tweens/TweenRotation.h"
#include "Toolkit/Tweens/TweenScale.h"
#include "Toolkit/Tweens/TweenWidth.h"

TEST(Anchors, WaitUntilTheirWindowHasGrownFromNothing) {
    ToolkitWorld world;
    const Ref<UIWidget> window = world.AddWidget({}, {200, 100});
    window->transform()->SetLocalScale(Vector3::zero());
    List<Ref<UIWidget>> contents;
    using enum UIRect::AnchorUpdate;
    for (const auto mode : {OnStart, OnEnable, OnUpdate}) {
        contents.Add(world.AddWidget({}, {100, 100}, window->gameObject()));
        contents.back()->updateAnchors = mode;
        contents.back()->SetAnchor(window->gameObject(), 10, 20, -10, -20);
    }
    const Ref<UIAnchor> corner = world.Add<UIAnchor>({}, window->gameObject());
    const Ref<UIWidget> line = world.AddWidget({}, {10, 10}, window->gameObject());
    const Ref<UIStretch> stretch = line->gameObject()->AddComponent<UIStretch>();
    corner->container = stretch->container = window->gameObject();
    corner->side = UIAnchor::Side::TopRight;
    stretch->style = UIStretch::Style::Both;
    world.RunFrames(2);
    window->transform()->SetLocalScale(Vector3::one());
    world.RunFrames();
    for (const Ref<UIWidget>& w : contents) EXPECT_TRUE(Near(EdgesOf(w), {-90, -30, 90, 30}));
    EXPECT_TRUE(Near(corner->transform()->localPosition(), {100, 50}));
    EXPECT_EQ(line->localSize(), Vector2(200, 100));

    for (const float scale : {1e-8f, 0.f}) { // as it closes: lists in it must keep their size and place
        window->transform()->SetLocalScale(Vector3::one() * scale);
        world.RunFrames();
        for (const Ref<UIWidget>& w : contents) EXPECT_EQ(w->localSize(), Vector2(180, 60)) << scale;
    }
}

/// Objects whose component opens "Window", which it turns upright on the way: "Animation" to a scale of 1, "Animation2"
/// to 2; and the same with "Animator". "Lamp" only blinks.
static void PackWindowOpeners(const Ref<Transform>& scene) {
    const auto turn = LinearCurve<Quaternionf>({{0, EulerToQuaternion({0, 0, 1})}, {0.2f, {}}});
    for (const float rest : {1.f, 2.f}) {
        const std::string suffix = rest == 1 ? "" : "2";
        const Vector3f full(rest, rest, rest);
        const auto pop = LinearCurve<Vector3f>({{0, full * 0.01f}, {0.1f, full * 1.1f}, {0.2f, full}});
        const PackedObject clip = LegacyClipBuilder().Scale("Window", pop).Rotation("Window", turn).Build("Open");
        AddComponent(Place(scene, ("Animation" + suffix).c_str()), "Animation",
                     {{"m_Animation", clip}, {"m_Animations", {clip}}});
        const PackedObject open =
            MakeAnimatorClip("Open", MuscleClipBuilder().Scale("Window", pop).Rotation("Window", turn));
        const PackedObject opener = MakeController("Opener", {.layers = {{.states = {{"Open", Play(open)}}}}});
        AddComponent(Place(scene, ("Animator" + suffix).c_str()), "Animator", {{"m_Controller", opener}});
    }
    const PackedObject blink = LegacyClipBuilder(AnimationWrapMode::Loop)
                                   .Position("", LinearCurve<Vector3f>({{0, {}}, {1, {}}}))
                                   .Build("Blink");
    AddComponent(Place(scene, "Lamp"), "Animation", {{"m_Animation", blink}, {"m_Animations", {blink}}});
}

/// Moves an object of the level into the UI.
static Ref<GameObject> TakePacked(ToolkitWorld& world, const char* name) {
    const Ref<GameObject> object = GameObject::Find(name);
    object->transform()->SetParent(world.root->transform(), false);
    object->SetLayer(world.root->gameObject()->layer());
    return object;
}

/// Gives the window a tween in place of the clips of PackWindowOpeners.
static void AddOpeningTween(const Ref<GameObject>& window, float rest) {
    const Ref<TweenScale> tween = window->AddComponent<TweenScale>();
    tween->SetEnabled(false);
    tween->from = window->transform()->localScale();
    tween->to = Vector3::one() * rest;
    tween->duration = 0.2f;
}

/// Has the window open as its player appears, or as a button does it.
static void OpenWindow(const Ref<GameObject>& player, const Ref<GameObject>& window, bool byButton) {
    using namespace AnimationOrTween;
    player->SetActive(true);
    if (const Ref<TweenScale> tween = window->GetComponent<TweenScale>()) {
        window->transform()->SetLocalRotation(Quaternion::Euler(0, 0, 60));
        TweenRotation::Begin(window, 0.2f, Quaternion::identity());
        tween->PlayForward();
    }
    if (!byButton) return;
    if (const Ref<Animation> animation = player->GetComponent<Animation>())
        ActiveAnimation::Play(animation, Direction::Forward);
    if (const Ref<Animator> animator = player->GetComponent<Animator>())
        ActiveAnimation::Play(animator, "Open", Direction::Forward, EnableCondition::DoNothing,
                              DisableCondition::DoNotDisable);
}

TEST(Anchors, KeepTheirLayoutInAWindowThatIsAnimated) {
    ToolkitWorld world({.pack = PackWindowOpeners});
    using enum UIRect::AnchorUpdate;
    for (const std::string_view name : {"Animation", "Animation2", "Animator", "Animator2", "Tween", "Tween2"}) {
        const bool isTween = name.starts_with("Tween");
        const float rest = name.ends_with('2') ? 2 : 1;
        const Ref<GameObject> player = isTween ? world.AddObject() : TakePacked(world, name.data());
        player->SetActive(false);
        const Ref<GameObject> window = world.Add<UIPanel>({10, 0}, player)->gameObject();
        window->SetName("Window");
        window->transform()->SetLocalScale(Vector3::one() * rest * 0.8f);
        if (isTween) AddOpeningTween(window, rest);

        List<Ref<UIWidget>> cards;
        for (const auto mode : {OnStart, OnEnable, OnUpdate})
            for (const Ref<GameObject>& target : {world.root->gameObject(), window}) {
                cards.Add(world.AddWidget({}, {100, 100}, window));
                cards.back()->updateAnchors = mode;
                cards.back()->SetAnchor(target, 40, 20, -40, -20);
            }
        const Ref<UIAnchor> corners[] = {world.Add<UIAnchor>({}, window), world.Add<UIAnchor>({}, window)};
        for (const Ref<UIAnchor>& corner : corners) corner->side = UIAnchor::Side::TopRight;
        corners[1]->container = world.root->gameObject();

        for (const bool byButton : {false, true}) {
            OpenWindow(player, window, byButton);
            for (int frame = 0; frame < 30; ++frame) {
                if (isTween && frame == 15) window->GetComponent<TweenScale>()->PlayReverse();
                world.RunFrames();
                for (const Ref<UIAnchor>& corner : corners)
                    EXPECT_TRUE(Near(corner->transform()->localPosition(), {230 / rest, 160 / rest}))
                        << name << ", " << frame;
                const Vector4 edges{-250 / rest + 40, -160 / rest + 20, 230 / rest - 40, 160 / rest - 20};
                for (const Ref<UIWidget>& card : cards)
                    EXPECT_TRUE(Near(EdgesOf(card), edges)) << name << ", " << frame;
            }
            player->SetActive(false);
        }
    }
}

TEST(Anchors, ReachTheScreenFromAHudThatRestsAtAnotherScale) {
    ToolkitWorld world({.pack = PackWindowOpeners});
    const Ref<GameObject> hud = world.AddObject({}, TakePacked(world, "Lamp"));
    for (const float scale : {1.5f, 0.8f, 0.4f}) { // as the player chooses
        hud->transform()->SetLocalScale(Vector3::one() * scale);
        const Ref<UIWidget> curtain = world.AddWidget({}, {100, 100}, hud);
        curtain->SetAnchor(world.root->gameObject());
        world.RunFrames(2);
        EXPECT_NEAR(curtain->localSize().x * scale, 480, 2) << "below a clip";
        for (const float pulse : {1.1f, 1.0f}) {
            TweenScale::Begin(hud, 0.1f, Vector3::one() * scale * pulse);
            world.RunFrames(3);
            EXPECT_NEAR(curtain->localSize().x * scale, 480, 2) << "while it pulses";
            world.RunFrames(7);
            EXPECT_NEAR(curtain->localSize().x * hud->transform()->localScale().x, 480, 2) << scale;
        }
    }
}

TEST(Anchors, KeepUpWithAWindowThatIsUnrolledAndSlidesIn) {
    ToolkitWorld world;
    const Ref<UIWidget> window = world.AddWidget({}, {20, 100}), button = world.AddWidget();
    button->SetAnchor(window->gameObject());
    TweenWidth::Begin(window, 0.1f, 200);
    TweenPosition::Begin(window->gameObject(), 0.1f, {100, 0, 0});
    for (int i = 0; i < 7; ++i) {
        world.RunFrames();
        EXPECT_TRUE(Near(EdgesOf(button), EdgesOf(window))) << i;
    }
    EXPECT_EQ(button->width(), 200);
}

TEST(Anchors, AreLaidOutInOrderWhenTheirWindowGrowsWithinAFrame) {
    ToolkitWorld world;
    const Ref<UIWidget> window = world.AddWidget({}, {200, 100});
    window->transform()->SetLocalScale(Vector3::zero());
    const Ref<UIWidget> outer = world.AddWidget({}, {20, 20}, window->gameObject());
    outer->SetAnchor(window->gameObject());
    world.RunFrames();
    // The tween runs after the outer widget and before the inner.
    const Ref<TweenScale> growth = window->gameObject()->AddComponent<TweenScale>();
    growth->from = Vector3::zero();
    growth->delay = 0.05f;
    const Ref<UIWidget> inner = world.AddWidget({}, {20, 20}, outer->gameObject());
    outer->updateAnchors = inner->updateAnchors = UIRect::AnchorUpdate::OnEnable;
    inner->SetAnchor(outer->gameObject());
    world.RunFrames(20);
    EXPECT_EQ(inner->localSize(), Vector2(200, 100));
}
