#pragma once
#include "Packer/Authoring.h"
#include "ScriptApi/Graphics/Canvas.h"
#include "ScriptApi/Graphics/Sprite.h"
#include "ScriptApi/Object/RectTransform.h"

// Creates canvases and their elements while a game is packed:
//
//     Ref<RectTransform> screen = PlaceCanvas(scene, "Menu", RenderMode::ScreenSpaceOverlay);
//     Ref<RectTransform> panel = PlaceRect(screen, "Panel", RectPlace::Pinned({1, 1}, {-10, -10}, {200, 80}));
//     panel->gameObject()->AddComponent<UI::Image>()->SetSprite(PackSlicedSprite("Art/Panel.png", {8, 8, 8, 8}));

/// The five values of a RectTransform.
struct RectPlace {
    using Vector2 = UlmarEngine::Vector2;
    Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, anchoredPosition{}, sizeDelta{100, 100}, pivot{0.5f, 0.5f};

    /// A rectangle of fixed size that is pinned to a corner, edge or the centre of its parent. `point` is a fraction of
    /// both rectangles: (0, 1) keeps their upper left corners together, apart from the offset. It is also the pivot,
    /// from which local points are measured.
    static RectPlace Pinned(Vector2 point, Vector2 offset, Vector2 size) {
        return {.anchorMin = point, .anchorMax = point, .anchoredPosition = offset, .sizeDelta = size, .pivot = point};
    }
    /// A rectangle that fills its parent except for margins.
    static RectPlace Inset(float left, float bottom, float right, float top) {
        return {.anchorMin = {0, 0},
                .anchorMax = {1, 1},
                .anchoredPosition = Vector2{left - right, bottom - top} / 2,
                .sizeDelta = -Vector2{left + right, bottom + top}};
    }
    static RectPlace Inset(float margin = 0) { return Inset(margin, margin, margin, margin); }
};

/// Creates a game object with a RectTransform, on its parent's layer.
Script::Ref<UlmarEngine::RectTransform> PlaceRect(const Script::Ref<UlmarEngine::Transform>& parent, const char* name,
                                                  const RectPlace& place = {});

/// Creates a prefab with a RectTransform, such as a row that scripts add to a list.
Script::Ref<UlmarEngine::RectTransform> MakeRectPrefab(const char* name, const RectPlace& place = {});

/// Creates a canvas with a raycaster, so that its graphics can be touched. `fields` sets more of the canvas's stored
/// fields, such as "m_Camera".
Script::Ref<UlmarEngine::RectTransform> PlaceCanvas(const Script::Ref<UlmarEngine::Transform>& parent, const char* name,
                                                    UlmarEngine::RenderMode mode, const StoredFields& fields = {});

/// Creates the event system that canvases need for input, once a level. It has input modules for touch and for mouse
/// and keyboard.
Script::Ref<UlmarEngine::Transform> PlaceEventSystem(const Script::Ref<UlmarEngine::Transform>& parent);

/// Creates a nine-slice sprite from a whole texture, which has no mipmaps, or small buttons get notches in their rims.
/// The border is left, bottom, right and top, in pixels.
Script::Ref<UlmarEngine::Sprite> PackSlicedSprite(const Script::Ref<UlmarEngine::Texture2D>& texture,
                                                  const UlmarEngine::Vector4& border, float pixelsPerUnit = 100);
/// The same from a PNG or JPEG file.
Script::Ref<UlmarEngine::Sprite> PackSlicedSprite(const std::string& path, const UlmarEngine::Vector4& border = {},
                                                  float pixelsPerUnit = 100);
