/*
 * Builds the market screen over the harbour scene: an awning, signs, and three cards for the lots,
 * the basket and the order. The functions here assemble widgets; a Market script on the screen's
 * root keeps references to those it works with and receives events through stored calls. A lot is
 * dragged from its row as a copy, which is carried in a panel of its own. MakeMarket adds the
 * script first, since the cards fill its fields, and the awning before the order, which dyes it.
 */
#include "Samples/Levels/Market/Market.h"
#include "Samples/Levels/Harbour/Harbour.h"
#include "Samples/Scripts/Market/LongListBar.h"
#include "Samples/Scripts/Market/Lot.h"
#include "Samples/Scripts/Market/Market.h"
#include "Samples/Workshop/Screens/ThemedScreen.h"
#include "Toolkit/Binding/PropertyBinding.h"
#include "Toolkit/Buttons/UIImageButton.h"
#include "Toolkit/Controls/UIColorPicker.h"
#include "Toolkit/Controls/UISoundVolume.h"
#include "Toolkit/Dragging/UIDragDropRoot.h"
#include "Toolkit/Dragging/UIDragObject.h"
#include "Toolkit/Examples/Interface/LanguageSelection.h"
#include "Toolkit/Images/UITexture.h"
#include "Toolkit/Scrolling/UIDragScrollView.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Tweens/TweenScale.h"

using Alignment = BrixText::Alignment;

// Three columns of cards, under an awning.
static constexpr int kCardWidth = 272, kCardHeight = 476, kInnerWidth = 232;
// Columns are 296 apart and cards 272 wide, which leaves 24 between them.
static constexpr float kColumn = 296, kCardY = -44, kTitleY = 206;
static constexpr int kRowWidth = 226, kRowHeight = 58, kListHeight = 400, kWareSize = 36;

/// Returns the stripes that can be dyed.
static Ref<UISprite> AddAwning(ThemedScreen& screen) {
    constexpr int kStripe = 45, kDrop = 58, kSpan = 40 * kStripe; // covers the widest window
    Ref<UISprite> stripes;
    // The two layers are tiled alike and lie one stripe apart, so each colour fills the other's
    // gaps. The accent must come last, because the loop leaves its last sprite in stripes, and
    // that is the one returned for dyeing.
    for (const auto& [x, color] : {std::pair(0.5f * kStripe, Theme::kPaper), {-0.5f * kStripe, Theme::kAccent}}) {
        const Ref<Transform> rail = screen.AddGroup(screen.root, "Awning", {x, 0});
        stripes = screen.AddSprite(rail, "Stripe", {0, 0, kSpan, kDrop}, color);
        stripes->SetType(UISprite::Type::Tiled);
        // Both edges hang from the top of the root, so the awning keeps its drop of 58 whatever
        // the window's height.
        stripes->topAnchor.Set(screen.root, 1, 0);
        stripes->bottomAnchor.Set(screen.root, 1, -kDrop);
    }
    return stripes;
}

/// A coin that shows a fish while it is pressed.
static void AddLuckyCoin(ThemedScreen& screen, const ThemedScreen::Box& box) {
    const Ref<UISprite> coin = screen.AddSprite(screen.root, "Coin", box);
    MakeTouchable(coin);
    const Ref<UIImageButton> button = AddScript<UIImageButton>(coin->transform());
    button->normalSprite = button->hoverSprite = button->disabledSprite = "Coin";
    button->pressedSprite = "Herring";
    button->pixelSnap = false;
}

static void AddSigns(ThemedScreen& screen, Market& market) {
    constexpr float kY = 232;
    const Ref<Transform> sign = screen.AddCard(screen.root, "Sign", {0, kY + 14, 300, 60}, Theme::kInk);
    const Ref<UILabel> name =
        screen.AddHeading(sign, "Market heading", {0, 1, 270, 34}, Alignment::Center, Color::white());
    name->SetApplyGradient(true);
    name->SetGradientTop(Theme::kPaper);
    name->SetGradientBottom(Theme::kGold);
    name->SetEffectStyle(UILabel::Effect::Shadow);
    name->SetEffectDistance({1, 2});

    const Ref<Transform> purse = screen.AddCard(screen.root, "Purse", {kColumn + 76, kY - 8, 120, 36}, Theme::kInk);
    market.purse = screen.AddHeading(purse, "", {0, 0, 100, 22}, Alignment::Center, Theme::kPaper);
    AddLuckyCoin(screen, {kColumn - 10, kY - 8, 32, 32});
    AddScript<LanguageSelection>(
        screen.AddPopupList(screen.root, "Language", {-kColumn - 71, kY - 8, 130, 36})->transform());
}

