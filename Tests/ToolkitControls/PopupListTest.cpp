/*
 * Drives a drop-down list by taps, mouse, keys, a controller and script calls, and checks its
 * place, its pixels and the values it reports. The fixture's lists write their changes to a shared
 * log, which the tests compare after acting on a row. A list without a value takes its first item
 * in its first frames and reports "One", so several tests empty the log before they act. Opening
 * and fading take time, which is why the steps are 0.3 seconds apart where the outcome depends on
 * it.
 */
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "ScriptApi/Physics/Collider2D.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/ToolkitControls/ControlsWorld.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Buttons/UIKeyBinding.h"
#include "Toolkit/Buttons/UIKeyNavigation.h"
#include "Toolkit/Controls/UIPopupList.h"
#include "Toolkit/Examples/Interface/LanguageSelection.h"
#include "Toolkit/Localization/Localization.h"
#include "Toolkit/Text/UIFont.h"

struct PopupList : ControlsWorld {
    /// Adds a list of 120 by 30 pixels. A row is 20 pixels high, 24 with its padding; the background's border is 4
    /// wide.
    Ref<UIPopupList> AddList(const Vector2& position) {
        const Ref<UIPopupList> list = AddControl<UIPopupList>(position, {120, 30});
        list->atlas = atlas;
        list->bitmapFont = font;
        list->fontSize = 20;
        list->backgroundSprite = "Frame";
        list->highlightSprite = "Green";
        list->highlightColor = Color::white();
        list->textColor = Color::black();
        list->items = {"One", "Two", "Three"};
        EventDelegate::Add(list->onChange, [this] { log.push_back(UIPopupList::current->value().Utf8()); });
        return list;
    }
    // This can still find a drop-down that is fading out, while isOpen() is false from the moment
    // of closing, so the two checks are not interchangeable.
    Ref<GameObject> FindDropDown() { return GameObject::Find(FixedTexts::kDropDownName); }
    // The two frames let the list start and take its first item; the wait after the tap lets the
    // drop-down unfold before places and pixels are checked.
    void Open(const Ref<UIPopupList>& list) {
        RunFrames(2);
        Tap(PlaceOf(list));
        RunSeconds(0.3);
    }
};

TEST_F(PopupList, OpensBelowItsControlPicksAnItemAndFadesOut) {
    const Ref<UIPopupList> list = AddList({0, 100});
    const Ref<UILabel> caption = AddLabel("");
    // Invisible, so that its text can't alter the pixels checked below.
    caption->SetAlpha(0);
    Store(list, "textLabel", caption);
    Open(list);
    EXPECT_THAT(TakeLog(), ElementsAre("One"));
    ASSERT_TRUE(UIPopupList::isOpen());
    const Ref<UISprite> background = FindDropDown()->GetComponentInChildren<UISprite>();
    // Three rows of 24 and 12 for the edges make 84. The drop-down hangs from the control's lower
    // edge, 100 - 15 = 85, and begins at its left edge, -60.
    EXPECT_EQ(background->localSize(), Vector2(120, 84));
    EXPECT_EQ(PlaceOf(FindDropDown()), Vector3(-60, 85, 0));
    // Rows are 24 apart: y = 70, 46 and 22 lie in "One", "Two" and "Three".
    EXPECT_EQ(GetColorAt({40, 70}), 0xFF00FF00) << "the highlight must be behind the selected item";
    EXPECT_EQ(GetColorAt({40, 46}), 0xFFFFFFFF);
    EXPECT_EQ(GetColorAt({-48, 46}), 0xFF000000) << "the item's text must be drawn";
    EXPECT_EQ(GetColorAt({0, 6}), 0xFF0000FF) << "the border of the background must be drawn";

    Tap({40, 46});
    EXPECT_THAT(TakeLog(), ElementsAre("Two"));
    EXPECT_EQ(caption->text(), "Two");
    // Comes at once, without a wait, so that it hits "Three" during the fading.
    Tap({40, 22});
    EXPECT_THAT(log, IsEmpty()) << "a drop-down that is fading out must ignore taps";
    RunSeconds(0.3);
    EXPECT_FALSE(FindDropDown());

    Open(list);
    EXPECT_EQ(GetColorAt({40, 46}), 0xFF00FF00);
    Tap({200, -100});
    EXPECT_FALSE(UIPopupList::isOpen());
    EXPECT_THAT(log, IsEmpty());
}

