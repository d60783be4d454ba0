/*
 * Checks where widgets, panels, roots, cameras and the older anchor and stretch components end up
 * once frames have run. A test sets sizes, anchors or scales, calls RunFrames and compares edges,
 * given as left, bottom, right and top. Unless a test resizes it, the screen is 480 by 320 with
 * one unit to a pixel, so its edges lie at -240, -160, 240 and 160, from which many expected
 * numbers follow. The count given to RunFrames matters: a single frame asks that the layout be
 * right at once. Animated tests take their players from a level that is packed beforehand.
 */
#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Packer/Authoring.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Media/Animator.h"
#include "Tests/ToolkitCore/ToolkitTesting.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Layout/UIAnchor.h"
#include "Toolkit/Layout/UIOrthoCamera.h"
#include "Toolkit/Layout/UIStretch.h"
#include "Toolkit/Layout/UIViewport.h"
#include "Toolkit/Triggers/ActiveAnimation.h"
#include "Toolkit/Tweens/TweenPosition.h"
#include "Toolkit/Tweens/TweenRotation.h"
#include "Toolkit/Tweens/TweenScale.h"
#include "Toolkit/Tweens/TweenWidth.h"
#include "Toolkit/Utilities/BrixMath.h"

using Pivot = UIWidget::Pivot;

// Changes the size alone; for widgets to follow, a test has to run a frame afterwards.
static void ResizeScreen(int width, int height) { SetRenderingSize(width, height); }

TEST(Anchors, TargetsAreLaidOutFirstAndCyclesEnd) {
    ToolkitWorld world;
    // The widgets are created in the order opposite to their dependence, so updating them as they
    // come would leave the last one behind.
    const Ref<UIWidget> last = world.AddWidget(), middle = world.AddWidget(), first = world.AddWidget();
    last->SetAnchor(middle->gameObject(), 10, 20, -10, -20);
    middle->SetAnchor(first->gameObject());
    world.RunFrames();
    // One frame must carry the new rectangle through both links. The offsets then give 10, 20, 200
    // - 10 and 100 - 20.
    first->SetRect(0, 0, 200, 100);
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(last), {10, 20, 190, 80}));

    // This closes a ring. The new offsets undo those of the last widget, so if the layout breaks
    // the ring off properly, nothing drifts over three frames.
    first->SetAnchor(last->gameObject(), -10, -20, 10, 20);
    world.RunFrames(3);
    EXPECT_TRUE(Near(EdgesOf(first), {0, 0, 200, 100}));
}

TEST(Anchors, AreComputedWhenTheirModeSays) {
    ToolkitWorld world;
    const Ref<UIWidget> target = world.AddWidget(), onStart = world.AddWidget(), onEnable = world.AddWidget();
    onStart->updateAnchors = UIRect::AnchorUpdate::OnStart;
    onEnable->updateAnchors = UIRect::AnchorUpdate::OnEnable;
    for (const auto& w : {onStart, onEnable}) w->SetAnchor(target->transform());
    world.RunFrames();
    target->SetWidth(60);
    world.RunFrames();
    EXPECT_EQ(onEnable->width(), 100);
    // Turning a widget off and on is enough for OnEnable to follow its target, even without a
    // frame. OnStart has had its turn and needs the direct call below.
    for (const auto& w : {onStart, onEnable})
        for (bool state : {false, true}) w->SetEnabled(state);
    EXPECT_EQ(onEnable->width(), 60);
    EXPECT_EQ(onStart->width(), 100);
    onStart->UpdateAnchors();
    EXPECT_EQ(onStart->width(), 60);

    // The object is gone within this line, so the widget must notice the loss without a frame.
    UlmarEngine::Object::DestroyImmediate(target->gameObject());
    EXPECT_FALSE(onStart->isAnchored());
}

TEST(Anchors, ThatAreComputedOnEnableFollowATargetThatIsEnabledLater) {
    ToolkitWorld world;
    const Ref<UIWidget> screen = world.AddWidget();
    const Ref<GameObject> window = world.AddObject();
    // The button comes before the frame it is anchored to, so it may be enabled while its target
    // still has the old size.
    const Ref<UIWidget> button = world.AddWidget({}, {20, 20}, window), frame = world.AddWidget({}, {20, 20}, window);
    button->updateAnchors = frame->updateAnchors = UIRect::AnchorUpdate::OnEnable;
    button->SetAnchor(frame->gameObject(), 10, 10, -10, -10);
    frame->SetAnchor(screen->gameObject());
    const Ref<UIWidget> outside = world.AddWidget(); // asks for the frame's place while the window is closed
    outside->SetAnchor(frame->gameObject());
    world.RunFrames();
    window->SetActive(false);
    screen->SetWidth(200); // the device is turned
    world.RunFrames();
    window->SetActive(true);
    // The move comes after the window has opened and before the next frame, so anchors that were
    // put off until that frame would overwrite it.
    button->transform()->SetLocalPosition({30, 0, 0});
    world.RunFrames();
    // The frame has to grow to 200 before the button is measured, 10 less at each side. From the
    // frame's old 100 the button would get 80.
    EXPECT_EQ(button->width(), 180);
    EXPECT_EQ(button->transform()->localPosition().x, 30) << "a script may place what it has opened";
}

