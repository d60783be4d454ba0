#pragma once
#include "Packer/Authoring.h"
#include "ScriptApi/Graphics/Canvas.h"
#include "ScriptApi/Graphics/Sprite.h"
#include "ScriptApi/Object/RectTransform.h"

// Canvases and their elements, while a game is packed:
//
//     Ref<RectTransform> screen = PlaceCanvas(scene, "Menu", RenderMode::ScreenSpaceOverlay);
//     Ref<RectTransform> panel = PlaceRect(screen, "Panel", RectPlace::Pinned({1, 1}, {-10, -10}, {200, 80}));
//     panel->gameObject()->AddComponent<UI::Image>()->SetSprite(PackSlicedSprite(texture, {8, 8, 8, 8}));

/// The five values of a RectTransform.
struct RectPlace {
    using Vector2 = UlmarEngine::Vector2;
    Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, anchoredPosition{}, sizeDelta{100, 100}, pivot{0.5f, 0.5f};

    /// Of a fixed size, held to a point of its parent by its own same point: (0, 1) is the upper left of both.
    static RectPlace Pinned(Vector2 point, Vector2 offset, Vector2 size) { return {point, point, offset, size, point}; }
    /// As large as its parent, but for margins.
    static RectPlace Inset(float left, float bottom, float right, float top) {
        return {{0, 0}, {1, 1}, Vector2{left - right, bottom - top} / 2, -Vector2{left + right, bottom + top}};
    }
    static RectPlace Inset(float margin = 0) { return Inset(margin, margin, margin, margin); }
};

/// A new game object with a RectTransform, on its parent's layer.
Script::Ref<UlmarEngine::RectTransform> PlaceRect(const Script::Ref<UlmarEngine::Transform>& parent, const char* name,
                                                  const RectPlace& place = {});

/// With a raycaster, so that its graphics can be touched. More of the canvas's stored fields may be given: "m_Camera".
Script::Ref<UlmarEngine::RectTransform> PlaceCanvas(const Script::Ref<UlmarEngine::Transform>& parent, const char* name,
                                                    UlmarEngine::RenderMode mode, const StoredFields& fields = {});

/// What a level needs once for its canvases to answer: an event system, with modules for fingers and for a desk.
Script::Ref<UlmarEngine::Transform> PlaceEventSystem(const Script::Ref<UlmarEngine::Transform>& parent);

/// A sprite of all of a texture. The border, which doesn't stretch, is left, bottom, right and top in pixels.
Script::Ref<UlmarEngine::Sprite> PackSlicedSprite(const Script::Ref<UlmarEngine::Texture2D>& texture,
                                                  const UlmarEngine::Vector4& border, float pixelsPerUnit = 100);
