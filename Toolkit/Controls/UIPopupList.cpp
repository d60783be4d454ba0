/*
 * Holds the picked item of a drop-down control and answers its input: arrow keys move the
 * highlight, a press on a row or a click on the open control picks, and a cancel key or a lost
 * selection closes. A pick goes through SetValue to TriggerCallbacks, which Start also calls for
 * the first value, and a localised list after a change of language. The statics current, mChild
 * and mFadeOutComplete are shared by the lists, so OnNavigate and OnKey compare current with this
 * list before they act. OnEnable moves the settings of older scenes into the present fields. The
 * highlight methods work on the widgets that Show creates and CloseSelf lets go.
 */
#include "Toolkit/Controls/UIPopupList.h"
#include "ScriptApi/Media/AudioClip.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Time.h"
#include "ScriptCore/ScopedFlag.h"
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Events/UIEventListener.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Localization/Localization.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Text/UIFont.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Triggers/UIPlaySound.h"
#include "Toolkit/Tweens/LegacyMessage.h"
#include "Toolkit/Tweens/TweenPosition.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIPopupList::Describe(Description<UIPopupList>& type) {
    type.Class<UIWidgetContainer>("UIPopupList");
    type.Field("atlas", &UIPopupList::atlas);
    type.Field("bitmapFont", &UIPopupList::bitmapFont);
    type.Field("trueTypeFont", &UIPopupList::trueTypeFont);
    type.Field("fontSize", &UIPopupList::fontSize);
    type.Field("fontStyle", &UIPopupList::fontStyle);
    type.Field("backgroundSprite", &UIPopupList::backgroundSprite);
    type.Field("highlightSprite", &UIPopupList::highlightSprite);
    type.Field("position", &UIPopupList::position);
    type.Field("alignment", &UIPopupList::alignment);
    type.Field("items", &UIPopupList::items);
    type.Field("padding", &UIPopupList::padding);
    type.Field("textColor", &UIPopupList::textColor);
    type.Field("backgroundColor", &UIPopupList::backgroundColor);
    type.Field("highlightColor", &UIPopupList::highlightColor);
    type.Field("isAnimated", &UIPopupList::isAnimated);
    type.Field("isLocalized", &UIPopupList::isLocalized);
    type.Field("separatePanel", &UIPopupList::separatePanel);
    type.Field("openOn", &UIPopupList::openOn);
    type.Field("onChange", &UIPopupList::onChange);
    type.Field("source", &UIPopupList::source);
    type.Field("eventReceiver", &UIPopupList::eventReceiver, SerializeField());
    type.Field("functionName", &UIPopupList::functionName, SerializeField());
    type.Field("textScale", &UIPopupList::textScale, SerializeField());
    type.Field("font", &UIPopupList::font, SerializeField());
    type.Field("textLabel", &UIPopupList::textLabel, SerializeField());
    type.Property("value", &UIPopupList::value, &UIPopupList::SetValue);
    type.Property("selection", &UIPopupList::selection, &UIPopupList::SetSelection);
    type.Property("data", &UIPopupList::data);
    type.Method("Show", &UIPopupList::Show);
    type.Method("CloseSelf", &UIPopupList::CloseSelf);
    type.Method("Clear", &UIPopupList::Clear);
    type.Method("OnEnable", &UIPopupList::OnEnable);
    type.Method("OnDisable", &UIPopupList::OnDisable);
    type.Method("OnValidate", &UIPopupList::OnValidate);
    type.Method("Start", &UIPopupList::Start);
    type.Method("OnLocalize", &UIPopupList::OnLocalize);
    type.Method("OnNavigate", &UIPopupList::OnNavigate);
    type.Method("OnKey", &UIPopupList::OnKey);
    type.Method("OnSelect", &UIPopupList::OnSelect);
    type.Method("OnClick", &UIPopupList::OnClick);
    type.Method("OnDoubleClick", &UIPopupList::OnDoubleClick);
    // These statics belong to the lists together. A closing time kept from an earlier run could
    // lie ahead of a clock that has started anew.
    type.ResetStatics([] {
        current = nullptr;
        mChild = nullptr;
        mFadeOutComplete = 0;
    });
}