TEST(Anchors, ThatAreComputedOnEnableAreSoAgainOnceTheRootHasItsScale) {
    ToolkitWorld world;
    const Ref<UIRoot> root = New<GameObject>("Root")->AddComponent<UIRoot>();
    root->gameObject()->SetLayer(world.root->gameObject()->layer());
    root->gameObject()->AddComponent<UIPanel>();
    const Ref<UIWidget> background = BrixTools::AddChild(root->gameObject())->AddComponent<UIWidget>();
    background->updateAnchors = UIRect::AnchorUpdate::OnEnable;
    // The root has not fitted its scale to the screen yet, so whatever is computed now is wrong,
    // and OnEnable would not look again by itself. The widget has to be measured anew once the
    // scale is there.
    background->SetAnchor(root->gameObject()); // as a script may ask for while the level begins
    world.RunFrames();
    EXPECT_EQ(background->width(), 480);
}

TEST(Anchors, WaitUntilTheirWindowHasGrownFromNothing) {
    ToolkitWorld world;
    const Ref<UIWidget> window = world.AddWidget({}, {200, 100});
    // At a scale of zero no place in the world can be turned back into local units, so the anchors
    // have no answer yet and must wait, whatever their mode.
    window->transform()->SetLocalScale(Vector3::zero());
    List<Ref<UIWidget>> contents;
    using enum UIRect::AnchorUpdate;
    for (const auto mode : {OnStart, OnEnable, OnUpdate}) {
        contents.Add(world.AddWidget({}, {100, 100}, window->gameObject()));
        contents.back()->updateAnchors = mode;
        contents.back()->SetAnchor(window->gameObject(), 10, 20, -10, -20);
    }
    // The older components get the window as an explicit container and have to wait in the same
    // way.
    const Ref<UIAnchor> corner = world.Add<UIAnchor>({}, window->gameObject());
    const Ref<UIWidget> line = world.AddWidget({}, {10, 10}, window->gameObject());
    const Ref<UIStretch> stretch = line->gameObject()->AddComponent<UIStretch>();
    corner->container = stretch->container = window->gameObject();
    corner->side = UIAnchor::Side::TopRight;
    stretch->style = UIStretch::Style::Both;
    // Two frames at zero give OnStart and OnEnable the chance to use up their computation too
    // early.
    world.RunFrames(2);
    window->transform()->SetLocalScale(Vector3::one());
    world.RunFrames();
    // The window reaches from -100 to 100 and from -50 to 50; the offsets take 10 and 20 off each
    // side.
    for (const Ref<UIWidget>& w : contents) EXPECT_TRUE(Near(EdgesOf(w), {-90, -30, 90, 30}));
    EXPECT_TRUE(Near(corner->transform()->localPosition(), {100, 50}));
    EXPECT_EQ(line->localSize(), Vector2(200, 100));

    // 1e-8 is not zero, but dividing by it would blow up the smallest rounding error, so it has to
    // count as closed as well.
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
    // With a rest of 2 the tests can tell whether the layout goes by the scale where the clip ends
    // or takes 1 for granted.
    for (const float rest : {1.f, 2.f}) {
        const std::string suffix = rest == 1 ? "" : "2";
        const Vector3f full(rest, rest, rest);
        // The window starts at a hundredth of its full size, overshoots by a tenth and settles at
        // 0.2 seconds. For a rest of 2 the keys are 0.02, 2.2 and 2.
        const auto pop = LinearCurve<Vector3f>({{0, full * 0.01f}, {0.1f, full * 1.1f}, {0.2f, full}});
        // The curves address a child called "Window", which the test adds before it switches the
        // player on. Under another name the child would not be moved.
        const PackedObject clip = LegacyClipBuilder().Scale("Window", pop).Rotation("Window", turn).Build("Open");
        AddComponent(Place(scene, ("Animation" + suffix).c_str()), "Animation",
                     {{"m_Animation", clip}, {"m_Animations", {clip}}});
        const PackedObject open =
            MakeAnimatorClip("Open", MuscleClipBuilder().Scale("Window", pop).Rotation("Window", turn));
        const PackedObject opener = MakeController("Opener", {.layers = {{.states = {{"Open", Play(open)}}}}});
        AddComponent(Place(scene, ("Animator" + suffix).c_str()), "Animator", {{"m_Controller", opener}});
    }
    // Both keys are the same place, so the clip loops without moving anything and says nothing
    // about scale.
    const PackedObject blink = LegacyClipBuilder(AnimationWrapMode::Loop)
                                   .Position("", LinearCurve<Vector3f>({{0, {}}, {1, {}}}))
                                   .Build("Blink");
    AddComponent(Place(scene, "Lamp"), "Animation", {{"m_Animation", blink}, {"m_Animations", {blink}}});
}

/// Moves an object of the level into the UI.
static Ref<GameObject> TakePacked(ToolkitWorld& world, const char* name) {
    // Local values are kept when the parent changes, so the object takes on the root's scale. The
    // layer is set on this object alone, not on children.
    const Ref<GameObject> object = GameObject::Find(name);
    object->transform()->SetParent(world.root->transform(), false);
    object->SetLayer(world.root->gameObject()->layer());
    return object;
}

