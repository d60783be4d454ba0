/*
 * Checks the static helpers of BrixTools, from building a UI and ordering depths to colliders,
 * sounds, files and the clipboard, and the BrixDebug overlay. Most tests set up a ToolkitWorld,
 * call a helper and read the result from the objects, the reports or the screen. Some expectations
 * come directly after the call because the helper has to work at once, while others need frames to
 * run first. Trap lets a test change the scene in the middle of a walk over its objects.
 */
#include "Packer/PackSound.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Media/AudioListener.h"
#include "ScriptApi/Media/AudioSource.h"
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Physics/BoxCollider2D.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Resources/Resources.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/TemporaryFolder.h"
#include "Tests/ToolkitCore/ToolkitTesting.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Utilities/BrixDebug.h"
#include <filesystem>
#include <set>

namespace {
/// Runs an action when it is enabled or receives "Poke".
class Trap : public ScriptBehaviour {
public:
    // Both messages lead to the same method, so enabling an object and poking it run the same
    // action.
    static void Describe(Description<Trap>& type) {
        type.Class<ScriptBehaviour>("Trap");
        type.Method("OnEnable", &Trap::Spring);
        type.Method("Poke", &Trap::Spring);
    }
    std::function<void()> action;

private:
    void Spring() {
        // The action stays set and runs each time. It is still empty when a new component is first
        // enabled, because the tests assign it afterwards.
        if (action) action();
    }
};
} // namespace

TEST(Tools, BuildAUIForAWidgetThatHasNone) {
    ToolkitWorld world;
    EXPECT_EQ(world.root->name(), "UI Root");
    EXPECT_EQ(world.root->gameObject()->layer(), LayerMask::NameToLayer("UI"));
    EXPECT_TRUE(world.camera->GetComponent<AudioListener>() && world.panel->rigidbody());
    // A flat UI on this layer exists already, so its panel is returned and nothing new is built.
    EXPECT_EQ(BrixTools::CreateUI(false, world.root->gameObject()->layer()), world.panel);

    // All layers, so that the bit taken away later can be seen.
    world.camera->SetCullingMask(-1);
    const Ref<UISprite> stray = BrixTools::AddSprite(New<GameObject>("Stray"), world.atlas, "Red");
    world.RunFrames(2);
    const Ref<Camera> made = stray->panel->anchorCamera();
    EXPECT_EQ(BrixTools::GetHierarchy(stray->gameObject()), "UI Root\\Stray\\Sprite");
    EXPECT_NE(made, world.camera);
    // The stray sprite is on layer 0, and only that bit is cleared, so the old camera doesn't draw
    // it a second time.
    EXPECT_EQ(world.camera->cullingMask(), ~1);
    // The new camera draws after the world's and clears only depth, which keeps the picture below
    // it.
    EXPECT_EQ(std::tuple(made->depth(), made->clearFlags()), std::tuple(1.0f, CameraClearFlags::Depth));
    EXPECT_FALSE(made->GetComponent<AudioListener>());
    EXPECT_EQ(world.GetColorAt({40, 40}), kRed);

    const Ref<UIPanel> spatial = BrixTools::CreateUI(stray->transform(), true, 8); // the existing UI is flat
    const Ref<UISprite> deep = BrixTools::AddSprite(spatial->gameObject(), world.atlas, "Green");
    world.RunFrames(2);
    EXPECT_NE(stray->panel, spatial);
    EXPECT_FALSE(spatial->usedForUI());
    EXPECT_EQ(world.GetColorAt({0, 0}), kGreen);
    deep->SetAnchor(spatial->gameObject(), 0, 0, 0, 0);
    world.RunFrames();
    // Two units inside the top left corner of a 480 by 320 screen: the anchored sprite fills the
    // view of the spatial UI too.
    EXPECT_EQ(world.GetColorAt({-238, 158}), kGreen);
}

