/*
 * Moves a sprite with the mouse and swaps its picture for that of the carried item. What is
 * carried is kept in statics, apart from the cursor object, so Set and Clear work without a
 * cursor, and the next one picks the picture up in Start. Start also finds the transform and
 * sprite that Update and Show need.
 */
#include "Toolkit/Examples/Inventory/UICursor.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/Input/Input.h"
#include "Toolkit/Core/WholeUnits.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UICursor::Describe(Description<UICursor>& type) {
    type.Class<ScriptBehaviour>("UICursor");
    type.Field("uiCamera", &UICursor::uiCamera);
    type.Method("Awake", &UICursor::Awake);
    type.Method("OnDestroy", &UICursor::OnDestroy);
    type.Method("Start", &UICursor::Start);
    type.Method("Update", &UICursor::Update);
    type.ResetStatics([] {
        instance = nullptr;
        mCarriedAtlas = nullptr;
        mCarriedSprite = nullptr;
    });
}

void UICursor::OnDestroy() {
    // A newer cursor may have taken over in Awake, and its registration must survive the end of
    // the older one.
    if (instance == Ref(this)) instance = nullptr;
}

void UICursor::Start() {
    constexpr int kLeastDepth = 100;
    mTrans = transform();
    mSprite = GetComponentInChildren<UISprite>();
    if (!uiCamera) uiCamera = BrixTools::FindCameraForLayer(gameObject()->layer());
    if (!mSprite) return;
    // The cursor's own picture is saved before a carried one replaces it, or Clear would have
    // nothing to return to.
    mAtlas = mSprite->atlas();
    mSpriteName = mSprite->spriteName();
    if (mSprite->depth() < kLeastDepth) mSprite->SetDepth(kLeastDepth);
    if (mCarriedAtlas) Show(mCarriedAtlas, mCarriedSprite); // was picked up in an earlier level
}

void UICursor::Update() {
    const Vector3 mouse = Input::mousePosition();
    const float width = float(Screen::width()), height = float(Screen::height());
    if (!uiCamera) {
        // Moves the origin from the screen's corner to its middle: on a 1000 by 600 screen the
        // mouse at (700, 300) gives (200, 0).
        mTrans->SetLocalPosition(ToWholeUnits(mouse - Vector3{width, height, 0} * 0.5f));
        return;
    }
    mTrans->SetPosition(
        uiCamera->ViewportToWorldPoint({Mathf::Clamp01(mouse.x / width), Mathf::Clamp01(mouse.y / height), mouse.z}));
    if (uiCamera->orthographic()) mTrans->SetLocalPosition(ToWholeUnits(mTrans->localPosition()));
}

void UICursor::Show(const Ref<UIAtlas>& atlas, const String& sprite) {
    // Before Start there is no sprite, and no mTrans for Update either. A Set made then isn't
    // lost, as Start reads the statics.
    if (!mSprite) return;
    mSprite->SetAtlas(atlas);
    mSprite->SetSpriteName(sprite);
    mSprite->MakePixelPerfect();
    Update();
}

void UICursor::Set(const Ref<UIAtlas>& atlas, const String& sprite) {
    mCarriedAtlas = atlas;
    mCarriedSprite = sprite;
    if (instance) instance->Show(atlas, sprite);
}

void UICursor::Clear() {
    // The null atlas alone marks that nothing is carried, so the old sprite name may stay.
    mCarriedAtlas = nullptr;
    if (instance) instance->Show(instance->mAtlas, instance->mSpriteName);
}

} // namespace UlmarEngine::Brix