TEST(Anchors, KeepTheirLayoutInAWindowThatIsAnimated) {
    ToolkitWorld world({.pack = PackWindowOpeners});
    using enum UIRect::AnchorUpdate;
    // The first letter chooses between a tween and a packed player, a final 2 the scale at which
    // the window rests.
    for (const char* name : {"Animation", "Animation2", "Animator", "Animator2", "Tween", "Tween2"}) {
        const bool isTween = name[0] == 'T';
        const float rest = std::string_view(name).ends_with('2') ? 2 : 1;
        const Ref<GameObject> player = isTween ? world.AddObject() : TakePacked(world, name);
        // Everything is built while the player is off, so the window opens only when the loop
        // switches it on with its contents complete.
        player->SetActive(false);
        // The window stands 10 units to the right, which is where the 230 and 250 below come from:
        // 240 - 10 and 240 + 10.
        const Ref<GameObject> window = world.Add<UIPanel>({10, 0}, player)->gameObject();
        window->SetName("Window");
        // The scale set here is not the one at rest, so a layout that trusted it would come out
        // too large.
        window->transform()->SetLocalScale(Vector3::one() * rest * 0.8f);
        const Ref<TweenScale> tween = isTween ? window->AddComponent<TweenScale>() : nullptr;
        if (tween) {
            // Kept off so that only PlayForward in the loop starts it.
            tween->SetEnabled(false);
            tween->from = window->transform()->localScale();
            tween->to = Vector3::one() * rest;
            tween->duration = 0.2f;
        }
        List<Ref<UIWidget>> cards;
        // Six cards: each mode with the root and with the window as target. The window's panel
        // doesn't clip, so its sides are those of the screen, and both targets must give the same
        // edges.
        for (const auto mode : {OnStart, OnEnable, OnUpdate})
            for (const Ref<GameObject>& target : {world.root->gameObject(), window}) {
                cards.Add(world.AddWidget({}, {100, 100}, window));
                cards.back()->updateAnchors = mode;
                cards.back()->SetAnchor(target, 40, 20, -40, -20);
            }
        const Ref<UIAnchor> corners[] = {world.Add<UIAnchor>({}, window), world.Add<UIAnchor>({}, window)};
        for (const Ref<UIAnchor>& corner : corners) corner->side = UIAnchor::Side::TopRight;
        corners[1]->container = world.root->gameObject();

        const Ref<Animation> animation = player->GetComponent<Animation>();
        const Ref<Animator> animator = player->GetComponent<Animator>();
        for (int frame = 0; frame < 60; ++frame) { // it opens by itself, and then as a button does it
            if (frame % 30 == 0) player->SetActive(true);
            if (tween && frame % 30 == 0) {
                // The tween case starts tilted by 60 degrees and turns upright as it grows, so its
                // anchors meet a rotation as those below the clips do.
                window->transform()->SetLocalRotation(Quaternion::Euler(0, 0, 60));
                TweenRotation::Begin(window, 0.2f, Quaternion::identity());
                tween->PlayForward();
            }
            // Half way through each round the window shrinks again, which must not pull the layout
            // along.
            if (tween && frame % 30 == 15) tween->PlayReverse();
            // The clips start by themselves at frame 0; the second opening goes through
            // ActiveAnimation and must give the same layout.
            if (animation && frame == 30) ActiveAnimation::Play(animation, AnimationOrTween::Direction::Forward);
            if (animator && frame == 30)
                ActiveAnimation::Play(animator, "Open", AnimationOrTween::Direction::Forward,
                                      AnimationOrTween::EnableCondition::DoNothing,
                                      AnimationOrTween::DisableCondition::DoNotDisable);
            world.RunFrames();
            // Checked in each frame, also while the window still grows. Local coordinates are the
            // screen's divided by the scale at rest: for 2 the corners lie at (115, 80) and the
            // cards reach from (-85, -60) to (75, 60), as the offsets of 40 and 20 are not
            // divided.
            for (const Ref<UIAnchor>& corner : corners)
                EXPECT_TRUE(Near(corner->transform()->localPosition(), {230 / rest, 160 / rest}))
                    << name << ", " << frame;
            for (const Ref<UIWidget>& card : cards)
                EXPECT_TRUE(Near(EdgesOf(card), {-250 / rest + 40, -160 / rest + 20, 230 / rest - 40, 160 / rest - 20}))
                    << name << ", " << frame;
            if (frame % 30 == 29) player->SetActive(false);
        }
    }
}

TEST(Anchors, ReachTheScreenFromAHudThatRestsAtAnotherScale) {
    ToolkitWorld world({.pack = PackWindowOpeners});
    // The HUD hangs below an object with a looping clip. That alone must not make its scale count
    // as one in motion, or the curtain would be laid out for another scale than it has.
    const Ref<GameObject> hud = world.AddObject({}, TakePacked(world, "Lamp"));
    for (const float scale : {1.5f, 0.8f, 0.4f}) { // as the player chooses
        hud->transform()->SetLocalScale(Vector3::one() * scale);
        const Ref<UIWidget> curtain = world.AddWidget({}, {100, 100}, hud);
        curtain->SetAnchor(world.root->gameObject());
        world.RunFrames(2);
        // 480 pixels at a scale of 0.8 are 600 local units. The tolerance leaves room for sizes in
        // whole units.
        EXPECT_NEAR(curtain->localSize().x * scale, 480, 2) << "below a clip";
        for (const float pulse : {1.1f, 1.0f}) {
            TweenScale::Begin(hud, 0.1f, Vector3::one() * scale * pulse);
            world.RunFrames(3);
            // In both tweens the width fits the scale without the pulse: the one that the first
            // leaves and the second returns to.
            EXPECT_NEAR(curtain->localSize().x * scale, 480, 2) << "while it pulses";
            world.RunFrames(7);
            // Once the tween is over, the width must fit the scale that was reached: 0.8 enlarged
            // by a tenth is 0.88, which makes about 545 units.
            EXPECT_NEAR(curtain->localSize().x * hud->transform()->localScale().x, 480, 2) << scale;
        }
    }
}

