#pragma once
#include "Packer/UI/CanvasAuthoring.h"
#include "ScriptApi/EventSystems/EventSystem.h"
#include "ScriptApi/Input/KeyCode.h"
#include "ScriptApi/UI/Image.h"
#include "Tests/Support/PackedGame.h"

struct TouchWindow;

namespace UlmarEngine::UI {

/// The real player with an overlay canvas and an event system, on a black screen. A unit is a pixel, from the lower
/// left.
///     CanvasWorld world;
///     Ref<Image> image = world.AddImage({10, 10, 80, 30}, Color::red());
///     Ref<Button> button = image->gameObject()->AddComponent<Button>();
///     world.RunFrames();
///     world.Tap({20, 20});
///     EXPECT_EQ(world.GetColorAt({20, 20}), kRed);
class CanvasWorld : public PackedGame {
public:
    static constexpr uint32_t kBlack = 0xFF000000, kRed = 0xFF0000FF, kGreen = 0xFF00FF00, kWhite = 0xFFFFFFFF;
    struct Options {
        int api = 3;
        int width = 400, height = 300;
        bool atDesk = false;                 // has a mouse, which fingers stand for, instead of a touch screen
        void (*registerScripts)() = nullptr; // the test's own
        std::function<void(const Ref<RectTransform>& canvas)> pack = {}; // adds to the level "Screen"; "Empty" follows
    };
    CanvasWorld() : CanvasWorld(Options()) {}
    explicit CanvasWorld(const Options& options);
    ~CanvasWorld();

    Ref<Camera> camera; // orthographic, 10 in front of z = 0, where it sees world units as pixels
    Ref<Canvas> canvas;
    Ref<RectTransform> root; // the canvas's
    Ref<EventSystems::EventSystem> eventSystem;

    // Rectangles are measured from the parent's lower left, and have their pivot in the middle. No parent means the
    // root.
    Ref<RectTransform> AddRect(const Rect& rect, const Ref<Component>& parent = nullptr, const char* name = "Element");
    template <class T>
    Ref<T> Add(const Rect& rect, const Ref<Component>& parent = nullptr, const char* name = "Element") {
        return AddRect(rect, parent, name)->gameObject()->template AddComponent<T>();
    }
    Ref<Image> AddImage(const Rect& rect, const Color& color = Color::white(), const Ref<Component>& parent = nullptr);
    /// Another root canvas, with a raycaster. Those that aren't overlays get the camera, and cover the screen too.
    Ref<Canvas> AddCanvas(RenderMode mode, const StoredFields& fields = {});

    // Each of these runs a frame; Tap runs two.
    int PressFinger(const Vector2& position);
    void MoveFinger(int finger, const Vector2& position);
    void LiftFinger(int finger);
    void Tap(const Vector2& position) { LiftFinger(PressFinger(position)); }
    void Hover(const Vector2& position); // needs atDesk
    void TurnWheel(const Vector2& steps);
    void SetKey(KeyCode key, bool isPressed);

    uint32_t GetColorAt(const Vector2& position); // as 0xAABBGGRR, always opaque

private:
    std::unique_ptr<TouchWindow> m_Window;
    Vector2 m_Pointer;
};

// For tests only: scripts can't do these
List<UIVertex> GetVertices(const Ref<Graphic>& graphic); // as its renderer has them
void SetVertexCount(const Ref<CanvasRenderer>& renderer, int count);
int CountBatches(const Ref<Canvas>& canvas);
int CountBatchBuilds(const Ref<Canvas>& canvas);
void WriteFields(const Ref<Object>& object, const StoredFields& fields); // and wakes it, as an animation does

} // namespace UlmarEngine::UI
