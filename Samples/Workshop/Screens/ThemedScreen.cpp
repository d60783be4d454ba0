/*
 * Assembles a user interface as a tree of game objects: the constructor makes the root panel and a
 * camera for the interface layer, and the Add functions hang groups, widgets and controls below.
 * Each object comes from AddGroup, which puts it on the layer that this camera draws and the world
 * camera skips. Widgets take their depth from a counter, so the order of calls is the order of
 * drawing, except for texts, which share one depth. Controls are composed of the smaller parts: a
 * radio button is a toggle, two sprites and a text.
 */
#include "Samples/Workshop/Screens/ThemedScreen.h"
#include "Samples/Scripts/PreferMouse.h"
#include "Samples/Scripts/Tip.h"
#include "Toolkit/Buttons/UIButtonScale.h"
#include "Toolkit/Controls/UIToggledObjects.h"
#include "Toolkit/Controls/UITooltip.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Localization/UILocalize.h"
#include "Toolkit/Triggers/UIPlaySound.h"

static constexpr int kLayer = 5;          // "UI"
static constexpr int kTextDepth = 500;    // above all sprites, so that a panel's texts are one draw call
static constexpr int kTooltipDepth = 100; // above all other panels
static constexpr int kHeadingSize = 20, kMargin = 10;
static constexpr float kDragThreshold = 8; // pixels
static constexpr float kTooltipDelay = 2;  // seconds; a finger that rests longer shows the tip, and doesn't click

using Box = ThemedScreen::Box;
// For a child in the middle of its parent, hence the position 0, 0. A width of 200 and a margin of
// 10 give 180, which leaves 10 units free on either side.
static Box Inset(const Box& box, int margin, int height) { return {0, 0, box.width - 2 * margin, height}; }

// The collider copies the widget's size at the time of the call, so the dimensions must be set
// before. Nothing here adapts it to a later resize.
void MakeTouchable(const Ref<UIWidget>& widget) {
    const Vector3 size(float(widget->width()), float(widget->height()), 0);
    AddComponent(widget->transform(), "BoxCollider", {{"m_IsTrigger", true}, {"m_Size", size}});
}

// The root panel is the first to draw from the panel counter and gets depth 0, so panels added
// later lie above it.
ThemedScreen::ThemedScreen(const Ref<Transform>& scene, const Ref<Transform>& worldCamera, int width) {
    root = AddPanel(scene, "Screen")->transform();
    const Ref<UIRoot> scaler = AddScript<UIRoot>(root);
    scaler->scalingStyle = UIRoot::Scaling::Constrained;
    scaler->manualWidth = width;
    scaler->manualHeight = kHeight;
    // With both fits on, the tighter side decides the scale: 900 by 600 units in a window of 1800
    // by 900 pixels get 1.5 pixels each, and spare width stays at the sides.
    scaler->fitWidth = scaler->fitHeight = true;
    AddComponent(root, "Rigidbody",
                 {{"m_IsKinematic", true}, {"m_UseGravity", false}}); // moves with the colliders below it

    const Ref<Camera> world = worldCamera->GetComponent<Camera>();
    // Clears just this layer's bit. Otherwise the world camera would draw the widgets too, as
    // objects in the scene.
    world->SetCullingMask(world->cullingMask() & ~(1 << kLayer));
    const Ref<Transform> eye = AddGroup(root, "Screen camera");
    // Drawn after the world camera, and clears only the depth buffer, so that the world stays
    // visible behind the widgets. The near plane is negative because the widgets lie in the
    // camera's own plane, at z = 0.
    AddComponent(eye, "Camera",
                 {{"m_ClearFlags", CameraClearFlags::Depth},
                  {"m_Depth", world->depth() + 1},
                  {"m_CullingMask.m_Bits", 1 << kLayer},
                  {"orthographic", true},
                  {"orthographic size", 1},
                  {"near clip plane", -10},
                  {"far clip plane", 10}});
    const Ref<UICamera> events = AddScript<UICamera>(eye);
    // One threshold for both, so that a touch stops being a click at the distance where it becomes
    // a drag.
    events->touchDragThreshold = events->touchClickThreshold = kDragThreshold;
    events->longPressTooltip = true;
    events->tooltipDelay = kTooltipDelay;
    events->autoHideCursor = false;
    AddScript<PreferMouse>(eye);
}

// ---- Parts

Ref<Transform> ThemedScreen::AddGroup(const Ref<Transform>& parent, const char* name, const Vector2& position) const {
    // A child doesn't inherit its parent's layer, so each object has to be given it here. Without
    // it, the screen's camera would miss the object.
    const Ref<Transform> group = Place(parent, name, position);
    group->gameObject()->SetLayer(kLayer);
    return group;
}