TEST(Anchors, KeepUpWithAWindowThatIsUnrolledAndSlidesIn) {
    ToolkitWorld world;
    const Ref<UIWidget> window = world.AddWidget({}, {20, 100}), button = world.AddWidget();
    button->SetAnchor(window->gameObject());
    // Size and place change together while the frames run. The button has to be laid out after
    // both tweens, or it would trail by a step.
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
    // For this time the window stays at zero and neither widget can be computed. In the frame in
    // which it grows, the outer widget has been passed already and the inner one finds a usable
    // scale; it must not settle for the outer one's old 20 by 20.
    growth->delay = 0.05f;
    const Ref<UIWidget> inner = world.AddWidget({}, {20, 20}, outer->gameObject());
    // From here on neither is computed in every frame, so a wrong result would stay.
    outer->updateAnchors = inner->updateAnchors = UIRect::AnchorUpdate::OnEnable;
    inner->SetAnchor(outer->gameObject());
    world.RunFrames(20);
    EXPECT_EQ(inner->localSize(), Vector2(200, 100));
}

TEST(Anchors, ThatAScriptSetsOneByOneFollowTheNewTarget) {
    ToolkitWorld world;
    const Ref<UIWidget> marker = world.AddWidget({}, {40, 40});
    // In the second round the marker still has the targets of the first. Each Set replaces one
    // edge, and nothing of the old slot may remain.
    for (const float x : {-100, 100}) {
        const Ref<UIWidget> slot = world.AddWidget({x, 0}, {80, 80});
        marker->leftAnchor.Set(slot->transform(), 0, -5);
        marker->rightAnchor.Set(slot->transform(), 1, 5);
        world.RunFrames(2);
        // The slot reaches 40 to either side and the offsets add 5. Top and bottom have no target,
        // so the height of 40 stays.
        EXPECT_TRUE(Near(EdgesOf(marker), {x - 45, -20, x + 45, 20}));
    }
}

TEST(Anchors, FollowTheScreenThroughPanelsAndCameras) {
    ToolkitWorld world;
    // Keeps the 600 pixels of the second screen within the root's limit.
    world.root->maximumHeight = 1000;
    const Ref<UIWidget> full = world.AddWidget(), corner = world.AddWidget({}, {40, 20});
    // The panel doesn't clip, so its sides are the screen's. A new screen size must reach even a
    // widget of this mode.
    full->updateAnchors = UIRect::AnchorUpdate::OnStart;
    full->SetAnchor(world.panel->gameObject());
    // A relative value of 1 is the right edge of the camera's view, so the widget ends at 240 - 5
    // and begins at 240 - 45.
    corner->rightAnchor.Set(world.camera->transform(), 1, -5);
    corner->leftAnchor.Set(world.camera->transform(), 1, -45);
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(full), {-240, -160, 240, 160}));
    EXPECT_TRUE(Near(EdgesOf(corner), {195, -10, 235, 10}));
    ResizeScreen(400, 600);
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(full), {-200, -300, 200, 300}));
}

TEST(Anchors, FollowAnObjectOfTheWorldAndHideBehindItsCamera) {
    ToolkitWorld world;
    const Ref<Camera> eye = New<GameObject>("Eye")->AddComponent<Camera>();
    // The eye sees layer 0, where the boat is, and draws before the UI's camera. At 90 degrees,
    // half the height of its view equals the distance.
    eye->SetCullingMask(1);
    eye->SetFieldOfView(90);
    eye->SetDepth(-1);
    const Ref<Transform> boat = New<GameObject>("Boat")->transform();
    boat->SetPosition({0, 1, 2});
    const Ref<UISprite> marker = world.AddSprite();
    marker->hideIfOffScreen = true;
    marker->SetAnchor(boat->gameObject(), -10, 0, 10, 20);
    world.RunFrames();
    // At a distance of 2 the view reaches 2 above the middle, so a boat at a height of 1 is half
    // way up: 80 of 160 pixels, where the marker stands.
    EXPECT_TRUE(Near(EdgesOf(marker), {-10, 80, 10, 100}));
    EXPECT_TRUE(marker->isVisible());
    // A point behind the eye can still be projected to a place on the screen, so the marker has to
    // be hidden by depth.
    boat->SetPosition({0, 1, -2});
    world.RunFrames();
    EXPECT_EQ(marker->finalAlpha, 0);
    EXPECT_TRUE(world.panel->drawCalls.empty());
    boat->SetPosition({0, 1, 2});
    // The marker is still hidden here, yet its anchors must take on the new width, 20 to each side
    // of the boat.
    marker->SetWidth(40); // as a health bar does
    world.RunFrames(2);
    EXPECT_TRUE(Near(EdgesOf(marker), {-20, 80, 20, 100}));
    EXPECT_EQ(world.GetColorAt({0, 90}), kWhite);

    const Ref<UISprite> onWorldLayer = world.AddSprite();
    // Layer 0 is what the eye sees, not the layer of the UI. The sprite is moved with a report and
    // must then land where the first marker did.
    onWorldLayer->gameObject()->SetLayer(0);
    onWorldLayer->SetAnchor(boat->gameObject(), -10, 0, 10, 20);
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(onWorldLayer), {-10, 80, 10, 100}));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("moved to its panel's layer")));
}

TEST(Anchors, OffsetsRoundHalvesUp) {
    UIRect::AnchorPoint anchor;
    // A half goes up, so -2.5 becomes -2; rounding away from zero would give -3.
    anchor.Set(0.5f, -2.5f);
    EXPECT_EQ(anchor.absolute, -2);
    anchor.SetToNearest(5, 5, 9); // of equally near candidates, the last wins
    EXPECT_EQ(std::pair(anchor.relative, anchor.absolute), std::pair(1.0f, 9));
    // -3 is the nearest by its absolute value and belongs to the middle, so the relative value is
    // 0.5.
    anchor.SetToNearest(5, -3, 9);
    EXPECT_EQ(std::pair(anchor.relative, anchor.absolute), std::pair(0.5f, -3));
}

