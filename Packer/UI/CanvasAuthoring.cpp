/*
 * Builds the canvas objects of a game while it is packed: rectangles, canvases, an event system
 * and nine-slice sprites. PlaceRect and MakeRectPrefab differ in where the game object comes from,
 * and both end in AddRect, which copies a RectPlace onto a new RectTransform. PlaceCanvas starts
 * from PlaceRect and adds components to its object. The sprite function that takes a path loads
 * the picture, then continues in the one that takes a texture.
 */
#include "Packer/UI/CanvasAuthoring.h"
#include "Packer/PackPicture.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Sprites/Sprite.h"
#include "Runtime/Textures/Texture2D.h"
#include "ScriptApi/EventSystems/StandaloneInputModule.h"
#include "ScriptApi/EventSystems/TouchInputModule.h"
#include "ScriptApi/UI/GraphicRaycaster.h"

using Script::Ref;
using UlmarEngine::RectTransform;

static Ref<RectTransform> AddRect(const Ref<UlmarEngine::GameObject>& to, const RectPlace& place) {
    const auto rect = to->AddComponent<RectTransform>();
    rect->SetAnchorMin(place.anchorMin);
    rect->SetAnchorMax(place.anchorMax);
    rect->SetPivot(place.pivot);
    // Added to the distance between the anchors: RectPlace::Inset(10) in a parent 800 wide stores
    // -20 here, which leaves a width of 780. With both anchors at one point it is the size itself.
    rect->SetSizeDelta(place.sizeDelta);
    rect->SetAnchoredPosition(place.anchoredPosition);
    return rect;
}

Ref<RectTransform> PlaceRect(const Ref<UlmarEngine::Transform>& parent, const char* name, const RectPlace& place) {
    const Ref<UlmarEngine::GameObject> object = Place(parent, name)->gameObject();
    // Without a parent there is no layer to take over, so the object keeps the one that Place gave
    // it.
    if (parent) object->SetLayer(parent->gameObject()->layer());
    return AddRect(object, place);
}

Ref<RectTransform> MakeRectPrefab(const char* name, const RectPlace& place) {
    return AddRect(MakePrefab(name)->gameObject(), place);
}

Ref<RectTransform> PlaceCanvas(const Ref<UlmarEngine::Transform>& parent, const char* name,
                               UlmarEngine::RenderMode mode, const StoredFields& fields) {
    const Ref<RectTransform> rect = PlaceRect(parent, name);
    // The mode is given with the new component, and the caller's fields are set after it.
    SetFields(AddComponent(rect, "Canvas", {{"m_RenderMode", mode}}), fields);
    rect->gameObject()->AddComponent<UlmarEngine::UI::GraphicRaycaster>();
    return rect;
}

Ref<UlmarEngine::Transform> PlaceEventSystem(const Ref<UlmarEngine::Transform>& parent) {
    const Ref<UlmarEngine::Transform> place = Place(parent, "Event system");
    // The module for mouse and keyboard comes first: a window's mouse also counts as a finger, but only this module
    // handles the wheel and the keys.
    const auto keys = place->gameObject()->AddComponent<UlmarEngine::EventSystems::StandaloneInputModule>();
    keys->SetInputActionsPerSecond(5); // a short press lasts up to 0.2 s, and shall move the selection only once
    place->gameObject()->AddComponent<UlmarEngine::EventSystems::TouchInputModule>();
    return place;
}

Ref<UlmarEngine::Sprite> PackSlicedSprite(const Ref<UlmarEngine::Texture2D>& texture,
                                          const UlmarEngine::Vector4& border, float pixelsPerUnit) {
    const Rectf whole{0, 0, float(texture->width()), float(texture->height())};
    auto* sprite = CreateObjectAsleep<Sprite>();
    // The sprite is created asleep so that its texture, rectangle and border are in place before
    // AwakeAfterLoad runs. The border cuts the whole texture: {8, 8, 8, 8} on 32 by 32 pixels
    // leaves a middle of 16 by 16.
    sprite->Initialize(Unwrap<Texture2D>(&*texture), whole, {0.5f, 0.5f}, pixelsPerUnit, 0, SpriteMeshType::FullRect,
                       ToEngine(border));
    sprite->AwakeAfterLoad(kAwakeCreated);
    return Wrap<UlmarEngine::Sprite>(sprite);
}

Ref<UlmarEngine::Sprite> PackSlicedSprite(const std::string& path, const UlmarEngine::Vector4& border,
                                          float pixelsPerUnit) {
    constexpr bool kHasMipmaps = false; // they would blur a border that is squeezed along its edge
    return PackSlicedSprite(PackPictureFile(path, kHasMipmaps), border, pixelsPerUnit);
}
