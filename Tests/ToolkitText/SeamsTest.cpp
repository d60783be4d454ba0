// A whole screen from packed files, through level changes, unloading and copying; and input that is interrupted.
#include "Packer/Toolkit/BitmapFont.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/TestFonts.h"
#include "Tests/ToolkitText/TextWorld.h"
#include "Toolkit/Events/UIEventListener.h"
#include "Toolkit/Images/UISpriteAnimation.h"
#include "Toolkit/Layout/UIAnchor.h"
#include "Toolkit/Layout/UIStretch.h"

namespace {
// AddWindow loads both fonts by these resource names, so one window shows each kind of font.
void PackFonts(const Ref<Transform>&) {
    const std::string path = GetTestFontPath("Sans-Regular");
    AddResource("Bitmap", PackBitmapFont("Bitmap", RasteriseFont(path, 20)));
    AddResource("Dynamic", PackDynamicFont("Dynamic", path, 20));
}

struct Seams : testing::Test, ToolkitWorld {
    Seams() : ToolkitWorld({.pack = PackFonts}) {}

    // The parts are chosen for what they hold on to: the clip panel, a sprite anchored to it, an
    // animation that finds its frames by name prefix, and labels whose fonts come from packed
    // resources.
    Ref<GameObject> AddWindow() {
        const Ref<GameObject> window = AddClipPanel({}, {200, 120})->gameObject();
        const Ref<UISprite> frame = AddSprite("Frame", {0, 40}, {300, 30}, window);
        frame->SetAnchor(window, -20, 80, 20, 0);
        frame->gameObject()->AddComponent<UISpriteAnimation>()->SetNamePrefix("Frame");
        AddObject({}, window)->AddComponent<UIAnchor>();
        AddObject({}, window)->AddComponent<UIStretch>()->style = UIStretch::Style::Both;
        float y = 0;
        for (const char* fontName : {"Bitmap", "Dynamic"}) {
            const Ref<UILabel> label = AddWidget<UILabel>({0, y}, {240, 30}, window);
            label->SetBitmapFont(Resources::Load<UIFont>(fontName));
            label->SetText("[ff8000]Fresh [u]herring[/u][-] from the boat");
            label->keepCrispWhenShrunk = UILabel::Crispness::Always;
            y -= 30;
        }
        return window;
    }
    std::vector<uint32_t> Look() {
        RunFrames(3);
        return GetScreen().GetPixels();
    }
};
} // namespace

TEST_F(Seams, AScreenLooksTheSameAfterLevelsUnloadingAndCopying) {
    Ref<GameObject> window = AddWindow();
    // This picture is the reference for each later comparison, so the steps below must not move or
    // recolour anything.
    const std::vector<uint32_t> first = Look();
    // Red is the lowest byte of a pixel, so the code ff8000 reads as 0xFF0080FF. Without this
    // check two blank screens would count as equal.
    ASSERT_GT(std::ranges::count(first, 0xFF0080FF), 0);
    // The test gives up its own reference, so the atlas has to survive the unloading through the
    // objects that use it.
    atlas = nullptr;

    Object::DontDestroyOnLoad(root->gameObject());
    LoadLevel("Empty"); // unloads assets that nothing refers to
    EXPECT_TRUE(Look() == first);
    LoadLevel("Screen", true);
    EXPECT_TRUE(Look() == first);

    // The window is inactive while the level changes, so its assets must be kept although nothing
    // draws them.
    root->gameObject()->SetActive(false);
    LoadLevel("Empty");
    RunFrames(2);
    root->gameObject()->SetActive(true);
    EXPECT_TRUE(Look() == first);

    const Ref<GameObject> copy = BrixTools::AddChild(root->gameObject(), window);
    // With the original gone, the last picture can only come from the copy.
    Object::Destroy(window);
    LoadLevel("Empty");
    EXPECT_TRUE(Look() == first);
}

TEST_F(Seams, AFingerThatLiftedUnseenDoesNotSpoilTheNextTap) {
    const Ref<GameObject> button = AddSprite()->gameObject();
    BrixTools::AddWidgetCollider(button);
    int clicks = 0;
    UIEventListener::Get(button)->onClick = [&](const Ref<GameObject>&) { ++clicks; };
    RunFrames(2);
    const Ref<UICamera> events = UICamera::first();

    int finger = PressFinger({});
    // The event camera is off when the finger lifts, so it gets no event for the end of this
    // touch.
    events->SetEnabled(false);
    LiftFinger(finger);
    RunFrames(20, 0.1);
    events->SetEnabled(true);

    finger = PressFinger({});
    RunFrames(2);
    LiftFinger(finger);
    // The interrupted touch must not count as a click, nor may it swallow the complete tap that
    // follows.
    EXPECT_EQ(clicks, 1);
}