TEST(WidgetSize, GrowsThroughItsAnchors) {
    struct Case {
        Pivot pivot;
        bool isLeftAnchored, isRightAnchored;
        int width;
        float newLeft, newRight;
    };
    // The target reaches from -50 to 50. With both edges anchored the pivot decides which one
    // moves; with one, that edge stays, whatever the pivot. About the centre both sides change
    // alike, so 101 ends as 100 and 99 as 98. A width of 1 is raised to 2.
    const Case cases[] = {{Pivot::Left, true, true, 121, -50, 71},    {Pivot::Right, true, true, 121, -71, 50},
                          {Pivot::Center, true, true, 101, -50, 50},  {Pivot::Center, true, true, 99, -49, 49},
                          {Pivot::Center, true, false, 120, -50, 70}, {Pivot::Left, false, true, 120, -70, 50},
                          {Pivot::Left, true, true, 1, -50, -48}};
    ToolkitWorld world;
    const Ref<UIWidget> target = world.AddWidget();
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        const Ref<UIWidget> w = world.AddWidget();
        w->SetPivot(c.pivot);
        if (c.isLeftAnchored) w->leftAnchor.target = target->transform();
        if (c.isRightAnchored) w->rightAnchor.target = target->transform();
        world.RunFrames();
        w->SetWidth(c.width);
        world.RunFrames(2); // the anchors must keep the new size
        EXPECT_TRUE(Near(EdgesOf(w), {c.newLeft, -50, c.newRight, 50}));
    }
}

TEST(WidgetSize, KeepsItsPlaceAtACameraOrBeyondTheEdgeOfItsTarget) {
    ToolkitWorld world;
    const Ref<UIWidget> target = world.AddWidget(), health = world.AddWidget(), sign = world.AddWidget();
    // This left edge comes to -240 + 10 = -230. The sign's lies one and a half widths into its
    // target, at -50 + 150 + 10 = 110, beyond the right edge at 50. In both cases only the right
    // edge may move when the width is set.
    health->leftAnchor.Set(world.camera->transform(), 0, 10);
    sign->leftAnchor.Set(target->transform(), 1.5f, 10);
    for (const auto& w : {health, sign}) {
        w->SetPivot(Pivot::Left);
        world.RunFrames();
        const Vector4 before = EdgesOf(w);
        w->SetWidth(60);
        world.RunFrames(2);
        EXPECT_TRUE(Near(EdgesOf(w), {before.x, before.y, before.x + 60, before.w}));
    }
}

TEST(WidgetSize, KeepsItsAspectRatioAndEvenSizes) {
    ToolkitWorld world;
    const Ref<UIWidget> w = world.AddWidget({}, {200, 100});
    // The ratio is that of the current size, 2 to 1. A width of 300 makes the height 150, and a
    // height that is set is overruled.
    w->keepAspectRatio = UIWidget::AspectRatioSource::BasedOnWidth;
    w->SetDimensions(300, 40);
    w->SetHeight(10);
    EXPECT_EQ(w->height(), 150);
    // Without a ratio there is nothing to keep, though the mode is still on, so 50 by 40 is taken
    // as given.
    w->aspectRatio = 0;
    w->SetDimensions(50, 40);
    EXPECT_EQ(w->height(), 40);

    w->keepAspectRatio = UIWidget::AspectRatioSource::Free;
    // Odd sizes shrink to 100 by 50, and here the upper right corner is the one that stays.
    w->SetRect(0, 0, 101, 51);
    EXPECT_TRUE(Near(EdgesOf(w), {1, 1, 101, 51}));
    world.root->transform()->SetLocalScale({}); // as in a window that grows from nothing
    // The pivot has to change in local units; a way through the world would divide by the scale of
    // zero.
    w->SetPivot(Pivot::TopLeft);
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(w), {1, 1, 101, 51}));
    // The object stays at (1, 51), so the rectangle jumps from below that point to above it.
    w->SetRawPivot(Pivot::BottomLeft);
    EXPECT_TRUE(Near(EdgesOf(w), {1, 51, 101, 101}));

    const Ref<UIWidget> legacy = world.AddWidget();
    // An old widget keeps its size in its scale, which is taken over as 30 by 20, without the
    // sign.
    legacy->transform()->SetLocalScale({30, -20, 1});
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(legacy), {-15, -10, 15, 10}));
}

