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

/// The drop-down list. When opened it builds a background, a highlight and a label for each item beside its own widget;
/// the item that is picked becomes its value. One drop-down exists at a time, and it closes when the selection moves
/// on.
class UIPopupList : public UIWidgetContainer {
public:
    static void Describe(Description<UIPopupList>& type);

    enum class Position { Auto, Above, Below }; ///< Auto opens towards the middle of the screen
    enum class OpenOn { ClickOrTap, RightClick, DoubleClick, Manual };

    static inline Ref<UIPopupList> current; ///< the open one, or the one whose handlers are running
    static bool isOpen();
    static constexpr int kDefaultFontSize = 16;

    // It opens only with an atlas, a font and items.
    Ref<UIAtlas> atlas;
    Ref<UIFont> bitmapFont;
    Ref<Font> trueTypeFont; ///< has precedence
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
    bool isLocalized = false;  ///< the items are keys
    bool separatePanel = true; ///< the drop-down is drawn above everything
    OpenOn openOn = OpenOn::ClickOrTap;
    List<Ref<EventDelegate>> onChange;
    Ref<GameObject> source; ///< what was selected when it last opened

    virtual String value() const { return mSelectedItem; }
    virtual void SetValue(const String& value); ///< notifies, also of the same text; null clears in silence
    String selection() const { return value(); }
    void SetSelection(const String& value) { SetValue(value); }
    virtual Value data() const; ///< of the value's item

    // These leave the value and an open drop-down alone.
    virtual void Clear();
    virtual void AddItem(const String& text) { AddItem(text, nullptr); }
    virtual void AddItem(const String& text, const Value& data);
    virtual void RemoveItem(const String& text);
    virtual void RemoveItemByData(const Value& data);

    virtual void Show();
    virtual void CloseSelf();
    static void Close(); ///< whichever is open

    bool isColliderEnabled() const;
    Ref<Object> ambigiousFont() const; ///< a font of either kind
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

    static constexpr float animSpeed = 0.15f; ///< seconds of opening and of closing
    static inline Ref<GameObject> mChild;     ///< the drop-down
    static inline float mFadeOutComplete = 0; ///< in unscaled time

    String mSelectedItem;
    Ref<UIPanel> mPanel;
    Ref<UISprite> mBackground, mHighlight;
    Ref<UILabel> mHighlightedLabel;
    List<Ref<UILabel>> mLabelList;
    float mBgBorder = 0;        ///< the background's bottom border
    Ref<GameObject> mSelection; ///< while open: what has to stay selected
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
    bool OpensAbove() const;
    void AnimateOpening(bool placeAbove, float bottom);
    void Animate(const Ref<UIWidget>& widget, bool placeAbove, float bottom);
    void PlaceDropDown(const Bounds& anchor, bool placeAbove);
    Coroutine CloseIfUnselected();
    void StopWatchingSelection();
    void FadeOutDropDown();

    Coroutine mSelectionWatch; ///< CloseIfUnselected, while it runs

    // As older scenes store it.
    Ref<GameObject> eventReceiver;
    String functionName = FixedTexts::kPopupLegacyMessage;
    float textScale = 0;
    Ref<UIFont> font;
    Ref<UILabel> textLabel;
    LegacyEvent mLegacyEvent;
};

} // namespace UlmarEngine::Brix
