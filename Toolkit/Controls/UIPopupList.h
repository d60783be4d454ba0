#pragma once
#include "ScriptApi/Graphics/Font.h"
#include "ScriptApi/Input/KeyCode.h"
#include "ScriptApi/Math/Bounds.h"
#include "ScriptApi/Math/Color.h"
#include "Toolkit/Controls/UIWidgetContainer.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Text/BrixText.h"

namespace UlmarEngine::Brix {

class EventDelegate;
class UIAtlas;
class UIFont;
class UILabel;
class UIPanel;
class UISprite;
class UIWidget;

using LegacyEvent = Delegate<void(const String& val)>;

/// A control with a drop-down list, which consists of a background, a highlight and a label for each item. The picked
/// item becomes the value. Only one drop-down is open at a time; it closes when another object is selected.
class UIPopupList : public UIWidgetContainer {
public:
    static void Describe(Description<UIPopupList>& type);

    enum class Position { Auto, Above, Below }; ///< Auto opens towards the middle of the screen
    enum class OpenOn { ClickOrTap, RightClick, DoubleClick, Manual };

    static inline Ref<UIPopupList> current; ///< the open list, or the one whose handlers are running
    static bool isOpen();
    static constexpr int kDefaultFontSize = 16;

    // Show needs an atlas, a font and items.
    Ref<UIAtlas> atlas;
    Ref<UIFont> bitmapFont;
    Ref<Font> trueTypeFont; ///< preferred to the bitmap font
    int fontSize = kDefaultFontSize;
    FontStyle fontStyle = FontStyle::Normal;
    String backgroundSprite, highlightSprite;
    Position position = Position::Auto;
    BrixText::Alignment alignment = BrixText::Alignment::Left;
    List<String> items;
    List<Value> itemData; ///< parallel to the items; not stored, so it may be shorter
    Vector2 padding{4, 4};
    Color textColor = Color::white();
    Color backgroundColor = Color::white();
    Color highlightColor{225 / 255.0f, 200 / 255.0f, 150 / 255.0f};
    bool isAnimated = true;
    bool isLocalized = false;  ///< the items are localization keys
    bool separatePanel = true; ///< draws the drop-down above everything else
    OpenOn openOn = OpenOn::ClickOrTap;
    List<Ref<EventDelegate>> onChange;
    Ref<GameObject> source; ///< the object that was selected when the list last opened

    virtual String value() const { return mSelectedItem; }
    virtual void SetValue(const String& value); ///< calls the handlers, unless the value is null
    String selection() const { return value(); }
    void SetSelection(const String& value) { SetValue(value); }
    virtual Value data() const; ///< the data of the first item that has the selected text

    // These change neither the value nor an open drop-down.
    virtual void Clear();
    virtual void AddItem(const String& text) { AddItem(text, nullptr); }
    virtual void AddItem(const String& text, const Value& data);
    virtual void RemoveItem(const String& text);
    virtual void RemoveItemByData(const Value& data);

    virtual void Show();
    virtual void CloseSelf();
    static void Close(); ///< closes the open drop-down

    bool isColliderEnabled() const;
    Ref<Object> ambigiousFont() const; ///< the TrueType font or the bitmap font
    void SetAmbigiousFont(const Ref<Object>& font);
    LegacyEvent onSelectionChange() const { return mLegacyEvent; }
    void SetOnSelectionChange(const LegacyEvent& callback) { mLegacyEvent = callback; }

protected:
    void TriggerCallbacks();
    virtual void OnEnable();
    virtual void OnValidate();
    virtual void Start();
    virtual void OnLocalize();
    virtual void Highlight(const Ref<UILabel>& lbl, bool instant);
    virtual Vector3 GetHighlightPosition();
    virtual Coroutine UpdateTweenPosition();
    virtual void OnItemHover(const Ref<GameObject>& go, bool isOver);
    virtual void OnItemPress(const Ref<GameObject>& go, bool isPressed);
    virtual void OnNavigate(KeyCode key);
    virtual void OnKey(KeyCode key);
    virtual void OnDisable();
    virtual void OnSelect(bool isSelected);
    virtual void AnimateColor(const Ref<UIWidget>& widget);
    virtual void AnimatePosition(const Ref<UIWidget>& widget, bool placeAbove, float bottom);
    virtual void AnimateScale(const Ref<UIWidget>& widget, bool placeAbove, float bottom);
    virtual void OnClick();
    virtual void OnDoubleClick();

    static constexpr float animSpeed = 0.15f; ///< the duration of opening and closing, in seconds
    static inline Ref<GameObject> mChild;     ///< the open drop-down
    static inline float mFadeOutComplete = 0; ///< when the last drop-down has faded out, in unscaled time

    String mSelectedItem;
    Ref<UIPanel> mPanel;
    Ref<UISprite> mBackground, mHighlight;
    Ref<UILabel> mHighlightedLabel;
    List<Ref<UILabel>> mLabelList;
    float mBgBorder = 0;        ///< the height of the background's bottom border
    Ref<GameObject> mSelection; ///< the drop-down closes when this is no longer selected
    int mOpenFrame = 0;
    bool mExecuting = false;
    bool mUseDynamicFont = false;
    bool mTweening = false; ///< UpdateTweenPosition is running

private:
    bool isValid() const { return bitmapFont || trueTypeFont; }
    int activeFontSize() const;
    float activeFontScale() const;
    void RemoveItemAt(int index);

    // Opening and closing, in UIPopupListDropDown.cpp.
    float GetLabelHeight() const;
    float GetSideMargin() const;
    void CreateDropDown(const Vector3& localPosition);
    Bounds GetAnchorBox();
    Ref<UISprite> AddDropDownSprite(const String& name, int depth, const Color& color);
    Vector2 AddLabels(int depth);
    void FitToLabels(float labelWidth, float bottom);
    bool OpensAbove(const Bounds& anchor) const;
    void AnimateOpening(bool placeAbove, float bottom);
    void Animate(const Ref<UIWidget>& widget, bool placeAbove, float bottom);
    void PlaceDropDown(const Bounds& anchor, bool placeAbove);
    Coroutine CloseIfUnselected();
    void StopWatchingSelection();
    void FadeOutDropDown();

    Coroutine mSelectionWatch; ///< the running CloseIfUnselected
    String mLanguage;          ///< when the handlers were last told of a localised selection

    // Settings of older scenes and scripts.
    Ref<GameObject> eventReceiver;
    String functionName = FixedTexts::kPopupLegacyMessage;
    float textScale = 0;
    Ref<UIFont> font;
    Ref<UILabel> textLabel;
    LegacyEvent mLegacyEvent;
};

} // namespace UlmarEngine::Brix