TEST(WidgetSize, HandlesStopAtTheLimitsAndLeaveTheOtherEdge) {
    struct Case {
        Pivot pivot, handle;
        Vector2 drag;
        Vector4 edges;
    };
    // Sizes are held between 20 and 150. The left handle ignores the 9 and widens to 103, evened
    // to 104, while the right edge rests; a drag of 500 stops at 20 or 150. For the centre the
    // numbers are a new size, not a drag: 101 is evened to 100, so nothing changes, and 120 by 60
    // spreads about the middle.
    const Case cases[] = {{Pivot::Center, Pivot::Left, {-3, 9}, {-54, -50, 50, 50}},
                          {Pivot::Left, Pivot::Left, {500, 0}, {30, -50, 50, 50}},
                          {Pivot::Left, Pivot::Right, {-500, 0}, {-50, -50, -30, 50}},
                          {Pivot::TopRight, Pivot::TopRight, {500, 7}, {-50, -50, 100, 57}},
                          {Pivot::Bottom, Pivot::Center, {101, 101}, {-50, -50, 50, 50}},
                          {Pivot::Bottom, Pivot::Center, {120, 60}, {-60, -30, 60, 30}}};
    ToolkitWorld world;
    for (const Case& c : cases) {
        const Ref<UIWidget> w = world.AddWidget();
        w->SetPivot(c.pivot);
        BrixMath::ResizeWidget(w, c.handle, c.drag.x, c.drag.y, 20, 20, 150, 150);
        EXPECT_TRUE(Near(EdgesOf(w), c.edges)) << &c - cases;
    }

    const Ref<UIWidget> turned = world.AddWidget();
    // The drag is given in the parent's axes. Turned by 90 degrees, the right edge points up, so
    // 20 upwards widens the widget and moves its centre by half of that.
    turned->transform()->SetLocalRotation(Quaternion::Euler(0, 0, 90));
    BrixMath::ResizeWidget(turned, Pivot::Right, 0, 20, 2, 2);
    EXPECT_EQ(turned->width(), 120);
    EXPECT_TRUE(Near(turned->transform()->localPosition(), {0, 10}));

    const Ref<UIWidget> anchored = world.AddWidget();
    anchored->SetAnchor(world.AddWidget()->gameObject());
    // Both halves are rounded up, to 3 and -2. The move has to go into the offsets of the anchors,
    // or the next frame would undo it.
    BrixMath::MoveRect(anchored, 2.5f, -2.5f);
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(anchored), {-47, -52, 53, 48}));
}

TEST(WidgetBounds, LeaveOutARowThatHasJustBeenDestroyed) {
    ToolkitWorld world;
    const Ref<GameObject> list = world.AddObject(), row = world.AddObject({0, -100}, list);
    world.AddWidget({}, {20, 20}, list);
    // The widget sits three levels below the row, which Destroy removes only later in the frame.
    // The bounds must notice that a parent further up is going; otherwise they would reach down to
    // -110.
    world.AddWidget({}, {20, 20}, world.AddObject({}, world.AddObject({}, row)));
    UlmarEngine::Object::Destroy(row);
    EXPECT_TRUE(Near(BrixMath::CalculateRelativeWidgetBounds(list->transform()).min(), {-10, -10}));
}

TEST(WidgetBounds, CountAClippingPanelInPlaceOfItsContent) {
    ToolkitWorld world;
    const Ref<GameObject> group = world.AddObject({10, 0});
    EXPECT_EQ(BrixMath::CalculateRelativeWidgetBounds(group->transform()), Bounds());
    world.AddWidget({}, {20, 20}, group);
    const Ref<UIPanel> window = world.AddClipPanel({100, 0}, {40, 60}, group);
    world.AddWidget({}, {500, 500}, window->gameObject());
    world.AddWidget({-200, 0}, {20, 20}, group)->gameObject()->SetActive(false);

    // Seen from the group, the window covers 80 to 120 and -30 to 30 and stands in for its
    // content. The widget that is switched off would reach to -210 and counts only with the second
    // argument.
    const Bounds bounds = BrixMath::CalculateRelativeWidgetBounds(group->transform());
    EXPECT_TRUE(Near(bounds.min(), {-10, -30}));
    EXPECT_TRUE(Near(bounds.max(), {120, 30}));
    EXPECT_TRUE(Near(BrixMath::CalculateRelativeWidgetBounds(group->transform(), true).min(), {-210, -30}));
    // Asked for the window itself, its content counts in full.
    EXPECT_TRUE(Near(BrixMath::CalculateRelativeWidgetBounds(window->transform()).size(), {500, 500}));
    // These are world units. The root's scale is 2 / 320, so 160 turns them back, and the clipped
    // content counts here, from -150 to 350.
    EXPECT_TRUE(Near(BrixMath::CalculateAbsoluteWidgetBounds(group->transform()).size() * 160, {500, 500}));
    // The point is 60 right of the middle of the screen and 40 above it, and the group itself
    // stands 10 to the right.
    EXPECT_TRUE(Near(BrixMath::ScreenToPixels({300, 200}, group->transform()), {50, 40}));
}

TEST(Overlays, AreVisibleOverADistantObjectButNotOverOneBehindTheCamera) {
    ToolkitWorld world;
    const Ref<Camera> eye = New<GameObject>("Eye")->AddComponent<Camera>();
    eye->SetEnabled(false); // it would draw over the UI
    const Ref<UISprite> mark = world.AddSprite("White", {100, 0}, {20, 20});
    // A point at -50 would project to the middle as well, so the sprite has to be hidden there.
    // The third turn shows that it comes back.
    for (const auto& [z, color] : {std::pair(50.0f, kWhite), {-50, kBlack}, {50, kWhite}}) {
        BrixMath::OverlayPosition(mark->transform(), {0, 0, z}, eye, world.camera);
        world.RunFrames();
        EXPECT_EQ(world.GetColorAt({0, 0}), color) << z;
    }
}

