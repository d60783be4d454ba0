// Controls that need packed data: animation clips, sounds and stored settings.
#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Packer/Authoring.h"
#include "Packer/PackSound.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Media/AnimationCurve.h"
#include "ScriptApi/Media/Animator.h"
#include "ScriptApi/Media/AudioListener.h"
#include "ScriptApi/Media/AudioSource.h"
#include "ScriptApi/Resources/Resources.h"
#include "ScriptApi/Services/Time.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ToolkitWorld.h"
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Arranging/UITable.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Controls/UIToggle.h"
#include "Toolkit/Controls/UIToggledObjects.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Examples/Inventory/InvDatabase.h"
#include "Toolkit/Examples/Motion/PlayIdleAnimations.h"
#include "Toolkit/Layout/UIStretch.h"
#include "Toolkit/Triggers/ActiveAnimation.h"
#include "Toolkit/Triggers/UIPlayAnimation.h"
#include "Toolkit/Triggers/UIPlaySound.h"
#include "Toolkit/Triggers/UIPlayTween.h"
#include "Toolkit/Tweens/TweenPosition.h"
#include "Toolkit/Tweens/TweenVolume.h"
#include <gmock/gmock.h>

namespace UlmarEngine::Brix {
namespace {

using namespace AnimationOrTween;

// Builds the resources that the tests spawn by name. Each door has a "Leaf" as its first child.
// The "Open" clip moves it from x 0 to 100 in 0.2 s, which is ten pixels in a frame of 0.02 s, so
// the leaf's x tells how far a play has come.
void PackPrefabs(const Ref<Transform>&) {
    const auto slide = LinearCurve<Vector3f>({{0, {0, 0, 0}}, {0.2f, {100, 0, 0}}});
    const auto stretch = LinearCurve<Vector3f>({{0, {1, 1, 1}}, {1, {1, 2, 1}}});
    // The idle clips last a second and stretch the leaf, without touching its x.
    const auto idleClip = [&](const char* name) { return LegacyClipBuilder().Scale("Leaf", stretch).Build(name); };
    const auto makeDoor = [](const char* name, const char* component, const StoredFields& fields) {
        const Ref<Transform> door = MakePrefab(name);
        Place(door, "Leaf");
        AddComponent(door, component, fields);
        AddResource(name, door->gameObject());
    };
    const PackedObject open = LegacyClipBuilder().Position("Leaf", slide).Build("Open");
    // This door must not play by itself, or the leaf would leave 0 before a test starts it.
    makeDoor("Legacy", "Animation", {{"m_Animation", open}, {"m_Animations", {open}}, {"m_PlayAutomatically", false}});
    makeDoor("Idler", "Animation", {{"m_Animations", {idleClip("idle"), idleClip("idle 1"), idleClip("idle 2")}}});
    // The animator's clip uses the same curve as the legacy one, so tests can hold both doors to
    // the same numbers.
    const PackedObject state = MakeAnimatorClip("Open", MuscleClipBuilder().Position("Leaf", slide));
    makeDoor("Machine", "Animator",
             {{"m_Controller", MakeController("Door", {.layers = {{.states = {{"Open", Play(state)}}}}})}});

    const Ref<Transform> gauge = MakePrefab("Gauge");
    gauge->gameObject()->AddComponent<UISprite>()->SetType(UISprite::Type::Filled);
    // The fill stays at 1 for 0.2 s and is down to 0 at 0.3 s. The empty path addresses the object
    // that carries the animation, and clamping keeps the sprite empty after the end.
    const PackedObject drain =
        LegacyClipBuilder(AnimationWrapMode::ClampForever)
            .Float("", TypeOf<UISprite>(), "mFillAmount", LinearCurve<float>({{0, 1}, {0.2f, 1}, {0.3f, 0}}))
            .Build("Drain");
    AddComponent(gauge, "Animation", {{"m_Animation", drain}, {"m_Animations", {drain}}});
    AddResource("Gauge", gauge->gameObject());

    // At 44100 samples a second this lasts a tenth of a second, or five frames: long enough to be
    // found playing after a tap, short enough to run out within a test.
    const std::vector<float> click(4410, 0.5f);
    AddResource("Click", PackSoundSamples("Click", {click}));

    const Ref<GameObject> wired = MakePrefab("Wired")->gameObject();
    const Ref<TweenPosition> tween = wired->AddComponent<TweenPosition>();
    tween->to = {50, 0, 0};
    tween->duration = 0.1f;
    // The curve ends at 2, so the tween goes on past its target of 50 to 100. A curve that got
    // lost on the way through the file would show as 50.
    tween->animationCurve = New<AnimationCurve>(Array<Keyframe>{{0, 0}, {1, 2}});
    const Ref<UIToggle> toggle = wired->AddComponent<UIToggle>();
    // The handler is named by component and method, as a stored handler must be; a lambda could
    // not be written to a file. When the tween ends it clicks the toggle, which in turn shows the
    // page.
    EventDelegate::Add(tween->onFinished, New<EventDelegate>(toggle, "OnClick"));
    wired->AddComponent<UIToggledObjects>()->activate = {Place(wired->transform(), "Page")->gameObject()};
    wired->AddComponent<UIGrid>()->pivot = UIWidget::Pivot::Right;
    const Ref<InvBaseItem> design = New<InvBaseItem>();
    design->stats = {{InvStat::Identifier::Crit, InvStat::Modifier::Percent, 3}};
    // The item gets no ID of its own here; the test looks it up as number 0.
    wired->AddComponent<InvDatabase>()->items = {design};
    AddComponent(wired->transform(), "BoxCollider");
    AddResource("Wired", wired);
}

/// Reads the input itself, and notes at each press whether it is the screen's.
class Onlooker : public ScriptBehaviour {
public:
    // The engine finds the class and its private Update through this description. A method that is
    // not listed here would not be called.
    static void Describe(Description<Onlooker>& type) {
        type.Class<ScriptBehaviour>("Onlooker");
        type.Method("Update", &Onlooker::Update);
    }
    // Holds one entry for each press, in order: true if the press was on the user interface.
    List<bool> presses;

private:
    void Update() {
        // The question is asked in the very frame of the press, so the answer is right only if the
        // event camera has already handled that press.
        if (Input::GetMouseButtonDown(0)) presses.Add(UICamera::isOverUI());
    }
};

/// Moves its widget after all updates, as a name above a hero.
class Follower : public ScriptBehaviour {
public:
    static void Describe(Description<Follower>& type) {
        type.Class<ScriptBehaviour>("Follower");
        type.Method("LateUpdate", &Follower::LateUpdate);
    }
    // The local position that is set again in each LateUpdate; whatever else moves the object is
    // overwritten.
    Vector3 place;

private:
    void LateUpdate() { transform()->SetLocalPosition(place); }
};

// A world with the packed prefabs and one sprite with a collider at the centre, which serves as
// the control to press. The world is a base class and therefore exists before the sprite is added
// to it.
struct StoredControls : testing::Test, ToolkitWorld {
    StoredControls() : ToolkitWorld({.pack = PackPrefabs}) { BrixTools::AddWidgetCollider(control); }
    // Loads the prefab and adds a copy of it below the root, so that a test may change or
    // deactivate it without touching the resource.
    Ref<GameObject> Spawn(const char* name) {
        return BrixTools::AddChild(root->gameObject(), Resources::Load<GameObject>(name));
    }
    // Relies on the leaf being the door's first child. The result runs from 0, closed, to 100,
    // open.
    static float LeafOf(const Ref<GameObject>& door) { return door->transform()->GetChild(0)->localPosition().x; }