TEST_F(PopupList, ItsButtonLooksUntouchedAfterATap) {
    const Ref<UIPopupList> list = AddList({0, 100});
    const Ref<UIButton> button = list->gameObject()->AddComponent<UIButton>();
    button->tweenTarget = button->gameObject();
    Open(list);
    ASSERT_TRUE(UIPopupList::isOpen());
    // This tap lands on a row and not on the control, so the button has to return to Normal
    // without another touch.
    Tap({40, 46});
    EXPECT_EQ(list->value(), "Two");
    EXPECT_EQ(button->state(), UIButton::State::Normal);
}

TEST_F(PopupList, OpensUpwardsInTheLowerHalfAndStaysOnScreen) {
    const Ref<UIPopupList> list = AddList({180, -100});
    list->items.Add("A rather long item");
    Open(list);
    ASSERT_TRUE(FindDropDown());
    const Ref<UISprite> background = FindDropDown()->GetComponentInChildren<UISprite>();
    EXPECT_EQ(background->localSize(), Vector2(196, 108));
    // The long item widens the drop-down to 196. From the control's left edge, 120, it would reach
    // 316, past the screen's edge at 240, so it moves left to 44. Its lower edge lies 8 below the
    // control's upper edge, -85, which puts its top at 15.
    EXPECT_EQ(PlaceOf(FindDropDown()), Vector3(240 - 196, -85 - 8 + 108, 0));
    EXPECT_EQ(background->transform()->localScale(), Vector3::one());
}

TEST_F(PopupList, OpensUpwardsWhereItsScrolledWindowHasRoomOnlyThereAndInTheLowerHalfOfTheScreen) {
    struct Case {
        float list, window, height;
    };
    // The first window spans 0 to 160 and leaves 10 below the control but 120 above, so the 84 of
    // the drop-down fit there alone. The second spans -150 to 110 and has room on both sides;
    // there the control's place below the middle of the screen decides.
    for (const auto& [y, window, height] : {Case{25, 80, 160}, Case{-2, -20, 260}}) {
        const Ref<UIPopupList> list = AddList({0, y});
        list->transform()->SetParent(AddClipPanel({0, window}, {200, height})->transform());
        RunFrames(2);
        Tap({0, y});
        RunSeconds(0.3);
        // With the drop-down above the control, y + 55 lies in its second row.
        Tap({40, y + 55});
        EXPECT_THAT(TakeLog(), ElementsAre("One", "Two")) << y;
        list->gameObject()->SetActive(false);
    }
}

TEST_F(PopupList, StaysOnScreenUnderAScaledRoot) {
    root->minimumHeight = root->maximumHeight = 640; // a unit is half a pixel
    const Ref<UIPopupList> list = AddList({440, 200});
    RunFrames(2);
    list->Show();
    // The screen is 960 units wide, so its right edge is at 480 and the drop-down begins at 480 -
    // 120 = 360 instead of the control's 380.
    EXPECT_EQ(PlaceOf(FindDropDown()), Vector3(360, 185, 0));
}

TEST_F(PopupList, ItsTextsAreSharpOnALargeScreen) {
    root->minimumHeight = root->maximumHeight = 160; // a unit is two pixels
    const Ref<UIPopupList> list = AddList({0, 40});
    list->bitmapFont = nullptr;
    list->trueTypeFont = Resources::GetBuiltinResource<Font>("Arial.ttf");
    list->items = {"The longest way round"};
    RunFrames(2);
    list->Show();
    RunFrames();
    const Ref<UILabel> label = FindDropDown()->GetComponentInChildren<UILabel>();
    EXPECT_TRUE(label->keepCrisp());
    EXPECT_EQ(label->finalFontSize(), 20);
}

TEST_F(PopupList, ClosesWhenTheDeviceIsTurned) {
    Open(AddList({0, 100}));
    ASSERT_TRUE(UIPopupList::isOpen());
    SetRenderingSize(320, 480);
    RunSeconds(0.3);
    EXPECT_FALSE(UIPopupList::isOpen());
}

TEST_F(PopupList, KeysMoveTheHighlightPickAnItemAndCancel) {
    const Ref<UIPopupList> list = AddList({0, 100});
    list->gameObject()->AddComponent<UIKeyNavigation>()->startsSelected = true;
    // Gives the navigation a neighbour to go to, so steps that the open list fails to keep would
    // move the selection away.
    AddControl<UIKeyNavigation>({0, -100});
    RunFrames();
    TakeLog();
    Steer("Horizontal", 1); // switches to the controller
    TypeKey(KeyCode::Return);
    ASSERT_TRUE(UIPopupList::isOpen());
    for (const float up : {1, -1, -1, -1}) Steer("Vertical", up);
    // The steps end two rows below the first, at 70 - 2 * 24 = 22.
    EXPECT_EQ(GetColorAt({40, 22}), 0xFF00FF00);
    TypeKey(KeyCode::Return);
    EXPECT_THAT(TakeLog(), ElementsAre("Three"));

    RunSeconds(0.3);
    TypeKey(KeyCode::Return);
    ASSERT_TRUE(UIPopupList::isOpen());
    TypeKey(KeyCode::Escape);
    EXPECT_FALSE(UIPopupList::isOpen());
    EXPECT_THAT(log, IsEmpty());
}