// Children are placed relative to the edge: at the top, y = -30 is 30 units inside the window.
Ref<Transform> ThemedScreen::AddEdge(UIAnchor::Side side) const {
    const Ref<Transform> edge = AddGroup(root, "Edge");
    AddScript<UIAnchor>(edge)->side = side;
    return edge;
}

Ref<UIPanel> ThemedScreen::AddPanel(const Ref<Transform>& parent, const char* name, const Vector2& position) {
    const Ref<UIPanel> panel = AddScript<UIPanel>(AddGroup(parent, name, position));
    panel->SetDepth(m_NextPanelDepth++);
    return panel;
}

// The name picks the image in the atlas and also names the game object. Callers that want another
// object name set it afterwards.
Ref<UISprite> ThemedScreen::AddSprite(const Ref<Transform>& parent, const char* name, const Box& box,
                                      const Color& color) {
    const Ref<UISprite> sprite = AddWidget<UISprite>(parent, name, box);
    sprite->SetAtlas(theme.atlas);
    sprite->SetSpriteName(name);
    sprite->SetColor(color);
    // Whether there is a border is known only once the atlas and the sprite's name are set.
    // Slicing keeps the corners at their size while the middle stretches.
    if (sprite->hasBorder()) sprite->SetType(UISprite::Type::Sliced);
    return sprite;
}

// Returns the group and not the sprite, so that what is added to the card counts from its middle.
Ref<Transform> ThemedScreen::AddCard(const Ref<Transform>& parent, const char* name, const Box& box,
                                     const Color& color) {
    constexpr int kBlur = 30;
    const Ref<Transform> card = AddGroup(parent, name, {box.x, box.y});
    // Comes before the card's face to lie beneath it. A card of 300 by 200 gets a shadow of 330 by
    // 230, moved down by 5: it shows 15 units at each side, 10 above and 20 below.
    AddSprite(card, "Shadow", {0, -5, box.width + kBlur, box.height + kBlur}, Rgb(0x0B1A30, 0.45f));
    MakeTouchable(AddSprite(card, "Card", {0, 0, box.width, box.height}, color));
    return card;
}

// ---- Labels. They get their fonts last: a dynamic one would rasterise for them while the game is packed.

Ref<UILabel> ThemedScreen::AddLabel(const Ref<Transform>& parent, const char* key, const Box& box, Alignment alignment,
                                    const Color& color) {
    const Ref<UILabel> label = AddWidget<UILabel>(parent, *key ? key : "Label", box);
    // The key is the first text, and UILocalize gets no key of its own here. An empty key gets no
    // UILocalize, so nothing translates over the text that a script sets. The key must not be
    // null.
    label->SetText(key);
    label->SetFontSize(box.height);
    label->SetMultiLine(false);
    label->SetAlignment(alignment);
    label->SetColor(color);
    if (*key) AddScript<UILocalize>(label->transform());
    return label;
}

// A heading keeps its depth from the counter, so a sprite added later can cover it, unlike a text.
Ref<UILabel> ThemedScreen::AddHeading(const Ref<Transform>& parent, const char* key, const Box& box,
                                      Alignment alignment, const Color& color) {
    const Ref<UILabel> label = AddLabel(parent, key, box, alignment, color);
    label->SetBitmapFont(theme.headingFont);
    return label;
}

Ref<UILabel> ThemedScreen::AddText(const Ref<Transform>& parent, const char* key, const Box& box, Alignment alignment,
                                   const Color& color) {
    const Ref<UILabel> label = AddLabel(parent, key, box, alignment, color);
    // Replaces the number from the counter, which is used up all the same. Texts stay on top as
    // long as the counter remains below this depth.
    label->SetDepth(kTextDepth);
    label->keepCrispWhenShrunk = UILabel::Crispness::Always;
    label->SetBitmapFont(theme.textFont);
    return label;
}

// ---- Buttons and toggles

void ThemedScreen::MakeClickable(const Ref<UIWidget>& widget) const {
    MakeTouchable(widget);
    AddScript<UIPlaySound>(widget->transform())->audioClip = theme.click;
}

Ref<UIButton> ThemedScreen::AddButton(const Ref<Transform>& parent, const char* key, const Box& box,
                                      const Color& color) {
    const Ref<UISprite> face = AddSprite(parent, "Key", box, color);
    face->SetName(String(key) + " button");
    MakeClickable(face);
    // A child of the face, so that it grows and shrinks with it.
    AddHeading(face->transform(), key, {0, 1, box.width - 2 * kMargin, kHeadingSize}, Alignment::Center, Theme::kPaper);

    const Ref<UIButton> button = AddScript<UIButton>(face->transform());
    button->tweenTarget = face->gameObject();
    // The states derive from the button's own colour: a channel of 0.4 becomes 0.49 under the
    // mouse and 0.32 when pressed.
    button->hover = Color::Lerp(color, Color::white(), 0.15f);
    button->pressed = Color::Lerp(color, Color::black(), 0.2f);
    button->disabledColor = Color::Lerp(color, Theme::kWell, 0.7f);
    button->duration = 0.1f;
    const Ref<UIButtonScale> bounce = AddScript<UIButtonScale>(face->transform());
    bounce->hover = Vector3::one() * 1.03f;
    bounce->pressed = Vector3::one() * 0.96f;
    bounce->duration = button->duration;
    return button;
}