    const Ref<GameObject> control = AddSprite()->gameObject();
};

TEST_F(StoredControls, SettingsAndHandlersComeFromTheFile) {
    const Ref<GameObject> wired = Spawn("Wired");
    const Ref<GameObject> page = wired->transform()->GetChild(0)->gameObject();
    // The toggle starts switched off, so its first frame hides the page.
    RunFrames();
    EXPECT_FALSE(page->activeSelf());
    // The tween of 0.1 s ends within these frames, and its stored handler switches the toggle on.
    // The page can only appear if the whole chain of references came back from the file.
    RunFrames(10);
    EXPECT_EQ(wired->transform()->localPosition().x, 100);
    EXPECT_TRUE(page->activeSelf());
    EXPECT_EQ(wired->GetComponent<UIGrid>()->pivot, UIWidget::Pivot::Right);
    EXPECT_EQ(InvDatabase::FindByID(0)->stats[0].amount, 3);
}

TEST_F(StoredControls, AnAnimationFillsASprite) {
    const Ref<UISprite> gauge = Spawn("Gauge")->GetComponent<UISprite>();
    // The atlas belongs to the running world and not to the prefab, so the sprite gets it here.
    gauge->SetAtlas(atlas);
    gauge->SetSpriteName("Red");
    // The gauge is drawn above the white control. Once it is drained, the control shows through at
    // the same point.
    gauge->SetDepth(10);
    // Five frames are 0.1 s, while the fill is still held at 1. Fifteen more lead to 0.4 s, past
    // the drop.
    RunFrames(5);
    EXPECT_EQ(GetColorAt({-5, -5}), 0xFF0000FF);
    RunFrames(15);
    EXPECT_EQ(GetColorAt({-5, -5}), 0xFFFFFFFF);
}

/// Files hold the fields in their order, without names.
TEST(StoredFields, KeepTheirOrderInClassesWithACommonBase) {
    const auto getOrder = [](const Type& type) {
        std::string order;
        // Walks from the class up to its bases and puts the names of each level in front, so the
        // fields of a base come before those of the class derived from it.
        for (const Type* level = &type; level->name != "UlmarEngine.ScriptBehaviour"; level = level->base) {
            std::string names;
            for (const Field& field : level->fields) names += std::string(field.name) + " ";
            order.insert(0, names);
        }
        return order;
    };
    // A field that is moved, added or removed shifts the values behind it when stored data is
    // read. UIGrid has "sorting" in second place and UITable in third, so the two cannot get it
    // from a common base at the same place.
    EXPECT_EQ(getOrder(TypeOf<UIGrid>()), "arrangement sorting pivot maxPerLine cellWidth cellHeight animateSmoothly "
                                          "hideInactive keepWithinPanel sorted ");
    EXPECT_EQ(getOrder(TypeOf<UITable>()),
              "columns direction sorting pivot cellAlignment hideInactive keepWithinPanel padding ");
    EXPECT_EQ(getOrder(TypeOf<UIPlayAnimation>()),
              "target animator clipName trigger playDirection resetOnPlay clearSelection ifDisabledOnPlay "
              "disableWhenFinished onFinished eventReceiver callWhenFinished ");
    EXPECT_EQ(getOrder(TypeOf<UIPlayTween>()),
              "tweenTarget tweenGroup trigger playDirection resetOnPlay resetIfDisabled ifDisabledOnPlay "
              "disableWhenFinished includeChildren onFinished eventReceiver callWhenFinished ");
}

TEST_F(StoredControls, APressPlaysAnimationsAndAnimatorsInAPausedGame) {
    // With the time scale at 0 the leaf can only move if the player uses real time.
    Time::SetTimeScale(0);
    for (const char* kind : {"Legacy", "Machine"}) {
        SCOPED_TRACE(kind);
        const Ref<GameObject> door = Spawn(kind);
        const Ref<UIPlayAnimation> play = control->AddComponent<UIPlayAnimation>();
        // A door has one of the two components, so one of these fields stays null and the other
        // decides what is played.
        play->target = door->GetComponent<Animation>();
        play->animator = door->GetComponent<Animator>();
        play->clipName = "Open";
        play->trigger = Trigger::OnPress;
        // The reverse run leaves the door deactivated, so the second round needs this to open it
        // again.
        play->ifDisabledOnPlay = EnableCondition::EnableThenPlay;
        play->disableWhenFinished = DisableCondition::DisableAfterReverse;
        int ends = 0;
        EventDelegate::Add(play->onFinished, [&] { ++ends; });
        RunFrames(2);

        for (int round = 0; round < 2; ++round) {
            const int finger = PressFinger({});
            RunFrames(5);
            // Accepts 50 to 60, as a play may make its first step in the frame of the press or in
            // the one after it. The way back accepts 40 to 50 for the same reason.
            EXPECT_NEAR(LeafOf(door), 55, 5.1);
            RunFrames(10);
            EXPECT_NEAR(LeafOf(door), 100, 0.01);
            EXPECT_TRUE(door->activeSelf());
            LiftFinger(finger);
            RunFrames(5);
            EXPECT_NEAR(LeafOf(door), 45, 5.1);
            RunFrames(10);
            EXPECT_NEAR(LeafOf(door), 0, 0.01);
            EXPECT_FALSE(door->activeSelf());
        }
        // Two rounds with one end forward and one in reverse make four.
        EXPECT_EQ(ends, 4);
        // Both kinds share the control. If this component stayed, the next presses would also move
        // the first door, and its handler would use a counter that no longer exists.
        Object::DestroyImmediate(play);
    }
}

TEST_F(StoredControls, AnAnimationPlaysForwardWhenAnObjectIsDraggedOverItsTriggerAndBackOnADrop) {
    const Ref<GameObject> door = Spawn("Legacy"), cargo = AddSprite("Red", {150, 0})->gameObject();
    BrixTools::AddWidgetCollider(cargo);
    // This makes the control react to something dragged over it as it does to a press.
    control->AddComponent<UIButton>()->dragHighlight = true;
    const Ref<UIPlayAnimation> play = control->AddComponent<UIPlayAnimation>();
    play->target = door->GetComponent<Animation>();
    play->trigger = Trigger::OnPress;
    RunFrames(2);
    const auto expectAt = [&](float end) {
        // Fifteen frames are 0.3 s, so the clip of 0.2 s has ended whichever way it ran.
        RunFrames(15);
        EXPECT_NEAR(LeafOf(door), end, 0.01);
    };
    const int finger = PressFinger({150, 0});
    for (int visit = 0; visit < 2; ++visit) {
        // This place is away from the control. On the first visit the leaf has not moved yet; on
        // the second it must have come back from 100.
        MoveFinger(finger, {150, 100});
        expectAt(0);
        MoveFinger(finger, {});
        expectAt(100);
    }
    // The drop happens over the control and must close the door, although the finger has not left
    // it.
    LiftFinger(finger);
    expectAt(0);
}

TEST_F(StoredControls, ToggleAlternatesTheDirectionAndTheLegacyMessageIsSentOnce) {
    const Ref<GameObject> door = Spawn("Legacy");
    const Ref<UIButton> receiver = Add<UIButton>({200, 0});
    BrixTools::AddWidgetCollider(receiver->gameObject());
    int messages = 0;
    EventDelegate::Add(receiver->onClick, [&] { ++messages; });
    const Ref<UIPlayAnimation> play = control->AddComponent<UIPlayAnimation>();
    play->target = door->GetComponent<Animation>();
    play->playDirection = Direction::Toggle;
    play->eventReceiver = receiver->gameObject();
    // The message calls the receiver's own OnClick, which runs the onClick list, so the button
    // serves as a counter. Three plays end below, but the message is sent for one of them.
    play->callWhenFinished = "OnClick";
    for (const float end : {100, 0, 100}) {
        RunFrames(2);
        Tap({});
        RunFrames(15);
        EXPECT_NEAR(LeafOf(door), end, 0.01);
    }
    EXPECT_EQ(messages, 1);
}

TEST_F(StoredControls, APlayThatAFinishHandlerBeginsEndsBeforeTheTargetIsDeactivated) {
    const Ref<GameObject> door = Spawn("Legacy");
    const Ref<Animation> animation = door->GetComponent<Animation>();
    // Plays the same animation backwards from inside the handler of its forward run, and asks for
    // the door to be deactivated afterwards.
    const auto close = [&] {
        ActiveAnimation::Play(animation, nullptr, Direction::Reverse, EnableCondition::DoNothing,
                              DisableCondition::DisableAfterReverse);
    };
    RunFrames(2);
    EventDelegate::Add(ActiveAnimation::Play(animation, Direction::Forward)->onFinished, close);
    // The forward run takes ten frames and the reverse run has begun by now. If the ending run
    // applied the condition that its handler has just set, the door would vanish with the leaf
    // still open.
    RunFrames(15);
    EXPECT_TRUE(door->activeSelf());
    RunFrames(15);
    EXPECT_FALSE(door->activeSelf());
    EXPECT_NEAR(LeafOf(door), 0, 0.01);
}

TEST_F(StoredControls, AnAnimatorThatAScriptPlaysKeepsItsPace) {
    const Ref<GameObject> door = Spawn("Machine");
    RunFrames(2);
    ActiveAnimation::Play(door->GetComponent<Animator>(), "Open", Direction::Forward, EnableCondition::DoNothing,
                          DisableCondition::DoNotDisable);
    // Five frames are half of the clip. An animator that was moved on twice in a frame would
    // already be at its end.
    RunFrames(5);
    EXPECT_NEAR(LeafOf(door), 50, 0.1);
}

TEST_F(StoredControls, AToggleThatIsOnStartsAtItsAnimationsEnd) {
    for (const char* kind : {"Legacy", "Machine"}) {
        SCOPED_TRACE(kind);
        const Ref<GameObject> door = Spawn(kind);
        const Ref<UIToggle> toggle = Add<UIToggle>();
        toggle->activeAnimation = door->GetComponent<Animation>();
        toggle->animator = door->GetComponent<Animator>();
        toggle->startsActive = true;
        // Two frames are far too few for the clip of 0.2 s, so the leaf can be at 100 only by a
        // jump.
        RunFrames(2);
        EXPECT_NEAR(LeafOf(door), 100, 0.01);
        toggle->SetValue(false);
        RunFrames(5);
        EXPECT_NEAR(LeafOf(door), 50, 0.1);
        // Nothing is compared after this. The steps make the toggle play at once on a door that is
        // inactive, which must go through without an error.
        door->SetActive(false);
        toggle->instantTween = true;
        toggle->SetValue(true);
    }
}

TEST_F(StoredControls, UIPlaySoundIsSilentBesideADisabledButton) {
    const Ref<UIButton> button = control->AddComponent<UIButton>();
    const Ref<UIPlaySound> sound = control->AddComponent<UIPlaySound>();
    sound->audioClip = Resources::Load<AudioClip>("Click");
    RunFrames(10);
    button->SetEnabled(false);
    Tap({});
    // No audio source exists until a sound is played, so finding one or none tells whether the tap
    // was heard.
    EXPECT_FALSE(Object::FindObjectOfType<AudioSource>());
    button->SetEnabled(true);
    Tap({});
    EXPECT_TRUE(Object::FindObjectOfType<AudioSource>());

    sound->trigger = UIPlaySound::Trigger::OnDisable; // must not fail while the level is being destroyed
    RunFrames(10);
    LoadLevel("Empty");
}

TEST_F(StoredControls, AButtonThatItsClickDisablesIsHeard) {
    const Ref<UIButton> button = control->AddComponent<UIButton>();
    // The handler disables the button in the middle of the click that is to be heard. The sound
    // must not be dropped because the button is already off.
    EventDelegate::Add(button->onClick, [&] { button->SetIsEnabled(false); });
    control->AddComponent<UIPlaySound>()->audioClip = Resources::Load<AudioClip>("Click");
    RunFrames(10);
    Tap({});
    EXPECT_FALSE(button->isEnabled());
    EXPECT_TRUE(Object::FindObjectOfType<AudioSource>());
}

TEST_F(StoredControls, MusicGoesOnWhileATweenChangesItsVolume) {
    const Ref<AudioSource> music = AddObject()->AddComponent<AudioSource>();
    music->SetClip(Resources::Load<AudioClip>("Click")); // 0.1 s
    TweenVolume::Begin(music->gameObject(), 0.02f, 1);
    // After three frames 0.06 s of the clip have been played. After three more it is past its end,
    // but a restart by the second tween would keep it playing until 0.16 s.
    RunFrames(3);
    EXPECT_TRUE(music->isPlaying());
    TweenVolume::Begin(music->gameObject(), 0.02f, 0.5f);
    RunFrames(3);
    EXPECT_FALSE(music->isPlaying()) << "it must not start again from its beginning";
}

TEST_F(StoredControls, IdleAnimationsAlternate) {
    const Ref<Animation> animation = Spawn("Idler")->GetComponent<Animation>();
    animation->gameObject()->AddComponent<PlayIdleAnimations>();
    // This door has no idle clips, so the component has nothing to play and removes itself; the
    // reference is then false.
    const Ref<PlayIdleAnimations> useless = Spawn("Legacy")->AddComponent<PlayIdleAnimations>();
    std::string breaks;
    for (int frame = 0; frame < 300; ++frame) {
        // A break is noted when it begins and not in each frame in which it plays.
        const bool wasIdle = !animation->IsPlaying("idle 1") && !animation->IsPlaying("idle 2");
        RunFrames(1, 0.1);
        if (wasIdle && animation->IsPlaying("idle 1")) breaks += '1';
        if (wasIdle && animation->IsPlaying("idle 2")) breaks += '2';
    }
    // The first break is clip 2, and the same one does not come twice in a row.
    EXPECT_THAT(breaks, testing::MatchesRegex("(21)+2?"));
    EXPECT_GE(breaks.size(), 3u);
    EXPECT_FALSE(useless);
}

/// The execution order of a class is stored with its first component.
void PackClosedScreen(const Ref<Transform>& scene) {
    const Ref<GameObject> screen = Place(scene, "Closed screen")->gameObject();
    AddComponent(screen->transform(), "Camera");
    screen->AddComponent<UICamera>();
    // An inactive screen handles no events. It is there so that the stored level contains a
    // UICamera.
    screen->SetActive(false);
}

TEST(StoredEventCamera, KnowsAPressBeforeOtherScriptsAskForIt) {
    // The onlooker is placed before the screen, so the order in the level does not help the event
    // camera to run first.
    ToolkitWorld world({.registerScripts = RegisterTypes<Onlooker>, .pack = [](const Ref<Transform>& scene) {
                            Place(scene, "Onlooker")->gameObject()->AddComponent<Onlooker>();
                            PackClosedScreen(scene);
                        }});
    BrixTools::AddWidgetCollider(world.AddSprite()->gameObject());
    world.RunFrames();
    world.Tap({0, 0});
    world.Tap({150, 0});
    // The first tap hits the sprite and the second misses it. An Update that ran ahead of the
    // event camera would see the state from before the press.
    EXPECT_THAT(GameObject::Find("Onlooker")->GetComponent<Onlooker>()->presses, testing::ElementsAre(true, false));
}

TEST(Panel, DrawsWhatALateUpdateHasMoved) {
    ToolkitWorld world({.registerScripts = RegisterTypes<Follower>});
    const Ref<Follower> follower = world.AddSprite()->gameObject()->AddComponent<Follower>();
    world.RunFrames();
    follower->place = {150, 0, 0};
    // In this one frame LateUpdate moves the sprite and the panel must draw it at its new place. A
    // panel that had drawn earlier would show the old one.
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({150, 0}), 0xFFFFFFFF);
}

TEST(Panel, HasItsSizeWhenTheContentOfAnOpenedWindowStarts) {
    ToolkitWorld world({.pack = PackClosedScreen});
    const Ref<GameObject> window = world.AddObject();
    window->SetActive(false);
    const Ref<UIPanel> panel = world.AddClipPanel({}, {100, 100}, window);
    panel->SetAnchor(world.root->gameObject(), 0, 0, 0, 0);
    panel->SetBaseClipRegion({0, 0, 100, 100}); // as stored on another screen
    const Ref<UISprite> sprite = world.AddSprite("White", {}, {10, 10}, panel->gameObject());
    const Ref<UIStretch> stretch = sprite->gameObject()->AddComponent<UIStretch>();
    stretch->container = panel->gameObject();
    stretch->style = UIStretch::Style::Both;
    // The window opens in the middle of event handling, so its panel and the stretched sprite both
    // start in that same frame.
    UICamera::onCustomInput = [&] { window->SetActive(true); };
    world.RunFrames();
    // This is the size of the screen. With 100 by 100 the sprite would have read the stored region
    // before the anchors had updated it.
    EXPECT_EQ(Vector2(float(sprite->width()), float(sprite->height())), (Vector2{480, 320}));
}

} // namespace
} // namespace UlmarEngine::Brix