TEST_F(PopupList, AControllerSteersAListThatOpensOverTheButtonThatOpenedIt) {
    const Ref<UIPopupList> list = AddList({0, 100});
    // At y = 46 the button lies beneath the row "Two", yet the step and Return have to reach the
    // list.
    const Ref<UIButton> opener = AddControl<UIButton>({0, 46});
    opener->gameObject()->AddComponent<UIKeyNavigation>()->startsSelected = true;
    EventDelegate::Add(opener->onClick, [&] { list->Show(); });
    RunFrames();
    TakeLog();
    Steer("Horizontal", 1);
    TypeKey(KeyCode::Return);
    ASSERT_TRUE(UIPopupList::isOpen());
    Steer("Vertical", -1);
    TypeKey(KeyCode::Return);
    EXPECT_THAT(log, ElementsAre("Two"));
}

TEST_F(PopupList, LeavesTheKeysToTheNextScreenWhenItsOwnFadesOut) {
    const Ref<UIKeyNavigation> next = AddControl<UIKeyNavigation>({0, -100});
    const Ref<UIPopupList> list = AddList({0, 100});
    list->gameObject()->AddComponent<UIKeyNavigation>()->startsSelected = true;
    RunFrames();
    Steer("Horizontal", 1);
    TypeKey(KeyCode::Return);
    ASSERT_TRUE(UIPopupList::isOpen());
    // Hides the control while its drop-down is open; the next step must then both reach the other
    // control and close the drop-down.
    SpriteOf(list)->SetAlpha(0);
    Steer("Vertical", -1);
    EXPECT_EQ(UIKeyNavigation::current(), next);
    EXPECT_FALSE(UIPopupList::isOpen());
}

TEST_F(PopupList, TheKeyThatClosesItLeavesBoundButtonsAlone) {
    const Ref<UIPopupList> list = AddList({0, 100});
    const Ref<UIButton> back = AddControl<UIButton>({0, -100});
    back->gameObject()->AddComponent<UIKeyBinding>()->keyCode = KeyCode::Escape;
    Log(back->onClick, "back");
    list->gameObject()->AddComponent<UIKeyNavigation>()->startsSelected = true;
    RunFrames();
    TakeLog();
    Steer("Horizontal", 1);
    TypeKey(KeyCode::Return);
    ASSERT_TRUE(UIPopupList::isOpen());
    // The drop-down uses up this Escape. The next one finds nothing open and presses the bound
    // button.
    TypeKey(KeyCode::Escape);
    EXPECT_FALSE(UIPopupList::isOpen());
    EXPECT_THAT(log, IsEmpty());
    TypeKey(KeyCode::Escape);
    EXPECT_THAT(log, ElementsAre("back"));
}

TEST_F(PopupList, TheHighlightFollowsTheMouse) {
    const Ref<UIPopupList> list = AddList({0, 100});
    RunFrames(2);
    MoveMouse({0, 100});
    TypeKey(KeyCode::Mouse0);
    RunSeconds(0.3);
    ASSERT_TRUE(UIPopupList::isOpen());
    TakeLog();
    // Begins at the last row, away from the selected one, and ends on "Two", which the click then
    // picks.
    for (const float row : {22, 46}) {
        MoveMouse({0, row});
        RunSeconds(0.3);
        EXPECT_EQ(GetColorAt({40, row}), 0xFF00FF00);
    }
    TypeKey(KeyCode::Mouse0);
    EXPECT_THAT(log, ElementsAre("Two"));
}

TEST_F(PopupList, TheItems2DCollidersAreDisabledWhileItFades) {
    // Has to come before the list is made, so that its control gets a 2D collider.
    UICamera::first()->eventType = UICamera::EventType::UI_2D;
    const Ref<UIPopupList> list = AddList({0, 100});
    ASSERT_TRUE(list->collider2D());
    Open(list);
    Tap({40, 46});
    Tap({40, 22});
    EXPECT_THAT(log, ElementsAre("One", "Two"));
}

TEST_F(PopupList, DataIsRemovedWithItsItem) {
    const Ref<UIPopupList> list = AddList({});
    list->AddItem("Four", 4);
    // Removing an item in front of "Four" must keep the data in step with the items, or the lookup
    // below would miss 4. "Nine" isn't in the list and changes nothing.
    list->RemoveItem("Two");
    list->RemoveItem("Nine");
    list->SetValue("Four");
    EXPECT_EQ(list->data().Get<int>(), 4);
    list->RemoveItemByData(4);
    EXPECT_THAT(list->items, ElementsAre("One", "Three"));
    list->SetValue(nullptr);
    EXPECT_THAT(log, ElementsAre("Four"));
}