// The area itself draws nothing. It takes clicks over the whole box, so that a label works as well
// as the mark beside it; callers add the visible parts as children.
Ref<UIToggle> ThemedScreen::AddToggle(const Ref<Transform>& parent, const char* key, const Box& box, int group) {
    const Ref<UIWidget> area = AddWidget<UIWidget>(parent, key, box);
    area->SetName(String(key) + " toggle");
    MakeClickable(area);
    const Ref<UIToggle> toggle = AddScript<UIToggle>(area->transform());
    toggle->group = group;
    return toggle;
}

// Group 0 means that the toggle is independent of others. It also selects the square plate and the
// tick below.
Ref<UIToggle> ThemedScreen::AddCheckBox(const Ref<Transform>& parent, const char* key, const Box& box) {
    return AddRadioButton(parent, key, box, 0);
}

Ref<UIToggle> ThemedScreen::AddRadioButton(const Ref<Transform>& parent, const char* key, const Box& box, int group) {
    constexpr int kMark = 22, kIndent = 30;
    const Ref<UIToggle> toggle = AddToggle(parent, key, box, group);
    const Ref<Transform> at = toggle->transform();
    // Puts the mark flush with the left edge: in a box 160 wide, x is -69 and the mark spans -80
    // to -58. The text then starts at -50, which is kIndent from the edge.
    const float x = float(kMark - box.width) / 2;
    AddSprite(at, group ? "Disc" : "Plate", {x, 0, kMark, kMark}, Theme::kWell);
    toggle->activeSprite = group ? AddSprite(at, "Disc", {x, 0, 12, 12}, Theme::kCalm)
                                 : AddSprite(at, "Tick", {x, 0, 16, 16}, Theme::kCalm);
    AddText(at, key, {kIndent / 2, 0, box.width - kIndent, Theme::kTextSize});
    return toggle;
}

Ref<UIToggle> ThemedScreen::AddTab(const Ref<Transform>& parent, const char* key, const Box& box, int group,
                                   const Ref<Transform>& page) {
    const Ref<UIToggle> toggle = AddToggle(parent, key, box, group);
    const Ref<Transform> at = toggle->transform();
    // Lies along the bottom edge: in a box 40 high, y is -17 and the line spans -20 to -14. The
    // accent line has the same box and covers the dull one while the tab is on.
    const Box underline{0, 3 - float(box.height) / 2, box.width - 4, 6};
    AddSprite(at, "Pill", underline, Theme::kWell);
    toggle->activeSprite = AddSprite(at, "Pill", underline, Theme::kAccent);
    AddHeading(at, key, {0, 4, box.width, kHeadingSize + 2});
    // Ties the page's visibility to the toggle. Tabs that exclude each other need the same group,
    // other than 0.
    AddScript<UIToggledObjects>(at)->activate = {page->gameObject()};
    return toggle;
}

// ---- Bars

template <class Bar>
Ref<Bar> ThemedScreen::AddBar(const Ref<Transform>& parent, const char* name, const Box& box, Color color) {
    const Ref<UISprite> track = AddSprite(parent, "Pill", box, Theme::kWell);
    track->SetName(name);
    const Ref<Bar> bar = AddScript<Bar>(track->transform());
    bar->SetBackgroundWidget(track);
    // Made at full length; the bar script fits it to the value.
    bar->SetForegroundWidget(AddSprite(track->transform(), "Pill", {0, 0, box.width, box.height}, color));
    return bar;
}

Ref<UIProgressBar> ThemedScreen::AddProgressBar(const Ref<Transform>& parent, const char* name, const Box& box) {
    return AddBar<UIProgressBar>(parent, name, box, Theme::kGold);
}

Ref<UISlider> ThemedScreen::AddSlider(const Ref<Transform>& parent, const char* name, const Box& box) {
    constexpr int kTrack = 6;
    const Ref<UISlider> slider = AddBar<UISlider>(parent, name, {box.x, box.y, box.width, kTrack}, Theme::kCalm);
    // MakeTouchable would cover just the thin track. This is as high as the thumb and half a thumb
    // longer at each end, where the thumb sticks out: 224 by 24 for a box of 200 by 24.
    AddComponent(slider->transform(), "BoxCollider",
                 {{"m_IsTrigger", true}, {"m_Size", Vector3(float(box.width + box.height), float(box.height), 0)}});
    slider->thumb = AddSprite(slider->transform(), "Disc", {0, 0, box.height, box.height}, Theme::kCalm)->transform();
    // Leaves a ring of the thumb's colour, 4 units wide.
    AddSprite(slider->thumb, "Disc", {0, 0, box.height - 8, box.height - 8}, Theme::kPaper);
    return slider;
}