TEST(Tools, DrawAtOnceAndRegisterNothingTwice) {
    ToolkitWorld world;
    const Ref<UIPanel> panel = world.AddClipPanel({}, {200, 200});
    const Ref<UISprite> sprite = world.AddSprite("Red", {}, {50, 50}, panel->gameObject());
    world.AddClipPanel({}, {10, 10}, panel->gameObject())->SetEnabled(false);
    // Works before any frame has run, and the frame that follows must not add the panel or the
    // widget again.
    BrixTools::ImmediatelyCreateDrawCalls(panel->gameObject());
    EXPECT_TRUE(sprite->drawCall);
    world.RunFrames();
    // The world's panel and this one. The disabled panel inside it isn't listed.
    EXPECT_EQ(UIPanel::list.Count(), 2);
    EXPECT_EQ(panel->widgets.Count(), 1);
    EXPECT_EQ(world.GetColorAt({0, 0}), kRed);

    sprite->gameObject()->SetLayer(3);
    // A widget may not leave its panel's layer on its own: it is moved back and the move is
    // reported. A change of the panel's layer, in contrast, is passed on to its widgets and draw
    // calls.
    sprite->CheckLayer();
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("moved to its panel's layer")));
    panel->gameObject()->SetLayer(9);
    world.RunFrames();
    EXPECT_EQ(std::pair(sprite->gameObject()->layer(), sprite->drawCall->gameObject()->layer()), std::pair(9, 9));
}

TEST(Tools, WalksVisitEachSurvivorOnce) {
    ToolkitWorld world({.registerScripts = RegisterTypes<Trap>});
    const Ref<GameObject> parent = world.AddObject();
    std::string heard;
    std::vector<Ref<Trap>> traps;
    for (char name : std::string("abcd")) {
        traps.push_back(world.Add<Trap>({}, parent));
        traps.back()->action = [&, name] {
            heard += name;
            if (name == 'a') BrixTools::Destroy(traps[0]->transform());
            // The check is needed because b runs again when it is enabled later, when c is already
            // gone.
            if (name == 'b' && traps[2]) Object::DestroyImmediate(traps[2]->gameObject());
        };
    }
    BrixTools::ExecuteAll<Trap>(parent, "Poke");
    // a removes itself and b removes c ahead of the walk, yet d is still reached and none is
    // called twice.
    EXPECT_EQ(std::exchange(heard, ""), "abd");

    BrixTools::SetActiveChildren(parent, false);
    BrixTools::SetActive(parent, true); // activates the children if none is active
    EXPECT_EQ(std::exchange(heard, ""), "bd");
    // With d still active, activating the parent leaves the children as they are, so b isn't
    // enabled again.
    traps[1]->gameObject()->SetActive(false);
    BrixTools::SetActive(parent, true);
    EXPECT_EQ(heard, "");
    BrixTools::DestroyChildren(parent->transform());
    EXPECT_EQ(parent->transform()->childCount(), 0);
    // The children are detached at once, but the objects are destroyed only as the frame runs.
    world.RunFrames();
    EXPECT_FALSE(traps[3]);

    for (char name : std::string("xy")) {
        const Ref<UIRoot> root = New<GameObject>("Root")->AddComponent<UIRoot>();
        root->gameObject()->AddComponent<Trap>()->action = [&heard, name, root] {
            heard += name;
            // Disabling a root during the broadcast must not make the walk skip the next one.
            root->SetEnabled(false);
        };
    }
    UIRoot::Broadcast("Poke");
    EXPECT_EQ(heard, "xy");
}

TEST(Tools, NumberDepthsWithoutGaps) {
    ToolkitWorld world;
    std::vector<Ref<UIWidget>> widgets;
    for (int depth : {12, 5, 40, 5}) widgets.push_back(BrixTools::AddWidget<UIWidget>(world.root->gameObject(), depth));
    const auto depths = [&] {
        std::vector<int> found;
        for (const Ref<UIWidget>& w : widgets) found.push_back(w->depth());
        return found;
    };
    world.RunFrames();
    // One above the highest depth, 40. The raycast depth is the lowest one, 5.
    EXPECT_EQ(BrixTools::CalculateNextDepth(world.root->gameObject()), 41);
    EXPECT_EQ(BrixTools::CalculateRaycastDepth(world.root->gameObject()), 5);
    BrixTools::NormalizeDepths();
    // Equal depths stay equal: both 5s become 0, 12 becomes 1 and 40 becomes 2.
    EXPECT_THAT(depths(), ElementsAre(1, 0, 2, 0));
    BrixTools::BringForward(widgets[1]->gameObject());
    // Only the chosen widget passes the others, from 0 to 3. The one that shared its depth stays
    // at 0.
    EXPECT_THAT(depths(), ElementsAre(1, 3, 2, 0));

    const Ref<UIPanel> popup = world.AddClipPanel({}, {10, 10});
    BrixTools::PushBack(popup->gameObject());
    EXPECT_EQ(std::pair(popup->depth(), world.panel->depth()), std::pair(0, 1));
}

