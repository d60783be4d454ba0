/*
 * Moves items between slots by way of one static dragged item, and shows the item that a slot
 * holds. Clicks and drags end in Replace, which a derived class implements; what it returns
 * becomes the dragged item, so an item is either in a slot or on the cursor. The picture isn't
 * touched there: Update notices that observedItem() has changed and refreshes the widgets.
 */
#include "Toolkit/Examples/Inventory/UIItemSlot.h"
#include "ScriptApi/Media/AudioClip.h"
#include "ScriptCore/Format.h"
#include "Toolkit/Controls/UITooltip.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Examples/Inventory/UICursor.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Text/BrixText.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIItemSlot::Describe(Description<UIItemSlot>& type) {
    type.Class<ScriptBehaviour>("UIItemSlot");
    type.Field("icon", &UIItemSlot::icon);
    type.Field("background", &UIItemSlot::background);
    type.Field("label", &UIItemSlot::label);
    type.Field("grabSound", &UIItemSlot::grabSound);
    type.Field("placeSound", &UIItemSlot::placeSound);
    type.Field("errorSound", &UIItemSlot::errorSound);
    type.Method("OnClick", &UIItemSlot::OnClick);
    type.Method("OnDrag", &UIItemSlot::OnDrag);
    type.Method("OnDrop", &UIItemSlot::OnDrop);
    type.Method("OnTooltip", &UIItemSlot::OnTooltip);
    type.Method("Update", &UIItemSlot::Update);
    type.ResetStatics([] { mDraggedItem = nullptr; });
}

void UIItemSlot::OnClick() {
    if (mDraggedItem)
        OnDrop();
    else if (mItem)
        PickUp();
}

void UIItemSlot::OnDrag() {
    // Only the start of a drag lifts the item; later drag events find mDraggedItem set and stop
    // here.
    if (mDraggedItem || !mItem) return;
    CurrentPointer::SetClickNotification(UICamera::ClickNotification::BasedOnDelta);
    PickUp();
}

void UIItemSlot::PickUp() {
    mDraggedItem = Replace(nullptr);
    if (mDraggedItem) BrixTools::PlaySound(grabSound);
    UpdateCursor();
}

void UIItemSlot::OnDrop() {
    if (!mDraggedItem && mItem) return; // a finger that has slipped here from elsewhere lifts nothing
    const Ref<InvGameItem> returned = Replace(mDraggedItem);
    // Getting the same item back means that it was refused, and it stays on the cursor. A
    // different item was swapped out and is carried next; null means that the slot was empty.
    if (returned == mDraggedItem)
        BrixTools::PlaySound(errorSound);
    else
        BrixTools::PlaySound(returned ? grabSound : placeSound);
    mDraggedItem = returned;
    UpdateCursor();
}

void UIItemSlot::UpdateCursor() {
    // An item whose design can't be found shows the plain cursor, though it is still being
    // dragged.
    if (const Ref<InvBaseItem> design = mDraggedItem ? mDraggedItem->baseItem() : nullptr)
        UICursor::Set(design->iconAtlas, design->iconName);
    else
        UICursor::Clear();
}

void UIItemSlot::Update() {
    const Ref<InvGameItem> item = observedItem();
    // Compares references, so a change of quality or level inside the same item is not shown. A
    // slot that starts out empty leaves its widgets as they were set up.
    if (item == mItem) return;
    mItem = item;
    const Ref<InvBaseItem> design = item ? item->baseItem() : nullptr;

    if (label) {
        // The label's own text is read just once, before the first item name overwrites it.
        if (!std::exchange(mHasText, true)) mText = label->text();
        label->SetText(design ? item->name() : mText);
    }
    if (icon && design && design->iconAtlas) {
        icon->SetAtlas(design->iconAtlas);
        icon->SetSpriteName(design->iconName);
        icon->SetEnabled(true);
        icon->MakePixelPerfect();
    } else if (icon) {
        icon->SetEnabled(false);
    }
    if (background) background->SetColor(item ? item->color() : Color::white());
}

// The item must have a design, which OnTooltip checks first.
static String MakeItemTooltip(InvGameItem& item) {
    const Ref<InvBaseItem> design = item.baseItem();
    String text = Format("[{0}]{1}[-]\n", BrixText::EncodeColor(item.color()), item.name());
    text += Format("[AFAFAF]Level {0} {1}", item.itemLevel, design->slot);
    for (const InvStat& stat : item.CalculateStats()) {
        // Bonuses and penalties that cancel out leave a 0 in the list.
        if (stat.amount == 0) continue;
        // A negative number brings its own minus sign, so only the bonus needs a written plus: 5
        // percent gives "+5%", and -5 gives "-5".
        const char* const prefix = stat.amount < 0 ? "[FF0000]" : "[00FF00]+";
        const char* const unit = stat.modifier == InvStat::Modifier::Percent ? "%" : "";
        text += Format("\n{0}{1}{2} {3}[-]", prefix, stat.amount, unit, stat.id);
    }
    if (!String::IsNullOrEmpty(design->description)) text += "\n[FF9900]" + design->description;
    return text;
}

void UIItemSlot::OnTooltip(bool show) {
    if (show && mItem && mItem->baseItem())
        UITooltip::Show(MakeItemTooltip(*mItem));
    else
        UITooltip::Hide();
}

} // namespace UlmarEngine::Brix