Ref<UIScrollBar> ThemedScreen::AddScrollBar(const Ref<Transform>& parent, const char* name, const Box& box) {
    const Ref<UIScrollBar> bar = AddBar<UIScrollBar>(parent, name, box, Theme::kCalm);
    bar->SetFillDirection(UIProgressBar::FillDirection::TopToBottom);
    AddComponent(bar->transform(), "BoxCollider", // wider than it looks, for a finger
                 {{"m_IsTrigger", true}, {"m_Size", Vector3(float(3 * box.width), float(box.height), 0)}});
    return bar;
}

// ---- Choosing and typing

Ref<UIPopupList> ThemedScreen::AddPopupList(const Ref<Transform>& parent, const char* name, const Box& box) {
    constexpr int kOverlap = 17; // the drop-down reaches over its widget by its border, in texels
    // Only the widget, and with it the collider, gets the extra height: a box 40 high makes it 74,
    // while the frame drawn below stays at 40.
    const Ref<UIWidget> area = AddWidget<UIWidget>(parent, name, {box.x, box.y, box.width, box.height + 2 * kOverlap});
    const Ref<Transform> at = area->transform();
    MakeClickable(area);
    AddSprite(at, "Frame", Inset(box, 0, box.height));
    AddSprite(at, "Arrow", {float(box.width) / 2 - 16, 0, 12, 12}, Theme::kInk);

    const Ref<UIPopupList> list = AddScript<UIPopupList>(at);
    list->atlas = theme.atlas;
    list->bitmapFont = theme.headingFont;
    list->fontSize = kHeadingSize;
    list->backgroundSprite = "Frame";
    list->highlightSprite = "Pill";
    list->textColor = Theme::kInk;
    list->highlightColor = Theme::kWell;
    list->padding = {6, 8};
    // The heading has an empty key, so that no translation replaces the selection that this call
    // writes into it.
    AddStoredCall(list->onChange, AddHeading(at, "", Inset(box, kMargin + 2, kHeadingSize), Alignment::Left),
                  "SetCurrentSelection");
    return list;
}

// The key must not be empty: AddLabel adds the UILocalize that is fetched below only for a key
// with text.
Ref<UIInput> ThemedScreen::AddInput(const Ref<Transform>& parent, const char* key, const Box& box) {
    const Ref<UISprite> frame = AddSprite(parent, "Frame", box);
    frame->SetName(String(key) + " field");
    MakeTouchable(frame);
    const Ref<UIInput> input = AddScript<UIInput>(frame->transform());
    input->label =
        AddText(frame->transform(), key, Inset(box, kMargin, Theme::kTextSize), Alignment::Left, Theme::kFadedInk);
    input->label->SetOverflowMethod(UILabel::Overflow::ClampContent);
    input->label->GetComponent<UILocalize>()->key = key; // the label's text may be the value by then
    input->hideInput = true;
    input->activeTextColor = input->caretColor = Theme::kInk;
    return input;
}

// ---- Tips

void ThemedScreen::AddTip(const Ref<Component>& control, const char* key) {
    AddScript<Tip>(control->transform())->key = key;
    // exchange returns the old flag, so the first tip makes the tooltip and all later ones share
    // it.
    if (!std::exchange(m_HasTooltip, true)) AddTooltip();
}

void ThemedScreen::AddTooltip() {
    const Ref<UIPanel> panel = AddPanel(root, "Tooltip");
    // Overrides the depth from the panel counter, which has to stay below this value.
    panel->SetDepth(kTooltipDepth);
    const Ref<UITooltip> tooltip = AddScript<UITooltip>(panel->transform());
    tooltip->background = AddSprite(panel->transform(), "Plate", {0, 0, 200, 32}, Theme::kInk);
    // With this pivot the position means the top left corner, not the middle. The text thus starts
    // 12 units right of the background's corner and 8 below it.
    tooltip->background->SetRawPivot(UIWidget::Pivot::TopLeft);
    tooltip->text = AddText(panel->transform(), "", {12, -8, 200, Theme::kTextSize}, Alignment::Left, Theme::kPaper);
    tooltip->text->SetRawPivot(UIWidget::Pivot::TopLeft);
    // The width of 200 is only a start, as the label takes the size of its text.
    tooltip->text->SetOverflowMethod(UILabel::Overflow::ResizeFreely);
}