TEST(Tools, BringAWindowForwardAsItOpensAndKeepTheOrderOfOthers) {
    ToolkitWorld world;
    const Ref<UIWidget> behind = BrixTools::AddWidget<UIWidget>(world.root->gameObject(), 9);
    const Ref<UIPanel> popup = world.AddClipPanel({}, {10, 10});
    const Ref<UIWidget> card = BrixTools::AddWidget<UIWidget>(popup->gameObject(), 3);
    world.RunFrames();
    // Added without a frame in between, as when a window is brought forward in the moment it
    // opens.
    const Ref<UIWidget> opening = BrixTools::AddWidget<UIWidget>(world.root->gameObject(), 4);
    BrixTools::BringForward(opening->gameObject());
    // The panels' order comes before the widgets' depths: the opening widget passes its neighbour
    // in the same panel, while the popup's card stays above both.
    EXPECT_EQ(std::tuple(behind->depth(), opening->depth(), card->depth()), std::tuple(0, 1, 2));
}

TEST(Tools, KeepCollidersAsLargeAsTheirWidgets) {
    ToolkitWorld world;
    const Ref<UIWidget> w = world.AddWidget({}, {80, 40});
    BrixTools::AddWidgetCollider(w->gameObject());
    const Ref<BoxCollider> box = w->GetComponent<BoxCollider>();
    EXPECT_TRUE(box->isTrigger() && w->hasBoxCollider());
    w->gameObject()->SetActive(false); // as the device may be turned while a window is closed
    w->SetWidth(100);
    w->gameObject()->SetActive(true);
    EXPECT_TRUE(Near(box->size(), {100, 40}));
    w->SetDrawRegion({0, 0, 0.5f, 1});
    // The left half is visible, from -50 to 0, so the box is 50 wide and its centre lies at -25.
    EXPECT_TRUE(Near(box->size(), {50, 40}));
    EXPECT_TRUE(Near(box->center(), {-25, 0}));

    std::string pressed;
    UICamera::onClick = [&](const Ref<GameObject>& go) { pressed += go == w->gameObject() ? "widget;" : "other;"; };
    world.RunFrames();
    world.Tap({-45, 15});
    EXPECT_EQ(pressed, "widget;");
    w->SetPivot(UIWidget::Pivot::TopLeft); // moves the transform, but neither the visible rectangle nor the collider
    world.Tap({-45, 15});
    EXPECT_EQ(pressed, "widget;widget;");

    // With 2D events a 2D collider is added instead. The group has no widget itself, only one
    // below it.
    world.camera->GetComponent<UICamera>()->eventType = UICamera::EventType::UI_2D;
    const Ref<GameObject> group = world.AddObject();
    world.AddWidget({}, {10, 10}, group);
    BrixTools::AddWidgetCollider(group);
    EXPECT_TRUE(group->GetComponent<BoxCollider2D>());
}

TEST(Tools, PlayAClipNoMoreThanTenTimesASecond) {
    ToolkitWorld world(
        {.pack = [](auto&) { AddResource("Click", PackSoundSamples("Click", {std::vector(441, 0.5f)})); }});
    // Starts from another stored value, so the 1 read back must come from SetSoundVolume.
    PlayerPrefs::SetFloat(FixedTexts::kSoundVolumeKey, 0.25f);
    BrixTools::SetSoundVolume(1);
    EXPECT_EQ(PlayerPrefs::GetFloat(FixedTexts::kSoundVolumeKey, 0), 1);

    const Ref<AudioClip> clip = Resources::Load<AudioClip>("Click");
    // An audio source that is already on the camera and in use for something else.
    const Ref<AudioSource> music = world.camera->gameObject()->AddComponent<AudioSource>();
    music->SetClip(clip);
    const Ref<AudioSource> source = BrixTools::PlaySound(clip);
    EXPECT_EQ(source->gameObject(), world.camera->gameObject());
    EXPECT_NE(source, music); // which would take on the sound's pitch
    // Too soon after the first play, so the clip is refused with an empty reference. Four frames
    // later it plays again, on the same source.
    world.RunFrames(2);
    EXPECT_FALSE(BrixTools::PlaySound(clip));
    world.RunFrames(4);
    EXPECT_EQ(BrixTools::PlaySound(clip), source);
    // Six frames have just proved to be enough, so the refusal now comes from the volume of 0.
    world.RunFrames(6);
    BrixTools::SetSoundVolume(0);
    EXPECT_FALSE(BrixTools::PlaySound(clip));
}