// ---- The list

static void AddRow(ThemedScreen& screen, const Ref<Transform>& list, const Ref<Market>& market) {
    // The plate is 6 lower than the row's pitch, which leaves a gap between lots. All rows are
    // made at the same place; the wrapping script in AddStall spreads and reuses them.
    const Ref<UISprite> plate = screen.AddSprite(list, "Plate", {0, 0, kRowWidth, kRowHeight - 6}, Color::white());
    const Ref<Transform> row = plate->transform();
    plate->SetName("Lot");
    MakeTouchable(plate);
    AddScript<UIDragScrollView>(row);

    const Ref<Lot> lot = AddScript<Lot>(row);
    lot->market = market;
    // The row itself has to stay in the list, where it is reused for other lots, so a copy is
    // dragged.
    lot->cloneOnDrag = true;
    lot->restriction = UIDragDropItem::Restriction::Horizontal; // vertical drags scroll the list
    screen.AddSprite(row, "Disc", {-85, 0, 44, 44}, Theme::kPaper);
    lot->picture = screen.AddSprite(row, "Herring", {-85, 0, 34, 34});
    lot->title = screen.AddHeading(row, "", {-3, 9, 104, 20}, Alignment::Left);
    lot->subtitle = screen.AddText(row, "", {15, -12, 140, 13}, Alignment::Left, Theme::kFadedInk);
    lot->price = screen.AddHeading(row, "", {74, 8, 60, 20}, Alignment::Right, Theme::kCalm);
}

static void AddStall(ThemedScreen& screen, const Ref<Market>& market) {
    constexpr float kListY = -22, kListX = -9;
    // The division gives 6 whole rows. Up to 8 can show at least in part while scrolling, and the
    // ninth is in reserve for wrapping.
    constexpr int kSoftEdge = 6, kRows = kListHeight / kRowHeight + 3;
    const Ref<Transform> card = screen.AddCard(screen.root, "Stall", {-kColumn, kCardY, kCardWidth, kCardHeight});
    screen.AddHeading(card, "Lots", {0, kTitleY, kInnerWidth, 26}, Alignment::Left);
    screen.AddSprite(card, "Plate", {kListX, kListY, kRowWidth + 10, kListHeight + 6}, Theme::kWell);

    const Ref<UIPanel> window = screen.AddPanel(card, "Lots", {kListX, kListY});
    window->SetClipping(UIPanel::Clipping::SoftClip);
    window->SetBaseClipRegion({0, 0, kRowWidth + 4, kListHeight});
    window->SetClipSoftness({0, kSoftEdge});
    const Ref<UIScrollView> view = AddScript<UIScrollView>(window->transform());
    view->movement = UIScrollView::Movement::Vertical;
    view->scrollWheelFactor = 6; // three rows for each notch of the wheel

    // Row 0 is centred at 171 - 3 = 168. Its top is then at 197, 3 below the window's upper edge
    // at 200, which is half the soft edge.
    const float firstRow = (kListHeight - kRowHeight) / 2 - kSoftEdge / 2;
    const Ref<Transform> list = screen.AddGroup(window->transform(), "Rows", {0, firstRow});
    for (int i = 0; i < kRows; ++i) AddRow(screen, list, market);
    market->lots = AddScript<UIWrapContent>(list);
    market->lots->itemSize = kRowHeight;
    // Rows are counted downwards from 0 into negative numbers, so the last lot has the index 1 -
    // kCount.
    market->lots->minIndex = 1 - Lot::kCount;

    const Ref<UIScrollBar> bar = screen.AddScrollBar(card, "Position", {122, kListY, 6, kListHeight});
    // A true share would be tiny: for 1000 lots it would be 400 / 58006, under 1 %. A fixed tenth
    // can still be grabbed.
    bar->SetBarSize(0.1f);
    bar->SetValue(0);
    const Ref<LongListBar> driver = AddScript<LongListBar>(bar->transform());
    driver->view = view;
    // The view holds just nine rows, so their bounds don't show how long the list really is. The
    // driver is told instead: the height of all lots, plus the soft edge, half of it at either
    // end.
    driver->length = Lot::kCount * kRowHeight + kSoftEdge;
    // Stored calls name their method in a string, so the compiler doesn't notice when that method
    // is renamed.
    AddStoredCall(bar->onChange, driver, "MoveView");
}