// A list is also current while its handlers run, so current alone doesn't prove that a drop-down
// exists.
bool UIPopupList::isOpen() { return current && (mChild || Time::unscaledTime() < mFadeOutComplete); }
bool UIPopupList::isColliderEnabled() const { return UICamera::HasCollider(gameObject()); }

// --- The value

void UIPopupList::SetValue(const String& value) {
    // Set before the handlers run, because they read it through value(). Null clears the selection
    // silently, while an empty string is still announced.
    mSelectedItem = value;
    if (value != nullptr) TriggerCallbacks();
}

Value UIPopupList::data() const {
    // An item without an entry in itemData, and a selection that is no longer among the items,
    // both give an empty Value.
    const int index = items.IndexOf(mSelectedItem);
    return index >= 0 && index < itemData.Count() ? itemData[index] : Value();
}

void UIPopupList::TriggerCallbacks() {
    // A handler that sets the value again still changes mSelectedItem, but doesn't start a second
    // round of calls. Without this, two handlers that correct each other's value could recurse
    // endlessly.
    if (mExecuting) return;
    if (isLocalized) mLanguage = Localization::language();
    const ScopedFlag executing(mExecuting);
    const Ref<GameObject> dropDown = mChild;
    Ref<UIPopupList> owner; // the list that was current after the handlers
    {
        const CurrentScope scope(current, this);
        // The handler gets a copy, since its parameter is a reference and it may change
        // mSelectedItem while it runs.
        if (mLegacyEvent != nullptr) mLegacyEvent(String(mSelectedItem));
        if (EventDelegate::IsValid(onChange))
            EventDelegate::Execute(onChange);
        else
            SendLegacyMessage(eventReceiver, functionName, mSelectedItem);
        // Must be read inside the scope, which puts the former current back when it ends.
        owner = current;
    }
    // A handler has opened or closed a drop-down. Only the current list can close it, so the handler's choice stays.
    if (mChild != dropDown) current = owner;
}

void UIPopupList::OnLocalize() {
    if (isLocalized) TriggerCallbacks();
}

// --- Items

void UIPopupList::Clear() {
    items.Clear();
    itemData.Clear();
}

void UIPopupList::AddItem(const String& text, const Value& data) {
    const Value kept = data; // copied, since it may be an entry of itemData
    // Fills the gap left by items that came without data, so that the new pair shares one index.
    // With three stored items and no data, itemData first grows to 3, and then both lists to 4.
    if (itemData.size() < items.size()) itemData.resize(items.size());
    items.Add(text);
    itemData.Add(kept);
}

void UIPopupList::RemoveItem(const String& text) { RemoveItemAt(items.IndexOf(text)); }
void UIPopupList::RemoveItemByData(const Value& data) { RemoveItemAt(itemData.IndexOf(data)); }

// Takes the index from either list; -1, for an entry that wasn't found, changes nothing. Each list
// is checked by itself, since itemData may end before the index.
void UIPopupList::RemoveItemAt(int index) {
    if (index < 0) return;
    if (index < items.Count()) items.RemoveAt(index);
    if (index < itemData.Count()) itemData.RemoveAt(index);
}

// --- Fonts, and the settings of older scenes

int UIPopupList::activeFontSize() const { return trueTypeFont || !bitmapFont ? fontSize : bitmapFont->defaultSize(); }

// Multiplied by activeFontSize, this gives fontSize for both kinds of font. A bitmap font with a
// default size of 32 and a fontSize of 16 gives 32 * 0.5 = 16.
float UIPopupList::activeFontScale() const {
    return trueTypeFont || !bitmapFont ? 1 : float(fontSize) / float(bitmapFont->defaultSize());
}