TEST(Tools, SaveFilesWholeAndOnlyInTheDataFolder) {
    // Declared before the world, so the folder is removed only after the world is gone. The
    // variable has to be set before the data path is asked for.
    const TemporaryFolder home;
    setenv("XDG_DATA_HOME", home.path.c_str(), 1);
    ToolkitWorld world;
    const std::filesystem::path folder = Application::persistentDataPath().Utf8();
    const Array<uint8_t> first{1, 2, 3}, second{4};
    // Two dots inside a name are no step to the parent folder, so this path is allowed. A missing
    // file gives an empty result without a report.
    EXPECT_FALSE(BrixTools::Load("slots/a..b"));
    EXPECT_TRUE(BrixTools::Save("slots/a..b", &first));

    std::filesystem::create_directory(folder / "slots/a..b.ulmar-draft"); // makes writing the new contents fail
    EXPECT_FALSE(BrixTools::Save("slots/a..b", &second));
    // The new contents are written beside the file first, so a failed save leaves the old ones
    // whole.
    EXPECT_EQ(BrixTools::Load("slots/a..b"), first);
    // The path is judged after its steps are resolved: one step up leaves slots, the second leaves
    // the data folder.
    EXPECT_FALSE(BrixTools::Save("slots/../../outside", &first));
    EXPECT_FALSE(BrixTools::Load("../outside"));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("can't be written: Is a directory"), HasSubstr("data folder"),
                                           HasSubstr("data folder")));

    // Saving null deletes the file, and succeeds as well when there is none left.
    EXPECT_TRUE(BrixTools::Save("slots/a..b", nullptr));
    EXPECT_TRUE(BrixTools::Save("slots/a..b", nullptr));
    EXPECT_FALSE(BrixTools::Load("slots/a..b"));
    unsetenv("XDG_DATA_HOME");
}

TEST(Tools, NameKeysAndReachTheClipboard) {
    // A set, so keys with the same caption count once.
    std::set<std::string> captions;
    for (KeyCode key : BrixTools::keys) captions.insert(BrixTools::KeyToCaption(key).Utf8());
    EXPECT_EQ(captions.size(), 141u - 3); // the main mouse buttons are not polled
    EXPECT_EQ(BrixTools::keys.back(), KeyCode::JoystickButton19);
    EXPECT_EQ(BrixTools::KeyToCaption(KeyCode::KeypadEnter), BrixTools::KeyToCaption(KeyCode::Return));
    // A code without a key gives a null caption.
    EXPECT_EQ(BrixTools::KeyToCaption(KeyCode(37)), nullptr);

    ToolkitWorld world;
    BrixTools::SetClipboard("two\nlines");
    EXPECT_EQ(BrixTools::clipboard(), "two\nlines");
}

TEST(DebugOverlay, ShowsTheLastLines) {
    ToolkitWorld world;
    for (int i = 0; i < 30; ++i) BrixDebug::Log({i, "a", 2.5f});
    EXPECT_EQ(BrixDebug::lines().Count(), 21);
    EXPECT_EQ(BrixDebug::lines()[0], "9, a, 2.5");
    const auto countLitPixels = [&] {
        world.RunFrames(2);
        // Counts by the lowest byte, red, which is enough for light text on a black screen.
        return std::ranges::count_if(world.GetScreen().GetPixels(),
                                     [](uint32_t pixel) { return (pixel & 0xFF) > 128; });
    };
    EXPECT_GT(countLitPixels(), 500);
    BrixDebug::Clear();
    EXPECT_EQ(countLitPixels(), 0);
    world.camera->GetComponent<UICamera>()->debug = true;
    // The overlay now has text again without any logged line, as it describes what the camera's
    // raycast finds.
    BrixDebug::SetDebugRaycast(true);
    EXPECT_GT(countLitPixels(), 200);
}