TEST(PanelRegion, FollowsItsAnchorsAndFreeEdgesStay) {
    ToolkitWorld world;
    const Ref<UIWidget> target = world.AddWidget({}, {400, 300});
    const Ref<UIPanel> panel = world.AddClipPanel({30, 40}, {100, 50});
    panel->SetClipOffset({5, 7});
    // Only left and right have a target. In height the region stays about 40 + 7 = 47, with 25 to
    // either side.
    panel->leftAnchor.target = panel->rightAnchor.target = target->transform();
    int moves = 0;
    panel->onClipMove = [&](const Ref<UIPanel>&) { ++moves; };
    world.RunFrames(5);
    EXPECT_TRUE(Near(EdgesOf(panel), {-200, 22, 200, 72}));
    // The region moved once and stood still in the other frames, so the listener is not called
    // again.
    EXPECT_EQ(moves, 1);

    // An empty target frees the panel again. SetRect then rounds the place to the nearest unit and
    // evens the size downwards, 101 to 100 and 3 to 2.
    panel->SetAnchor(Ref<Transform>());
    panel->SetRect(10.4f, 20.6f, 101, 3);
    EXPECT_TRUE(Near(panel->baseClipRegion(), {10, 21, 100, 2}));
}

TEST(PanelRegion, KeepsContentInside) {
    ToolkitWorld world;
    const Ref<UIPanel> panel = world.AddClipPanel({}, {300, 200});
    // The soft edge is no room for content, which may reach from -146 to 146 and from -96 to 96.
    // The widget begins at -148 and so is moved by 2.
    panel->SetClipSoftness({4, 4});
    const Ref<Transform> content = world.AddWidget({-98, 0}, {100, 100}, panel->gameObject())->transform();
    EXPECT_TRUE(panel->ConstrainTargetToBounds(content, true));
    EXPECT_TRUE(Near(content->localPosition(), {-96, 0}));

    content->SetLocalPosition({0, 300, 0});
    // Without the immediate flag the content glides there during the next frames. Its top at 350
    // has to come down to 96, which puts the centre at 46.
    EXPECT_TRUE(panel->ConstrainTargetToBounds(content, false));
    world.RunFrames(50);
    EXPECT_TRUE(Near(content->localPosition(), {0, 46}));
    content->SetLocalPosition({});
    EXPECT_FALSE(panel->ConstrainTargetToBounds(content, true));
}

TEST(Root, ChoosesItsHeight) {
    using enum UIRoot::Scaling;
    struct Case {
        int width, height;
        UIRoot::Scaling style;
        bool fitWidth, fitHeight, shrinksPortrait;
        int activeHeight;
        float adjustment;
    };
    // Flexible takes the screen's height within 320 and 1536; the shrunk portrait is divided by
    // its aspect, 1136 * 1136 / 640 = 2016. The constrained styles go by a design of 1280 by 720:
    // on a screen of 4 to 3 its width needs 1280 * 3 / 4 = 960. With neither side fitted the
    // design covers the screen, so 2000 by 500 takes 1280 / 4 = 320, while fitting the height
    // gives 720.
    const Case cases[] = {{1136, 640, Flexible, false, true, false, 640, 1},
                          {2732, 2048, Flexible, false, true, false, 1536, 0.75f},
                          {200, 160, Flexible, false, true, false, 320, 2},
                          {640, 1136, Flexible, false, true, true, 2016, 2016 / 1136.0f},
                          {1024, 768, Constrained, true, true, false, 960, 1.25f},
                          {1136, 640, Constrained, true, true, false, 721, 721 / 640.0f},
                          {1024, 768, ConstrainedOnMobiles, false, false, false, 720, 0.9375f},
                          {2000, 500, Constrained, false, false, false, 320, 0.64f},
                          {2000, 500, Constrained, false, true, false, 720, 1.44f}};
    ToolkitWorld world;
    const Ref<UIRoot> root = New<GameObject>("Root")->AddComponent<UIRoot>();
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        ResizeScreen(c.width, c.height);
        root->scalingStyle = c.style;
        root->fitWidth = c.fitWidth;
        root->fitHeight = c.fitHeight;
        root->shrinkPortraitUI = c.shrinksPortrait;
        root->UpdateScale();
        EXPECT_EQ(root->activeHeight(), c.activeHeight);
        EXPECT_FLOAT_EQ(root->pixelSizeAdjustment(), c.adjustment);
        EXPECT_EQ(root->transform()->localScale().y, 2 / float(c.activeHeight));
    }
    root->adjustByDPI = true;
    root->scalingStyle = Flexible;
    ResizeScreen(1136, 640);
    EXPECT_EQ(root->activeHeight(), 640 * 96 / 160) << "a phone's DPI, as this machine doesn't know its own";
    EXPECT_FLOAT_EQ(root->pixelSizeAdjustment(), 96 / 160.0f);
}

TEST(Cameras, AreSizedByPixelsOrByCorners) {
    ToolkitWorld world;
    const Ref<UIOrthoCamera> ortho = New<GameObject>("Pixels")->AddComponent<UIOrthoCamera>();
    const Ref<UIViewport> viewport = New<GameObject>("Inset")->AddComponent<UIViewport>();
    viewport->sourceCamera = world.camera;
    // The view starts at (240 - 120) / 480 and (160 - 80) / 320 and is 120 / 480 wide and 160 /
    // 320 high. The camera's size shrinks to a half along with that height, so what it shows keeps
    // its scale.
    viewport->topLeft = world.AddObject({-120, 80})->transform();
    viewport->bottomRight = world.AddObject({0, -80})->transform();
    world.RunFrames();
    EXPECT_EQ(ortho->camera()->orthographicSize(), 160);
    EXPECT_TRUE(Near(viewport->camera()->rect(), {0.25f, 0.25f, 0.25f, 0.5f}));
    EXPECT_FLOAT_EQ(viewport->camera()->orthographicSize(), 0.5f);

    // With a corner switched off there is no rectangle to show, so the camera goes off too.
    viewport->topLeft->gameObject()->SetActive(false);
    // A root scales the UI by itself and needs a camera of size 1, so sizing by pixels has to give
    // way, with a report.
    ortho->gameObject()->AddComponent<UIRoot>();
    world.RunFrames();
    EXPECT_FALSE(viewport->camera()->enabled());
    EXPECT_EQ(ortho->camera()->orthographicSize(), 1);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("UIOrthoCamera is disabled")));

    ResizeScreen(1023, 768);
    EXPECT_FLOAT_EQ(BrixTools::GetSides(world.camera)[1].x, -1 / 1023.0f);
    EXPECT_TRUE(Near(BrixTools::GetWorldCorners(world.camera, 3)[2], {1023 / 768.0f, 1, 3}));
}

