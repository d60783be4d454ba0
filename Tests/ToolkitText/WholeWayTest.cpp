// From packed files and a finger on the machine to the picture.
#include "Packer/Toolkit/BitmapFont.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/TestFonts.h"
#include "Tests/ToolkitText/TextWorld.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Events/EventDelegate.h"

namespace {
// A stored callback finds the method and the field by the names registered here, so they must
// match those used in PackStall.
struct Till : ScriptBehaviour {
    static void Describe(Description<Till>& type) {
        type.Class<ScriptBehaviour>("Test.Till");
        type.Field("price", &Till::price);
        type.Method("Show", &Till::Show);
        type.Method("LateUpdate", &Till::LateUpdate);
    }
    void Show(const Ref<UILabel>& label, const String& text) { label->SetText(text); }
    void LateUpdate() {
        // The function is taken out before it is called, so it runs once and may set another.
        if (late) std::exchange(late, nullptr)();
    }
    String price;
    std::function<void()> late;
};

/// How much of each of red, green and blue there is in a square of 100 pixels, counted in full pixels.
Vector3 MeasureInk(ToolkitWorld& world, const Vector2& center) {
    constexpr int kSize = 100;
    const std::vector<uint32_t> pixels = world.GetScreen().GetPixels();
    // The centre is given relative to the middle of the screen, like the positions of widgets.
    const int left = (Screen::width() - kSize) / 2 + int(center.x),
              bottom = (Screen::height() - kSize) / 2 + int(center.y);
    Vector3 ink;
    for (int y = bottom; y < bottom + kSize; ++y)
        for (int x = left; x < left + kSize; ++x) {
            const uint32_t pixel = pixels[size_t(y * Screen::width() + x)];
            // Red is the lowest byte. Smooth edges count by their share: two half-lit pixels make
            // one.
            ink = ink + Vector3{float(pixel & 0xFF), float(pixel >> 8 & 0xFF), float(pixel >> 16 & 0xFF)} / 255;
        }
    return ink;
}

/// A button whose stored callback gives a label a text from the till, in a bitmap font on the left and in a dynamic
/// one on the right.
void PackStall(const Ref<Transform>&) {
    const std::string path = GetTestFontPath("Sans-Regular");
    const Ref<Transform> stall = MakePrefab("Stall");
    const Ref<Till> till = stall->gameObject()->AddComponent<Till>();
    // The two codes use pure red and pure green, so any blue on the screen would be an error.
    till->price = "[ff0000]7[-][00ff00]%";
    stall->gameObject()->AddComponent<UIWidget>();
    // The box reaches 50 to each side of the middle, so a tap at 60 misses it and one at 40 hits.
    AddComponent(stall, "BoxCollider", {{"m_Size", Vector3(100, 100, 0)}});
    const Ref<UIButton> button = stall->gameObject()->AddComponent<UIButton>();

    const auto addLabel = [&](float x, const Ref<UIFont>& font) {
        const Ref<UILabel> label = Place(stall, "Price", {x, 0, 0})->gameObject()->AddComponent<UILabel>();
        label->SetBitmapFont(font);
        label->SetFontSize(48);
        const auto show = New<EventDelegate>(till, "Show");
        show->parameters()[0]->obj = label;
        // This parameter is bound to the field and not to a fixed text, so the price reaches the
        // label through the till.
        show->parameters()[1] = New<EventDelegate::Parameter>(till, "price");
        // Each label adds a callback of its own, so one click fills both.
        button->onClick.Add(show);
    };
    addLabel(-150, PackBitmapFont("Bitmap", RasteriseFont(path, 48)));
    addLabel(150, PackDynamicFont("Dynamic", path, 48));
    AddResource("Stall", stall->gameObject());
}
} // namespace

TEST(ToolkitText, AFingerChangesLabelsOnTheScreen) {
    for (int api : {2, 3}) {
        SCOPED_TRACE(api);
        ToolkitWorld world({.api = api, .registerScripts = RegisterTypes<Till>, .pack = PackStall});
        BrixTools::SetLayer(BrixTools::AddChild(world.root->gameObject(), Resources::Load<GameObject>("Stall")),
                            world.root->gameObject()->layer());
        world.RunFrames(2);
        world.Tap({60, 0});
        // The labels start out empty and the background is black, so no ink means that the tap
        // beside the button did nothing.
        EXPECT_EQ(MeasureInk(world, {-150, 0}), Vector3::zero());

        world.Tap({40, 0});
        const Vector3 bitmap = MeasureInk(world, {-150, 0}), dynamic = MeasureInk(world, {150, 0});
        EXPECT_GT(bitmap.x, 100);
        // The percent sign covers more pixels than the 7, so swapped or missing colours would show
        // here.
        EXPECT_GT(bitmap.y, bitmap.x);
        EXPECT_EQ(bitmap.z, 0);
        EXPECT_LT(Vector3::Distance(bitmap, dynamic), 10) << "Both kinds of font should draw the same.";
    }
}

using DynamicFont = TextWorld;

TEST_F(DynamicFont, NoFrameShowsGlyphsFromBeforeARebuild) {
    const auto face = Resources::GetBuiltinResource<UlmarEngine::Font>("Arial.ttf");
    const auto addLabel = [&](const char* text, float x) {
        const Ref<UILabel> label = AddWidget<UILabel>({x, 0}, {100, 90});
        label->SetOverflowMethod(UILabel::Overflow::ClampContent);
        label->SetTrueTypeFont(face);
        label->SetFontSize(40);
        label->SetText(text);
        return label;
    };
    // The second label stays empty until its turn in the second rebuild.
    const Ref<UILabel> watched = addLabel("[u]Qg", -150), greedy = addLabel("", 150);
    const Ref<Till> till = Add<Till>();
    RunFrames(3);
    // The ink of the first picture is what each later one is compared with.
    const Vector3 ink = MeasureInk(*this, {-150, 0});
    ASSERT_GT(ink.x, 100);

    // Each asks for more than the texture holds: before the panel's update, inside it, and after it.
    const auto fill = [&](int size) {
        // Each call uses another size, so its glyphs cannot be in the texture yet and have to be
        // added.
        face->RequestCharactersInTexture("ABCDEFGHIJKLMNOPRSTUVWXYZ", size, FontStyle::Normal);
    };
    const std::function<void()> rebuilds[] = {
        [&] { fill(90); },
        [&] {
            // The new text makes the panel fill this label again, which calls the hook in the
            // middle of the update.
            greedy->SetText("W");
            greedy->onPostFill = [&, isDone = std::make_shared<bool>()](auto&&...) {
                // The hook asks only once, since a rebuild may fill the label again and call it
                // anew. The flag is shared because copies of the function must see the same one.
                if (!std::exchange(*isDone, true)) fill(170);
            };
        },
        [&] { till->late = [&] { fill(250); }; },
    };
    for (const auto& rebuild : rebuilds) {
        const Vector2 before = watched->geometry.uvs[0];
        rebuild();
        RunFrames();
        // Changed coordinates prove that the texture was rebuilt. Without that, an unchanged
        // picture would prove nothing.
        EXPECT_NE(watched->geometry.uvs[0], before);
        // Only one frame has run, so a picture that recovers a frame later still fails.
        EXPECT_LT(Vector3::Distance(MeasureInk(*this, {-150, 0}), ink), 2);
    }
}
