/*
 * Runs a small game with a toolkit UI, for tests that add widgets, touch them and read back
 * pixels. The base class gets a level that packs the test atlas as a resource; the constructor
 * then loads that atlas and builds the UI root and camera around it. Positions for fingers and
 * colours count from the middle of the window. Finger calls run frames before they return, so
 * their effect can be checked at once.
 */
#include "Tests/Support/ToolkitWorld.h"
#include "Packer/Toolkit/AtlasBuilder.h"
#include "Platform/App/SteppedMachine.h"
#include "Runtime/Player/EngineInterface.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/Support/TouchWindow.h"
#include "Toolkit/RegisterToolkit.h"

namespace UlmarEngine::Brix {

static void PackTestAtlas() {
    const auto plain = [](const char* name, Color color) {
        return PaintAtlasImage(name, 8, 8, [=](float, float) { return color; });
    };
    AtlasImage frame = PaintAtlasImage("Frame", 16, 16, [](float x, float y) {
        return x < 4 || x > 12 || y < 4 || y > 12 ? Color::red() : Color::white();
    });
    // As wide as the red edge, so slicing stretches the white middle and leaves the edge its
    // width.
    frame.border = {4, 4, 4, 4};
    const AtlasImage padded =
        PaintAtlasImage("Padded", 33, 40, [](float x, float) { return Color(1, 1, 1, x > 2 && x < 32); });
    AddResource("TestAtlas",
                PackAtlas("TestAtlas", {plain("White", Color::white()), plain("Red", Color::red()),
                                        plain("Green", Color::green()), plain("Blue", {0, 0, 1}), frame, padded}));
}

// The lambda below captures nothing and finds the test's function here. A later world replaces it.
static void (*s_RegisterTestScripts)();

static PackedGame::Options ToGameOptions(const ToolkitWorld::Options& options) {
    s_RegisterTestScripts = options.registerScripts;
    return {options.api, options.width, options.height, [] {
                RegisterToolkit();
                if (s_RegisterTestScripts) s_RegisterTestScripts();
            }};
}

static LevelSource MakeLevel(const ToolkitWorld::Options& options) {
    // Holds the options by reference, so it may run only while the caller's options live.
    return {"Screen", [&](const Ref<Transform>& scene) {
                PackTestAtlas();
                if (options.pack) options.pack(scene);
            }};
}

ToolkitWorld::ToolkitWorld(const Options& options)
    : PackedGame({MakeLevel(options), {"Empty", [](auto&) {}}}, ToGameOptions(options)),
      m_Size{float(options.width), float(options.height)} {
    m_Window = std::make_unique<TouchWindow>(GetMachine(), m_Size.x, m_Size.y);

    atlas = Resources::Load<UIAtlas>("TestAtlas");
    panel = BrixTools::CreateUI(false);
    root = panel->GetComponent<UIRoot>();
    // Equal limits pin the UI's height to the window's, so that one unit is one pixel.
    root->minimumHeight = root->maximumHeight = options.height;
    camera = root->GetComponentInChildren<Camera>();
    camera->SetBackgroundColor(Color::black());
    RunFrames();
}

ToolkitWorld::~ToolkitWorld() = default;

Ref<GameObject> ToolkitWorld::AddObject(const Vector2& position, const Ref<GameObject>& parent) {
    const Ref<GameObject> go = BrixTools::AddChild(parent ? parent : root->gameObject());
    go->transform()->SetLocalPosition(position);
    return go;
}

// The name serves both the object and the image. Atlas and image are set before hasBorder is
// asked, because the border belongs to the image: "Frame" is given one above and so becomes
// sliced.
Ref<UISprite> ToolkitWorld::AddSprite(const char* spriteName, const Vector2& position, const Vector2& size,
                                      const Ref<GameObject>& parent) {
    const Ref<UISprite> sprite = AddWidget<UISprite>(position, size, parent);
    sprite->SetName(spriteName);
    sprite->SetAtlas(atlas);
    sprite->SetSpriteName(spriteName);
    if (sprite->hasBorder()) sprite->SetType(UISprite::Type::Sliced);
    return sprite;
}

Ref<UIPanel> ToolkitWorld::AddClipPanel(const Vector2& position, const Vector2& size, const Ref<GameObject>& parent) {
    const Ref<UIPanel> added = Add<UIPanel>(position, parent);
    // Panels get rising depths, so no two made here share one.
    added->SetDepth(m_NextPanelDepth++);
    added->SetClipping(UIPanel::Clipping::SoftClip);
    // No softness gives the clip a hard edge.
    added->SetClipSoftness({0, 0});
    added->SetBaseClipRegion({0, 0, size.x, size.y});
    return added;
}

// Returns the number by which MoveFinger and LiftFinger know this finger.
int ToolkitWorld::PressFinger(const Vector2& position) {
    const int finger = GetMachine().PressFinger(m_Window->FromMiddle(position.x, position.y));
    RunFrames();
    return finger;
}

void ToolkitWorld::MoveFinger(int finger, const Vector2& position) {
    GetMachine().MoveFinger(finger, m_Window->FromMiddle(position.x, position.y));
    RunFrames();
}

void ToolkitWorld::LiftFinger(int finger, bool cancel) {
    GetMachine().LiftFinger(finger, cancel);
    RunFrames();
}

// Runs no frames, unlike the finger calls, so the test has to do so before it looks for an effect.
void ToolkitWorld::SetKey(KeyCode key, bool isPressed) { EngineSetKeyState(int(key), isPressed); }

uint32_t ToolkitWorld::GetColorAt(const Vector2& position) {
    // In a window of 320 x 240, (-10.5, 0) becomes (149.5, 120) and reads pixel (149, 120). The
    // top byte is then forced to 255, so what the target holds there can't upset a comparison.
    const Vector2 pixel = m_Size / 2 + position;
    return GetPixel(Mathf::FloorToInt(pixel.x), Mathf::FloorToInt(pixel.y)) | 0xFF000000;
}

} // namespace UlmarEngine::Brix