Ref<Object> UIPopupList::ambigiousFont() const {
    if (trueTypeFont) return trueTypeFont;
    return bitmapFont ? bitmapFont : font;
}

void UIPopupList::SetAmbigiousFont(const Ref<Object>& either) {
    // An object of neither kind leaves the present fonts in place.
    if (!either.As<Font>() && !either.As<UIFont>()) return;
    // One of these two casts yields null, so choosing one kind of font drops the other.
    trueTypeFont = either.As<Font>();
    bitmapFont = either.As<UIFont>();
    font = nullptr;
}

void UIPopupList::OnEnable() {
    if (EventDelegate::IsValid(onChange)) {
        eventReceiver = nullptr;
        functionName = nullptr;
    }
    // The order of the steps from here matters: the old font must be in its new field before
    // textScale is converted, and a dynamic bitmap font may be swapped for its TrueType font only
    // after its default size has been read.
    if (font && font->isDynamic()) {
        trueTypeFont = font->dynamicFont();
        fontStyle = font->dynamicFontStyle();
        mUseDynamicFont = true;
    } else if (font && !bitmapFont) {
        bitmapFont = font;
        mUseDynamicFont = false;
    }
    font = nullptr;
    if (textScale != 0) {
        // The old scale was relative to the font: a default size of 20 and a scale of 1.5 become a
        // fontSize of 30. Zero then marks the scale as converted, so a later enabling leaves
        // fontSize alone.
        fontSize = bitmapFont ? Mathf::RoundToInt(float(bitmapFont->defaultSize()) * textScale) : kDefaultFontSize;
        textScale = 0;
    }
    if (!trueTypeFont && bitmapFont && bitmapFont->isDynamic())
        trueTypeFont = std::exchange(bitmapFont, nullptr)->dynamicFont();
    // The language may have changed while the list was disabled.
    if (isLocalized && mLanguage != nullptr && mLanguage != Localization::language()) TriggerCallbacks();
}

/// Keeps one font after an editor's change. Of two kinds, the one that wasn't in use has just been chosen.
void UIPopupList::OnValidate() {
    const Ref<UIFont> chosen = std::exchange(bitmapFont, nullptr);
    // If a bitmap font was in use and a TrueType font is now set as well, the TrueType font is the
    // new choice and the bitmap font stays cleared. In the opposite case the code below lets the
    // bitmap font win.
    if (!chosen || (trueTypeFont && !mUseDynamicFont)) {
        mUseDynamicFont = true;
        return;
    }
    mUseDynamicFont = chosen->isDynamic();
    if (mUseDynamicFont) {
        trueTypeFont = chosen->dynamicFont();
        fontStyle = chosen->dynamicFontStyle();
        fontSize = chosen->defaultSize();
    } else {
        trueTypeFont = nullptr;
        bitmapFont = chosen;
    }
}

void UIPopupList::Start() {
    // Has to precede the first TriggerCallbacks, or the label wouldn't receive the initial value.
    if (textLabel) EventDelegate::Add(onChange, {&*textLabel, &UILabel::SetCurrentSelection});
    textLabel = nullptr;
    if (!Application::isPlaying()) return;
    if (String::IsNullOrEmpty(mSelectedItem) && !items.empty()) mSelectedItem = items[0];
    if (!String::IsNullOrEmpty(mSelectedItem)) TriggerCallbacks();
}

// --- The highlight

void UIPopupList::Highlight(const Ref<UILabel>& lbl, bool instant) {
    constexpr float kMoveSeconds = 0.1f;
    if (!mHighlight) return;
    mHighlightedLabel = lbl;
    // The label is remembered even without a sprite, because the arrow keys and OnClick go by
    // mHighlightedLabel.
    if (!mHighlight->GetAtlasSprite()) return;
    if (instant || !isAnimated) {
        mHighlight->transform()->SetLocalPosition(GetHighlightPosition());
        return;
    }
    TweenPosition::Begin(mHighlight->gameObject(), kMoveSeconds, GetHighlightPosition())->method =
        UITweener::Method::EaseOut;
    // One coroutine serves successive highlights: while it runs, a further call just begins the
    // tween towards the new label.
    if (!std::exchange(mTweening, true)) StartCoroutine(UpdateTweenPosition());
}

