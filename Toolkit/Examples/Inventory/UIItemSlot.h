#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Examples/Inventory/InvGameItem.h"
namespace UlmarEngine {
class AudioClip;
}

namespace UlmarEngine::Brix {

class UILabel;
class UISprite;
class UIWidget;

/// Shows one item, with a tooltip. A click or a drag takes it onto the cursor; a click or a drop puts the cursor's item
/// here. A derived class says where the item is kept.
class UIItemSlot : public ScriptBehaviour {
public:
    static void Describe(Description<UIItemSlot>& type);

    Ref<UISprite> icon;
    Ref<UIWidget> background; ///< takes the colour of the item's quality
    Ref<UILabel> label;       ///< shows its own text while the slot is empty
    Ref<AudioClip> grabSound, placeSound, errorSound;

protected:
    virtual Ref<InvGameItem> observedItem() = 0;
    /// Returns the previous item, or the given one if it was refused.
    virtual Ref<InvGameItem> Replace(const Ref<InvGameItem>& item) = 0;

private:
    void OnClick();
    void OnDrag();
    void OnDrop();
    void OnTooltip(bool show);
    void Update();
    void PickUp();
    static void UpdateCursor();

    static inline Ref<InvGameItem> mDraggedItem; ///< the item on the cursor
    Ref<InvGameItem> mItem;                      ///< the item that is shown
    String mText;                                ///< the label's text for an empty slot
    bool mHasText = false;
};

} // namespace UlmarEngine::Brix
