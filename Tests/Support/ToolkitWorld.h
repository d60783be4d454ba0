#pragma once
#include "Tests/Support/PackedGame.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Utilities/BrixTools.h"

struct TouchWindow;

namespace UlmarEngine::Brix {

/// The real player with a started UI on a black screen: root, event camera and panel. A unit is a pixel, and (0, 0) is
/// the middle of the screen, with y upwards; so are the places of fingers and pixels here.
///     ToolkitWorld world;
///     Ref<UISprite> sprite = world.AddSprite("White", {0, 0}, {100, 40});
///     BrixTools::AddWidgetCollider(sprite->gameObject());
///     world.RunFrames();
///     world.Tap({0, 0});
///     EXPECT_EQ(world.GetColorAt({0, 0}), 0xFFFFFFFF); // as 0xAABBGGRR
class ToolkitWorld : public PackedGame {
public:
    struct Options {
        int api = 3;
        int width = 480, height = 320;
        void (*registerScripts)() = nullptr;                        // the test's own
        std::function<void(const Ref<Transform>& scene)> pack = {}; // adds to the level, and resources
    };
    ToolkitWorld() : ToolkitWorld(Options()) {}
    explicit ToolkitWorld(const Options& options);
    ~ToolkitWorld();

    Ref<UIRoot> root;
    Ref<UIPanel> panel; // on the root's object
    Ref<Camera> camera;
    /// "White", "Red", "Green" and "Blue" are 8 by 8. "Frame" is 16 by 16, white with a red border of 4. "Padded" is 30
    /// by 40 and white, with 2 transparent columns left of it and 1 right of it.
    Ref<UIAtlas> atlas;

    // Without a parent, things go below the root. Each new widget lies on top of those before it.
    Ref<GameObject> AddObject(const Vector2& position = {}, const Ref<GameObject>& parent = nullptr);
    template <class T> Ref<T> Add(const Vector2& position = {}, const Ref<GameObject>& parent = nullptr) {
        return AddObject(position, parent)->template AddComponent<T>();
    }
    template <class T = UIWidget> Ref<T> AddWidget(const Vector2& position = {}, const Vector2& size = {100, 100},
                                                   const Ref<GameObject>& parent = nullptr) {
        const Ref<T> widget = Add<T>(position, parent);
        widget->SetDimensions(int(size.x), int(size.y));
        widget->SetDepth(m_NextDepth++);
        return widget;
    }
    Ref<UISprite> AddSprite(const char* spriteName = "White", const Vector2& position = {},
                            const Vector2& size = {100, 100}, const Ref<GameObject>& parent = nullptr);
    /// With hard edges, and drawn over the panels before it.
    Ref<UIPanel> AddClipPanel(const Vector2& position, const Vector2& size, const Ref<GameObject>& parent = nullptr);

    // Fingers on the machine. Each call runs a frame; Tap runs two.
    int PressFinger(const Vector2& position);
    void MoveFinger(int finger, const Vector2& position);
    void LiftFinger(int finger, bool cancel = false);
    void Tap(const Vector2& position) { LiftFinger(PressFinger(position)); }
    void SetKey(KeyCode key, bool isPressed); // from the next frame on

    uint32_t GetColorAt(const Vector2& position); // the one whose lower left corner lies there; always opaque

private:
    std::unique_ptr<TouchWindow> m_Window;
    Vector2 m_Size;
    int m_NextDepth = 0, m_NextPanelDepth = 1;
};

} // namespace UlmarEngine::Brix