// ---- The basket

/// A ware in the basket. It grows to its size with a bounce.
static Ref<UISprite> MakeWarePrefab(ThemedScreen& screen) {
    const Ref<UISprite> ware = screen.AddSprite(MakePrefab("Ware"), "Herring", {0, 0, kWareSize, kWareSize});
    const Ref<TweenScale> pop = AddScript<TweenScale>(ware->transform());
    pop->from = Vector3::one() * 0.2f;
    pop->duration = 0.5f;
    pop->method = UITweener::Method::BounceIn;
    return ware;
}

static void AddBasket(ThemedScreen& screen, const Ref<Market>& market) {
    constexpr int kHeight = 196;
    constexpr float kCell = 45;
    // The basket is shorter than its neighbours but shares their bottom edge. Its centre is at -44
    // - 140 = -184, and -184 - 98 = -282 equals -44 - 238.
    const Ref<Transform> card =
        screen.AddCard(screen.root, "Basket", {0, kCardY - (kCardHeight - kHeight) / 2, kCardWidth, kHeight});
    market->basket = card;
    const Ref<Transform> paper = card->GetChild(1); // child 0 is the shadow
    AddScript<UIDragObject>(paper)->target = card;
    screen.AddHeading(card, "Basket", {0, 68, kInnerWidth, 26}, Alignment::Left);
    market->total = screen.AddHeading(card, "", {0, 68, kInnerWidth, 22}, Alignment::Right, Theme::kCalm);

    screen.AddSprite(card, "Plate", {0, 18, kInnerWidth, 54}, Theme::kWell);
    market->hint = screen.AddText(card, "Basket hint", {0, 18, kInnerWidth, 14}, Alignment::Center, Theme::kFadedInk);
    // The grid grows to the right from its first cell, so the group is shifted left by half the
    // row to centre it. Five cells of 45, for example, would start at -90.
    market->slots = AddScript<UIGrid>(screen.AddGroup(card, "Wares", {-kCell * (Market::kBasketSize - 1) / 2, 18}));
    market->slots->cellWidth = kCell;
    market->warePrefab = MakeWarePrefab(screen);
    market->load = screen.AddProgressBar(card, "Load", {0, -20, kInnerWidth, 6});

    const Ref<UIButton> empty = screen.AddButton(card, "Empty", {-68, -58, 96, 44}, Theme::kCalm);
    market->buyButton = screen.AddButton(card, "Buy", {53, -58, 126, 44});
    AddStoredCall(empty->onClick, market, "EmptyBasket");
    AddStoredCall(market->buyButton->onClick, market, "Buy");
    screen.AddTip(empty, "Empty tip");
    screen.AddTip(market->buyButton, "Buy tip");
}

// ---- The order and the ledger

static void AddDye(ThemedScreen& screen, const Ref<Transform>& page, float y, const Ref<UISprite>& awning) {
    const Ref<UITexture> field = screen.AddWidget<UITexture>(page, "Dye", {0, y, kInnerWidth, 56});
    MakeTouchable(field);
    const Ref<UIColorPicker> picker = AddScript<UIColorPicker>(field->transform());
    // Taking over the awning's colour before the binding exists keeps the stripes from jumping to
    // the picker's own default.
    picker->value = awning->color();
    picker->selectionWidget = screen.AddSprite(field->transform(), "Disc", {0, 0, 12, 12});

    const Ref<PropertyBinding> binding = AddScript<PropertyBinding>(field->transform());
    binding->source = New<PropertyReference>(picker, "value");
    binding->target = New<PropertyReference>(awning, "color");
}