Vector3 UIPopupList::GetHighlightPosition() {
    const Ref<UISpriteData> sprite = mHighlight ? mHighlight->GetAtlasSprite() : nullptr;
    if (!sprite || !mHighlightedLabel) return {};
    const float unit = mHighlight->pixelSize();
    return mHighlightedLabel->transform()->localPosition() +
           Vector3{-unit * float(sprite->borderLeft), unit * float(sprite->borderTop), 1};
}

/// Follows the highlighted label, which may still be moving.
Coroutine UIPopupList::UpdateTweenPosition() {
    Ref<TweenPosition> tween;
    if (mHighlight && mHighlightedLabel) tween = mHighlight->GetComponent<TweenPosition>();
    while (tween && tween->enabled() && mHighlight) {
        tween->to = GetHighlightPosition();
        co_yield nullptr;
    }
    mTweening = false;
}

// --- Events

void UIPopupList::OnItemHover(const Ref<GameObject>& go, bool isOver) {
    if (isOver) Highlight(go->GetComponent<UILabel>(), false);
}

void UIPopupList::OnItemPress(const Ref<GameObject>& go, bool isPressed) {
    if (!isPressed) return;
    const Array<Ref<UIPlaySound>> sounds = GetComponents<UIPlaySound>();
    Highlight(go->GetComponent<UILabel>(), true);
    // The parameter holds the item itself, whereas the label may show its translation.
    const Value item = UIEventListener::Get(go)->parameter;
    SetValue(item.Is<String>() ? item.Get<String>() : String());
    for (const Ref<UIPlaySound>& sound : sounds)
        if (sound->trigger == UIPlaySound::Trigger::OnClick) BrixTools::PlaySound(sound->audioClip, sound->volume);
    // Does nothing if a handler has already closed the drop-down or opened that of another list,
    // since this list is then no longer current.
    CloseSelf();
}

void UIPopupList::OnNavigate(KeyCode key) {
    if (!enabled() || current != Ref(this)) return;
    if (key != KeyCode::DownArrow && key != KeyCode::UpArrow) return;
    // Without a highlighted label the search gives -1, which counts as row 0, so Down goes to row
    // 1. The ends don't wrap: with three rows, Down on row 2 gives 3 and is ignored.
    const int next = Mathf::Max(mLabelList.IndexOf(mHighlightedLabel), 0) + (key == KeyCode::DownArrow ? 1 : -1);
    if (next >= 0 && next < mLabelList.Count()) Highlight(mLabelList[next], false);
}

void UIPopupList::OnKey(KeyCode key) {
    if (!enabled() || current != Ref(this) || !UICamera::current) return;
    if (key == UICamera::current->cancelKey0 || key == UICamera::current->cancelKey1) OnSelect(false);
}

void UIPopupList::OnClick() {
    // Without this, a click in the frame of opening would pick the highlighted row at once.
    if (mOpenFrame == Time::frameCount()) return;
    if (mChild) {
        if (mHighlightedLabel) OnItemPress(mHighlightedLabel->gameObject(), true);
    } else if (openOn == OpenOn::ClickOrTap || (openOn == OpenOn::RightClick && CurrentPointer::IsRightButton())) {
        Show();
    }
}

void UIPopupList::OnDoubleClick() {
    if (openOn == OpenOn::DoubleClick) Show();
}

void UIPopupList::OnSelect(bool isSelected) {
    if (!isSelected) CloseSelf();
}

void UIPopupList::OnDisable() {
    CloseSelf();
    mTweening = false; // deactivating the game object ends the coroutine
}

} // namespace UlmarEngine::Brix
