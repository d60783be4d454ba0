/*
 * Starts a packed game with one canvas level and drives it as a user would. The constructor packs
 * the level, finds its objects by name and runs frames; tests then add elements, send input and
 * read pixels. Input goes through the machine or the engine's desk events, and a frame runs after
 * it, so its effects can be checked at once. The functions at the end reach past the script
 * objects to the engine's own, for what scripts can't see.
 */
#include "Tests/Support/CanvasWorld.h"
#include "Platform/App/SteppedMachine.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/UI/Canvas.h"
#include "Runtime/UI/CanvasRenderer.h"
#include "ScriptApi/UI/GraphicRaycaster.h"
#include "Tests/Support/FlatScene.h"
#include "Tests/Support/TouchWindow.h"

namespace UlmarEngine::UI {

static LevelSource MakeLevel(const CanvasWorld::Options& options) {
    // The options are captured by reference, so the level has to be packed while the constructor's
    // argument is still alive.
    return {"Screen", [&](const Ref<Transform>& scene) {
                AddPixelCamera(scene, float(options.width), float(options.height));
                const Ref<RectTransform> canvas = PlaceCanvas(scene, "Canvas", RenderMode::ScreenSpaceOverlay);
                if (options.pack) options.pack(canvas);
                PlaceEventSystem(scene);
            }};
}

CanvasWorld::CanvasWorld(const Options& options)
    : PackedGame({MakeLevel(options), {"Empty", [](auto&) {}}},
                 {options.api, options.width, options.height, options.registerScripts}),
      m_Window(std::make_unique<TouchWindow>(GetMachine(), options.width, options.height)) {
    if (options.atDesk) GetMachine().inputDevices = {.mouse = true, .touchScreen = false, .screenKeyboard = false};
    // "Eye" is the name that AddPixelCamera gives its camera.
    camera = GameObject::Find("Eye")->GetComponent<Camera>();
    canvas = GameObject::Find("Canvas")->GetComponent<Canvas>();
    root = canvas->GetComponent<RectTransform>();
    eventSystem = EventSystems::EventSystem::current();
    RunFrames();
}
// Defined here because the header only declares TouchWindow, and a unique_ptr needs the whole type
// to delete it.
CanvasWorld::~CanvasWorld() = default;

Ref<RectTransform> CanvasWorld::AddRect(const Rect& rect, const Ref<Component>& parent, const char* name) {
    const auto added = New<GameObject>(name)->AddComponent<RectTransform>();
    added->SetParent((parent ? parent : root)->transform(), false);
    // {10, 10, 80, 30} puts the left edge at 10 and the right at 90, and so the middle at x = 50.
    added->SetInsetAndSizeFromParentEdge(RectTransform::Edge::Left, rect.x, rect.width);
    added->SetInsetAndSizeFromParentEdge(RectTransform::Edge::Bottom, rect.y, rect.height);
    return added;
}

Ref<Image> CanvasWorld::AddImage(const Rect& rect, const Color& color, const Ref<Component>& parent) {
    const auto image = Add<Image>(rect, parent, "Image");
    image->SetColor(color);
    return image;
}

Ref<Canvas> CanvasWorld::AddCanvas(RenderMode mode, const StoredFields& fields) {
    // Adding the raycaster brings a canvas with it, which is fetched here.
    const auto added = New<GameObject>("Another canvas")->AddComponent<GraphicRaycaster>()->GetComponent<Canvas>();
    const auto rect = added->GetComponent<RectTransform>();
    rect->SetSizeDelta(root->sizeDelta());
    rect->SetPosition(root->position());
    // Disabled while its fields change, so that it starts with the final render mode and camera,
    // not with a half-written state.
    added->SetEnabled(false);
    // The camera stands at z = -10, so a plane distance of 10 puts the canvas at z = 0. The
    // caller's fields are written second and can override these.
    SetFields(added, {{"m_RenderMode", mode}, {"m_Camera", camera}, {"m_PlaneDistance", 10}});
    SetFields(added, fields);
    added->SetEnabled(true);
    RunFrames();
    return added;
}

int CanvasWorld::PressFinger(const Vector2& position) {
    // The returned number identifies the finger to MoveFinger and LiftFinger, which must get it
    // back.
    const int finger = GetMachine().PressFinger(m_Window->FromLowerLeft(position.x, position.y));
    RunFrames();
    return finger;
}
void CanvasWorld::MoveFinger(int finger, const Vector2& position) {
    GetMachine().MoveFinger(finger, m_Window->FromLowerLeft(position.x, position.y));
    RunFrames();
}
void CanvasWorld::LiftFinger(int finger) {
    GetMachine().LiftFinger(finger);
    RunFrames();
}
void CanvasWorld::Hover(const Vector2& position) {
    // Kept for TurnWheel, whose event needs a location that its caller doesn't give.
    m_Pointer = position;
    EngineReceiveDeskEvent(
        {.kind = App::DeskEvent::PointerMoved, .location = m_Window->FromLowerLeft(position.x, position.y)});
    RunFrames();
}
void CanvasWorld::TurnWheel(const Vector2& steps) {
    EngineReceiveDeskEvent({.kind = App::DeskEvent::Wheel,
                            .location = m_Window->FromLowerLeft(m_Pointer.x, m_Pointer.y),
                            .steps = {steps.x, steps.y}});
    RunFrames();
}
void CanvasWorld::SetKey(KeyCode key, bool isPressed) {
    // The key stays down over later frames until it is set to false.
    EngineSetKeyState(int(key), isPressed);
    RunFrames();
}

uint32_t CanvasWorld::GetColorAt(const Vector2& position) {
    // Fractions are cut off, so 20.7 reads pixel 20. Setting the alpha bits lets a test compare
    // with the constants whatever alpha the screen holds: 0x000000FF becomes kRed.
    return GetPixel(int(position.x), int(position.y)) | kBlack;
}

List<UIVertex> GetVertices(const Ref<Graphic>& graphic) {
    List<UIVertex> vertices;
    for (const ::UI::UIVertex& vertex : Unwrap<::UI::CanvasRenderer>(&*graphic->canvasRenderer()).GetVertices())
        vertices.Add(std::bit_cast<UIVertex>(vertex));
    return vertices;
}
void SetVertexCount(const Ref<CanvasRenderer>& renderer, int count) {
    // The count must not be negative, as it becomes a size_t. The vertices are value-initialized,
    // since only their number matters.
    Unwrap<::UI::CanvasRenderer>(&*renderer).SetVertices(std::vector<::UI::UIVertex>(size_t(count)));
}
int CountBatches(const Ref<Canvas>& canvas) {
    return int(Unwrap<::UI::Canvas>(&*canvas).GetBatches().GetBatches().size());
}
int CountBatchBuilds(const Ref<Canvas>& canvas) {
    // A running total: compare it before and after a step to see whether that step rebuilt the
    // batches.
    return int(Unwrap<::UI::Canvas>(&*canvas).GetBatches().GetBuildCount());
}

void WriteFields(const Ref<Object>& object, const StoredFields& fields) {
    SetFields(object, fields);
    // Checked before waking, so that the object wakes with values already brought into range.
    Unwrap<::Object>(&*object).CheckConsistency();
    Unwrap<::Object>(&*object).AwakeAfterLoad(kAwakeFieldsWritten);
}

} // namespace UlmarEngine::UI