static void AddOrder(ThemedScreen& screen, const Ref<Transform>& page, const Ref<Market>& market,
                     const Ref<UISprite>& awning) {
    // Radio buttons with the same number exclude each other, so this one must differ from kTabs in
    // AddCounter.
    constexpr int kDeliveries = 1;
    const auto addCaption = [&](const char* key, float y) {
        screen.AddText(page, key, {0, y, kInnerWidth, 14}, Alignment::Left, Theme::kFadedInk);
    };
    addCaption("Customer", 160);
    market->customer = screen.AddInput(page, "Your name", {0, 128, kInnerWidth, 38});
    market->customer->validation = UIInput::Validation::Name;
    market->customer->characterLimit = 32;
    AddStoredCall(market->customer->onSubmit, market, "Greet");

    addCaption("Delivery", 86);
    // Only this button is kept: with two choices, its being off means the cart.
    market->byBoat = screen.AddRadioButton(page, "By boat", {-60, 58, 112, 32}, kDeliveries);
    market->byBoat->startsActive = true;
    screen.AddRadioButton(page, "By cart", {58, 58, 116, 32}, kDeliveries);
    market->wrapped = screen.AddCheckBox(page, "Wrap", {0, 22, kInnerWidth, 32});
    market->wrapped->startsActive = true;
    AddStoredCall(market->wrapped->onChange, market, "ShowSums");

    const auto addSlider = [&](const char* key, float y) {
        addCaption(key, y);
        const Ref<UISlider> slider = screen.AddSlider(page, key, {0, y - 23, kInnerWidth - 16, 22});
        // The slider writes its percentage straight to a label at the right end of the caption's
        // line, without going through the Market script.
        AddStoredCall(slider->onChange, screen.AddText(page, "", {0, y, kInnerWidth, 14}, Alignment::Right),
                      "SetCurrentPercent");
        return slider;
    };
    market->tip = addSlider("Tip", -18);
    // 21 stops make 20 steps of 5 %. The number is set before the value, and 0.15 falls exactly on
    // a stop, three steps up from 0.
    market->tip->numberOfSteps = 21;
    market->tip->SetValue(0.15f);
    AddStoredCall(market->tip->onChange, market, "ShowSums");
    AddScript<UISoundVolume>(addSlider("Sound", -76)->transform());

    addCaption("Awning", -138);
    AddDye(screen, page, -182, awning);
}

static Ref<UITextList> AddLedger(ThemedScreen& screen, const Ref<Transform>& page) {
    constexpr int kHeight = 380;
    constexpr float kY = -26;
    const Ref<UILabel> lines = screen.AddText(page, "", {-8, kY, kInnerWidth - 16, 16});
    lines->SetName("Ledger lines");
    // AddText made the label one line high; its height decides how many lines the list can show at
    // once.
    lines->SetDimensions(lines->width(), kHeight);
    lines->SetMultiLine(true);
    lines->SetSpacingY(6);
    // The label takes no touches. This widget covers the same area and does, so that the list can
    // be dragged.
    const Ref<UIWidget> area = screen.AddWidget<UIWidget>(page, "Ledger", {-8, kY, kInnerWidth - 16, kHeight});
    MakeTouchable(area);

    const Ref<UITextList> ledger = AddScript<UITextList>(area->transform());
    ledger->textLabel = lines;
    ledger->scrollBar = screen.AddScrollBar(page, "Ledger bar", {116, kY, 6, kHeight});
    ledger->style = UITextList::Style::Chat;
    return ledger;
}

static void AddCounter(ThemedScreen& screen, const Ref<Market>& market, const Ref<UISprite>& awning) {
    constexpr int kTabs = 2;
    const Ref<Transform> card = screen.AddCard(screen.root, "Counter", {kColumn, kCardY, kCardWidth, kCardHeight});
    const Ref<Transform> order = screen.AddGroup(card, "Order page"), ledger = screen.AddGroup(card, "Ledger page");
    screen.AddTab(card, "Order", {-59, kTitleY - 4, 118, 44}, kTabs, order)->startsActive = true;
    screen.AddTab(card, "Ledger", {59, kTitleY - 4, 118, 44}, kTabs, ledger);
    AddOrder(screen, order, market, awning);
    market->ledger = AddLedger(screen, ledger);
}

void MakeMarket(const Ref<Transform>& scene) {
    const Ref<Transform> camera = MakeHarbour(scene, kAfternoon).camera;
    // Turning about the world's axis keeps the horizon level even if the camera looks up or down.
    camera->Rotate(Vector3::up(), 15, Space::World); // the lighthouse stands between the cards
    AddComponent(camera, "AudioListener");

    ThemedScreen screen(scene, camera);
    const Ref<Market> market = AddScript<Market>(screen.root);
    const Ref<UISprite> awning = AddAwning(screen);
    AddSigns(screen, *market);
    AddStall(screen, market);
    AddBasket(screen, market);
    AddCounter(screen, market, awning);
    // A lot carried inside the list's own panel would be cut off at the window's edge, so drags
    // get a separate panel without that clipping.
    AddScript<UIDragDropRoot>(screen.AddPanel(screen.root, "Carried")->transform());
}