TEST_F(PopupList, SurvivesDestructionByAHandlerAndALevelChange) {
    const Ref<UIPopupList> doomed = AddList({0, 100}), next = AddList({-150, 100});
    // Lets the first "One" be reported before the handler is added; otherwise that report would
    // destroy the list before it opens.
    RunFrames();
    EventDelegate::Add(doomed->onChange, [&] { UlmarEngine::Object::DestroyImmediate(doomed->gameObject()); });
    Open(doomed);
    Tap({40, 46});
    RunSeconds(0.3);
    EXPECT_FALSE(FindDropDown());

    // SetValue runs this handler, so a drop-down opens without a tap and Close has to find it.
    EventDelegate::Add(
        next->onChange, [&] { next->Show(); }, true);
    next->SetValue("Two");
    UIPopupList::Close();
    RunSeconds(0.3);
    EXPECT_FALSE(FindDropDown()) << "Close must close a drop-down that a handler opened";

    Open(next);
    LoadLevel("Empty");
    RunSeconds(0.3);
    EXPECT_FALSE(UIPopupList::isOpen());
}

TEST_F(PopupList, IsNotOpenAfterItsParentWasInactiveInAPausedGame) {
    Time::SetTimeScale(0);
    const Ref<GameObject> screen = Add<UIPanel>()->gameObject();
    const Ref<UIPopupList> list = AddList({0, 100});
    list->transform()->SetParent(screen->transform());
    Open(list);
    ASSERT_TRUE(FindDropDown());
    // Game time stands still, so the drop-down must be gone when the screen returns, without
    // relying on a fade in scaled time.
    screen->SetActive(false);
    RunFrames();
    screen->SetActive(true);
    EXPECT_FALSE(FindDropDown());
}

TEST_F(PopupList, SelectsALanguage) {
    // The columns after KEY name the languages, which become the list's items, so the second row
    // is Frisian.
    const std::string_view table = "KEY,English,Frisian\nBoat,boat,skip\n";
    Localization::LoadCSV(Bytes(table.begin(), table.end()));
    Localization::SetLanguage("English");
    const Ref<UIPopupList> list = AddList({0, 100});
    list->isLocalized = true;
    list->gameObject()->AddComponent<LanguageSelection>();
    Open(list);
    Tap({40, 46});
    EXPECT_EQ(Localization::language(), "Frisian");
    RunSeconds(1);
    // The list is still shown in the first round. In the second it is hidden with the value
    // "English", and showing it must not take that old value for a choice and undo the new
    // language.
    for (const char* language : {"English", "Frisian"}) { // chosen elsewhere, while the list is shown or hidden
        Localization::SetLanguage(language);
        list->gameObject()->SetActive(true);
        EXPECT_EQ(Localization::language(), language);
        EXPECT_EQ(list->value(), language);
        list->gameObject()->SetActive(false);
    }

    const Ref<UIPopupList> localized = AddList({0, -100});
    localized->isLocalized = true;
    RunFrames();
    // Hidden while the language changes from Frisian to English, so the report has to be made up
    // for when the list is shown.
    localized->gameObject()->SetActive(false);
    Localization::SetLanguage("English");
    TakeLog();
    localized->gameObject()->SetActive(true);
    EXPECT_THAT(TakeLog(), ElementsAre("One")) << "a label still shows it in the old language";
}

TEST_F(PopupList, AContextMenuOpensAtThePointerAndConvertsOlderFontSettings) {
    const Ref<UIPopupList> list = AddList({-150, -100});
    // The older fields are stored while the component is disabled, so that enabling it finds and
    // converts them: a textScale of 0.5 turns the font size of 20 into 10.
    list->SetEnabled(false);
    list->openOn = UIPopupList::OpenOn::Manual;
    Store(list, "font", std::exchange(list->bitmapFont, nullptr));
    Store(list, "textScale", 0.5f);
    list->SetEnabled(true);
    EXPECT_EQ(list->fontSize, 10);
    Open(list);
    EXPECT_FALSE(UIPopupList::isOpen());

    // Leaves the pointer at (30, 100), where Show has to open the list, far from its control at
    // (-150, -100).
    Tap({30, 100});
    UICamera::SetHoveredObject(AddTouchable({30, 100}));
    list->Show();
    ASSERT_TRUE(FindDropDown());
    EXPECT_EQ(Vector2(PlaceOf(FindDropDown())), Vector2(30, 100));
}