TEST(LegacyLayout, FollowsAContainerThatIsAnchoredItself) {
    ToolkitWorld world;
    const Ref<GameObject> window = world.AddObject();
    const Ref<UIAnchor> corner = world.Add<UIAnchor>({}, window);
    const Ref<UIWidget> card = world.AddWidget({}, {100, 100}, window);
    card->SetAnchor(world.root->gameObject(), 20, 20, -20, -20);
    card->SetDimensions(100, 100); // as it was stored, for another screen
    // The corner was created before its container, which still has its stored size. Read too
    // early, that would give (50, 50); laid out first, the card ends at 240 - 20 and 160 - 20.
    corner->container = card->gameObject();
    corner->side = UIAnchor::Side::TopRight;
    world.RunFrames();
    EXPECT_TRUE(Near(corner->transform()->localPosition(), {220, 140}));
}

TEST(LegacyLayout, RunsOnceAndAgainWhenTheScreenChanges) {
    ToolkitWorld world;
    world.root->maximumHeight = 1000;
    const Ref<UIAnchor> onScreen = world.Add<UIAnchor>(), inWidget = world.Add<UIAnchor>();
    onScreen->side = UIAnchor::Side::TopRight;
    onScreen->pixelOffset = {-10, -10};
    // The left edge of this widget lies at 20 - 50 = -30, and a quarter of its height is 25.
    inWidget->container = world.AddWidget({20, 0})->gameObject();
    inWidget->side = UIAnchor::Side::Left;
    inWidget->relativeOffset = {0, 0.25f};
    const Ref<UIWidget> bar = world.AddWidget({}, {10, 30});
    const Ref<UIStretch> stretch = bar->gameObject()->AddComponent<UIStretch>();
    stretch->container = world.panel->gameObject();
    stretch->style = UIStretch::Style::Horizontal;
    // The padding is taken off the width once, 480 - 20 = 460, and the height stays as it was.
    stretch->borderPadding = {20, 20};
    world.RunFrames();
    EXPECT_TRUE(Near(onScreen->transform()->localPosition(), {230, 150}));
    EXPECT_TRUE(Near(inWidget->transform()->localPosition(), {-30, 25}));
    EXPECT_TRUE(Near(bar->localSize(), {460, 30}));
    // Both have switched themselves off after their first layout. They must still answer to the
    // new screen below, with 200 - 10, 300 - 10 and 400 - 20.
    EXPECT_FALSE(onScreen->enabled() || stretch->enabled());

    UlmarEngine::Object::DestroyImmediate(inWidget);
    ResizeScreen(400, 600);
    world.RunFrames();
    EXPECT_TRUE(Near(onScreen->transform()->localPosition(), {190, 290}));
    EXPECT_EQ(bar->width(), 380);

    // These objects have no widget, so the size goes into their scale. To fill 16 by 9, a shape of
    // 4 by 3 takes the whole width and a height of 12; to fit inside, it takes the height of 9 and
    // a width of 12.
    const Ref<UIStretch> fill = world.Add<UIStretch>(), fit = world.Add<UIStretch>();
    fill->container = fit->container = world.AddWidget({}, {16, 9})->gameObject();
    fill->initialSize = fit->initialSize = {4, 3};
    fill->style = UIStretch::Style::FillKeepingRatio;
    fit->style = UIStretch::Style::FitInternalKeepingRatio;
    world.RunFrames();
    EXPECT_TRUE(Near(fill->transform()->localScale(), {16, 12, 1}));
    EXPECT_TRUE(Near(fit->transform()->localScale(), {12, 9, 1}));
}

TEST(LegacyLayout, KeepsToTheScreenWhenTheRootIsGivenAnotherDesignSize) {
    ToolkitWorld world;
    const Ref<UIWidget> window = world.AddWidget(), bar = world.AddWidget();
    const Ref<UIAnchor> shown = world.Add<UIAnchor>(), closed = world.Add<UIAnchor>({}, window->gameObject());
    shown->side = closed->side = UIAnchor::Side::TopRight;
    bar->gameObject()->AddComponent<UIStretch>()->style = UIStretch::Style::Horizontal;
    world.RunFrames();
    // A corner in a closed window gets no updates of its own, yet the new design size must reach
    // it.
    window->gameObject()->SetActive(false);

    world.root->scalingStyle = UIRoot::Scaling::Constrained;
    // The same pixels now hold twice the units, so the edges move to 480 and 320 though the screen
    // has not changed. The older components have to follow the root as well as the screen.
    world.root->manualHeight = 640; // on a screen of 480 by 320
    world.RunFrames();
    for (const Ref<UIAnchor>& corner : {shown, closed})
        EXPECT_TRUE(Near(corner->transform()->localPosition(), {480, 320}));
    EXPECT_EQ(bar->width(), 960);
}
