/*
 * Puts controls that hold a value into a simulated UI and checks that the value, its look and its
 * announcements agree. Three kinds of evidence are compared: what handlers append to the shared
 * log, the state of the widgets, and the colours of pixels on the screen. A typical test builds
 * its controls, runs frames so that they start, empties the log of the start announcements, and
 * then taps, drags or presses keys. Places count from the middle of a 480 by 320 screen, and
 * colours keep red in the lowest byte, so 0xFFFF0000 is blue.
 */
#include "ScriptApi/Services/PlayerPrefs.h"
#include "Tests/ToolkitControls/ControlsWorld.h"
#include "Toolkit/Buttons/UIKeyNavigation.h"
#include "Toolkit/Controls/UIColorPicker.h"
#include "Toolkit/Controls/UISavedOption.h"
#include "Toolkit/Controls/UIScrollBar.h"
#include "Toolkit/Controls/UISoundVolume.h"
#include "Toolkit/Controls/UIToggle.h"
#include "Toolkit/Controls/UIToggledObjects.h"
#include "Toolkit/Controls/UITooltip.h"
#include "Toolkit/Examples/Interface/SetColorPickerColor.h"
#include "Toolkit/Images/UITexture.h"
#include "Toolkit/Tweens/TweenScale.h"

// --- Toggles

struct Toggles : ControlsWorld {
    // The green mark lies in the middle of a white control, so the pixel at a toggle's centre
    // tells its look: green when on, white when off.
    Ref<UIToggle> AddToggle(const char* name, float x, int group = 0, const Ref<GameObject>& parent = nullptr) {
        const Ref<UIToggle> toggle = AddControl<UIToggle>({x, 0}, {60, 40}, parent);
        toggle->SetName(name);
        toggle->group = group;
        toggle->activeSprite = AddSprite("Green", {}, {20, 20}, toggle->gameObject());
        // The handler asks UIToggle::current for the name instead of capturing the toggle, so each
        // logged entry also proves that current is the toggle being announced.
        EventDelegate::Add(toggle->onChange, [this] {
            log.push_back(UIToggle::current->name().Utf8() + (UIToggle::current->value() ? "+" : "-"));
        });
        return toggle;
    }
};

TEST_F(Toggles, ARadioGroupKeepsOneChoice) {
    const Ref<UIToggle> a = AddToggle("a", -100, 1), b = AddToggle("b", 0, 1);
    a->startsActive = true;
    const Ref<UIToggledObjects> pages = b->gameObject()->AddComponent<UIToggledObjects>();
    pages->activate = {AddObject()};
    RunFrames();
    // The order in which the two toggles start is left open, hence the unordered match.
    EXPECT_THAT(TakeLog(), testing::UnorderedElementsAre("a+", "b-")) << "handlers must be called for the start values";
    EXPECT_EQ(GetColorAt({}), 0xFFFFFFFF);
    EXPECT_FALSE(pages->activate[0]->activeSelf());

    // The second tap hits the toggle that is already chosen and must do nothing, so the log below
    // holds a single pair. Within that pair the old choice goes off before the new one is
    // announced.
    Tap({});
    Tap({});
    // The marks fade rather than switch, so time has to pass before the pixels show their final
    // colours.
    RunSeconds(0.2);
    EXPECT_THAT(TakeLog(), ElementsAre("a-", "b+"));
    EXPECT_EQ(GetColorAt({}), 0xFF00FF00);
    EXPECT_EQ(GetColorAt({-100, 0}), 0xFFFFFFFF);
    EXPECT_TRUE(pages->activate[0]->activeSelf());
    EXPECT_EQ(UIToggle::GetActiveToggle(1), b);

    // A validator that refuses everything keeps a off, and b must then stay on without an
    // announcement.
    a->validator = [](bool) { return false; };
    Tap({-100, 0});
    EXPECT_THAT(log, IsEmpty());
    // By default a tap cannot turn off the chosen toggle of a group, as the double tap above
    // showed. With this flag it can, which leaves the group without an active toggle.
    b->optionCanBeNone = true;
    Tap({});
    EXPECT_FALSE(UIToggle::GetActiveToggle(1));
}

TEST_F(Toggles, TheLatestChoiceWinsWhenAGroupIsActivated) {
    const Ref<GameObject> window = AddObject();
    const Ref<UIToggle> a = AddToggle("a", -100, 1, window), b = AddToggle("b", 0, 1, window);
    a->startsActive = true;
    const Ref<GameObject> page = AddObject({}, window);
    b->gameObject()->AddComponent<UIToggledObjects>()->activate = {page};
    // The first pass sets b before a has started, so a's startsActive must not take the choice
    // back. The later passes switch to a and back to b while the window is inactive, and the page
    // must follow each time.
    for (const Ref<UIToggle>& chosen : {b, a, b}) { // the first time, the toggles have not started
        window->SetActive(false);
        chosen->SetValue(true);
        window->SetActive(true);
        RunFrames();
        EXPECT_EQ(a->value(), chosen == a);
        EXPECT_EQ(b->value(), chosen == b);
        EXPECT_EQ(page->activeSelf(), chosen == b);
    }
    // A toggle that joins a running group with startsActive set counts as the latest choice and
    // turns b off.
    const Ref<UIToggle> added = AddToggle("c", 100, 1, window);
    added->startsActive = true;
    RunFrames();
    EXPECT_TRUE(added->value());
    EXPECT_FALSE(b->value());
}

TEST_F(Toggles, ChangesByHandlersAreNotAnnouncedAndMayDisableToggles) {
    const Ref<UIToggle> bystander = AddToggle("x", 0), a = AddToggle("a", 0, 1), b = AddToggle("b", 0, 1),
                        c = AddToggle("c", 0, 1);
    RunFrames();
    a->SetValue(true);
    a->validator = [](bool choice) { return choice; }; // refuses to turn off, so that two are on
    b->SetValue(true);
    // With the validator gone, turning on c can switch off both a and b, which takes two
    // announcements in one change.
    a->validator = nullptr;
    // This runs in the middle of c's change. The bystander must take its new value without an "x+"
    // in the log, and disabling it there must not keep b from being turned off afterwards.
    EventDelegate::Add(a->onChange, [&] {
        bystander->SetValue(true);
        bystander->SetEnabled(false);
    });
    TakeLog();
    c->SetValue(true);
    EXPECT_THAT(log, ElementsAre("a-", "b-", "c+"));
    EXPECT_TRUE(bystander->value());
}

TEST_F(Toggles, AToggleThatIsOnStartsAtTheEndOfItsTweenGroup) {
    const Ref<UIToggle> toggle = AddToggle("a", 0);
    // The toggle is given the parent tween alone, so the checks on the child show that tweens of
    // the same group further down are played too.
    const Ref<TweenScale> first = Add<TweenScale>(), below = Add<TweenScale>({}, first->gameObject());
    for (const Ref<TweenScale>& tween : {first, below}) {
        tween->tweenGroup = 2;
        tween->to = {2, 2, 2};
    }
    toggle->tween = first;
    toggle->startsActive = true;
    // Two frames are too short to play the tween, so a value of 2 means that it was put at its end
    // at once.
    RunFrames(2);
    EXPECT_EQ(below->value().x, 2);
    toggle->SetValue(false);
    // About half the way back from 2 to 1 has passed, which gives 1.5: a later change is played,
    // not jumped.
    RunSeconds(0.48);
    EXPECT_NEAR(below->value().x, 1.5, 0.03);
}

TEST_F(Toggles, AnInterruptedChangeEndsWithTheLookOfTheFinalValue) {
    const Ref<UIToggle> toggle = AddToggle("a", 0);
    const Ref<TweenScale> tween = Add<TweenScale>();
    tween->to = {2, 2, 2};
    toggle->tween = tween;
    RunFrames(2);
    toggle->SetValue(true);
    // Two frames leave both the fade and the tween under way when the object is deactivated. The
    // value then changes while nothing can be animated.
    RunFrames(2);
    toggle->gameObject()->SetActive(false);
    toggle->SetValue(false);
    toggle->gameObject()->SetActive(true);
    RunSeconds(1.2);
    EXPECT_EQ(toggle->activeSprite->alpha(), 0) << "the sprite must be hidden after its fade was interrupted";

    // The handler turns the toggle off while its turning on is still being announced. The inner
    // change is the later one, so it must decide the value and the tween's direction.
    EventDelegate::Add(toggle->onChange, [&] { toggle->SetValue(false); });
    Tap({});
    RunSeconds(1.2);
    EXPECT_FALSE(toggle->value());
    EXPECT_EQ(tween->value().x, 1) << "the tween must be back at its start after a handler undid the change";
}

TEST_F(Toggles, SavedOptionsAreRestored) {
    // Runs twice, first with nothing stored and then with the stored choices. It covers the three
    // places for a UISavedOption: on a toggle, on a slider, and on the parent of a radio group.
    const auto build = [&] {
        const Ref<GameObject> options = AddObject();
        AddToggle("music", 0, 0, options)->gameObject()->AddComponent<UISavedOption>();
        const Ref<GameObject> volume = AddControl<UISlider>({}, {60, 40}, options)->gameObject();
        volume->AddComponent<UISavedOption>();
        volume->AddComponent<UISoundVolume>();
        const Ref<GameObject> choices = AddObject({}, options);
        AddToggle("easy", 0, 1, choices)->startsActive = true;
        AddToggle("hard", 0, 1, choices);
        choices->SetName("Difficulty");
        choices->AddComponent<UISavedOption>();
        RunFrames();
        return options;
    };
    Ref<GameObject> options = build();
    EXPECT_THAT(TakeLog(), testing::Contains("easy+")) << "the scene's choice must stand while none is stored";
    // The toggles come in the order in which they were built: 0 is music, 1 is easy and 2 is hard.
    options->GetComponentsInChildren<UIToggle>()[0]->SetValue(true);
    options->GetComponentsInChildren<UIToggle>()[2]->SetValue(true);
    options->GetComponentInChildren<UISlider>()->SetValue(0.25f);
    EXPECT_EQ(BrixTools::soundVolume(), 0.25f);
    // The old options must be gone before the next build, or their toggles would still belong to
    // group 1 beside the new ones.
    UlmarEngine::Object::DestroyImmediate(options);

    TakeLog();
    options = build();
    // Easy is announced as off although it has startsActive, because the stored choice goes before
    // the scene's.
    EXPECT_THAT(log, testing::UnorderedElementsAre("music+", "easy-", "hard+"));
    // The slider was never given a name by build, and its value is found under the key that ends
    // in "White".
    EXPECT_EQ(PlayerPrefs::GetFloat("Brix State: White", 0), 0.25f);
}

// --- Bars

struct Bars : ControlsWorld {
    /// Adds a bar of 200 by 20 pixels with a green foreground.
    template <class T> Ref<T> AddBar() {
        const Ref<T> bar = AddControl<T>({}, {200, 20});
        // The control's own sprite serves as the background, so the bar is white wherever the
        // green foreground is cropped away.
        bar->SetBackgroundWidget(SpriteOf(bar));
        bar->SetForegroundWidget(AddSprite("Green", {}, {200, 20}, bar->gameObject()));
        return bar;
    }
};

TEST_F(Bars, OnlyChangesOfTheShownValueNotify) {
    const Ref<UIProgressBar> bar = AddBar<UIProgressBar>(), other = AddBar<UIProgressBar>();
    // Five steps allow the values 0, 0.25, 0.5, 0.75 and 1, so 0.26 becomes 0.25.
    bar->numberOfSteps = 5;
    bar->SetValue(0.26f);
    Log(other->onChange, "other");
    // Setting the other bar here runs its handlers inside this bar's notification. The next
    // handler then checks that UIProgressBar::current is this bar again.
    EventDelegate::Add(bar->onChange, [&] { other->SetValue(bar->value()); });
    EventDelegate::Add(bar->onChange, [&] { log.push_back(UIProgressBar::current == bar ? "bar" : "lost"); });
    RunFrames();
    EXPECT_THAT(TakeLog(), testing::Contains("bar")) << "handlers must be called for the start value";
    // 0.3 rounds to 0.25, which is already shown, so nobody is told. 0.4 lies nearer to 0.5 and
    // does notify.
    bar->SetValue(0.3f);
    EXPECT_THAT(log, IsEmpty());
    bar->SetValue(0.4f);
    EXPECT_THAT(log, ElementsAre("other", "bar"));
    EXPECT_EQ(bar->value(), 0.5f);
    // Values beyond the range are clamped to 1.
    bar->SetValue(7);
    EXPECT_EQ(bar->value(), 1);
}

TEST_F(Bars, ForegroundsAreCroppedOrFilledAndThumbsStayInsideTheBorders) {
    using enum UIProgressBar::FillDirection;
    const Ref<UIProgressBar> bar = AddBar<UIProgressBar>();
    // The frame's borders take 4 pixels on each side, which leaves 200 by 100 for the thumb. At
    // 0.25 from the left it stands at -100 + 0.25 * 200 = -50.
    const Ref<UISprite> foreground = AddSprite("Frame", {}, {208, 108}, bar->gameObject());
    bar->SetForegroundWidget(foreground);
    bar->thumb = AddObject({}, bar->gameObject())->transform();
    bar->SetValue(0.25f);
    // Each case holds the direction, the visible part as left, bottom, right and top fractions,
    // and the thumb's place. The cropped part keeps to the side where the bar begins. The last
    // direction, TopToBottom, stays in force for the rest of the test.
    const std::tuple<UIProgressBar::FillDirection, Vector4, Vector3> kCases[] = {
        {LeftToRight, {0, 0, 0.25f, 1}, {-50, 0, 0}},
        {RightToLeft, {0.75f, 0, 1, 1}, {50, 0, 0}},
        {BottomToTop, {0, 0, 1, 0.25f}, {0, -25, 0}},
        {TopToBottom, {0, 0.75f, 1, 1}, {0, 25, 0}}};
    for (const auto& [direction, region, thumb] : kCases) {
        bar->SetFillDirection(direction);
        EXPECT_EQ(foreground->drawRegion(), region);
        EXPECT_EQ(PlaceOf(bar->thumb), thumb);
    }
    RunFrames();
    bar->transform()->SetLocalScale({}); // as in a window that grows from nothing
    // An empty cropped foreground is disabled. The thumb cannot be placed properly at scale zero,
    // so its place must be made good once the bar has a size again.
    bar->SetValue(0);
    EXPECT_FALSE(foreground->enabled());
    bar->transform()->SetLocalScale(Vector3::one());
    RunFrames();
    EXPECT_EQ(PlaceOf(bar->thumb), Vector3(0, 50, 0));
    foreground->SetAnchor(bar->gameObject());
    // The anchored foreground grows to 208 as well. Without the borders that leaves 200, so the
    // thumb for value 0 moves up to 100 though the value did not change.
    SpriteOf(bar)->SetHeight(208); // as an anchored bar when the device is turned
    RunFrames();
    EXPECT_EQ(PlaceOf(bar->thumb), Vector3(0, 100, 0));
    // Brings the foreground back and makes the next SetValue(0) a real change.
    bar->SetValue(1);

    // A filled foreground shows its value by the fill amount, so it stays enabled at 0, and a
    // radial fill keeps its own direction.
    foreground->SetType(UISprite::Type::Filled);
    bar->SetValue(0);
    EXPECT_TRUE(foreground->enabled());
    EXPECT_EQ(foreground->fillDirection(), UISprite::FillDirection::Radial360);
    // A straight fill, by contrast, is turned to suit the bar: vertical, and inverted because it
    // begins at the top.
    foreground->SetFillDirection(UISprite::FillDirection::Horizontal);
    bar->SetValue(0.5f);
    EXPECT_EQ(foreground->fillDirection(), UISprite::FillDirection::Vertical);
    EXPECT_TRUE(foreground->invert());
    EXPECT_EQ(foreground->fillAmount(), 0.5f);
}

TEST_F(Bars, ASliderJumpsToAPressOnItsTrackButNotOnItsThumb) {
    const Ref<UISlider> slider = AddBar<UISlider>();
    slider->foregroundWidget()->SetPivot(UIWidget::Pivot::Left); // which moves its transform to the track's end
    slider->thumb = AddTouchable({}, {30, 30}, slider->gameObject())->transform();
    slider->onDragFinished = Logger("finished");
    RunFrames();
    Tap({-50, 0});
    // The press is 50 of 200 pixels from the left end. The tolerance is about one pixel, 1 / 200 =
    // 0.005.
    EXPECT_NEAR(slider->value(), 0.25, 0.006);
    EXPECT_EQ(GetColorAt({-80, 0}), 0xFF00FF00);
    EXPECT_EQ(GetColorAt({0, 0}), 0xFFFFFFFF);
    RunFrames(2);
    // The thumb now reaches from -65 to -35, so this press lands on it 10 pixels off its middle.
    // Dragging by 100 pixels adds 0.5 to 0.25; a jump to the finger would have ended at 0.8
    // instead.
    LiftFinger(Swipe({-40, 0}, {60, 0}));
    EXPECT_NEAR(slider->value(), 0.75, 0.006);
    EXPECT_THAT(log, ElementsAre("finished", "finished"));
    // 0.75 + 0.5 exceeds the range and ends at 1.
    slider->OnPan({0.5f, 0});
    EXPECT_EQ(slider->value(), 1);
}

TEST_F(Bars, AnArrowKeyMovesItsOwnSliderAsLongAsItIsHeld) {
    UICamera::first()->horizontalPanAxisName = "Horizontal";
    const Ref<UISlider> music = AddControl<UISlider>({0, 50}), sound = AddControl<UISlider>({0, -50});
    for (const Ref<UISlider>& slider : {music, sound}) {
        slider->SetValue(0.5f);
        // Restricting navigation to up and down leaves the left and right arrows to the slider.
        slider->gameObject()->AddComponent<UIKeyNavigation>()->constraint = UIKeyNavigation::Constraint::Vertical;
    }
    RunFrames();
    UICamera::SetHoveredObject(music->gameObject());
    SetKey(KeyCode::RightArrow, true);
    // A held key moves the value by 1 per second, so 0.2 seconds lead from 0.5 to 0.7.
    RunSeconds(0.2);
    SetKey(KeyCode::RightArrow, false);
    RunFrames();
    TypeKey(KeyCode::DownArrow);
    // The wait would reveal a movement that went on after the key was released or that passed to
    // the newly selected slider.
    RunSeconds(0.5);
    EXPECT_EQ(UIKeyNavigation::current()->gameObject(), sound->gameObject());
    EXPECT_NEAR(music->value(), 0.7f, 0.01f);
    EXPECT_EQ(sound->value(), 0.5f);
}

TEST_F(Bars, KeysMoveASliderWhoseHandlerRoundsItsValue) {
    const Ref<UISlider> volume = AddControl<UISlider>();
    volume->SetValue(0);
    EventDelegate::Add(volume->onChange, [=] { volume->SetValue(Mathf::Round(volume->value() * 10) / 10); });
    // Each step of 0.02 alone is rounded back to 0 by the handler. The slider has to remember the
    // unrounded sum for 25 steps to reach 0.5.
    for (int i = 0; i < 25; ++i) volume->OnPan({0.02f, 0});
    EXPECT_NEAR(volume->value(), 0.5f, 1e-3f);
}

TEST_F(Bars, AScrollBarsMiddleFollowsThePointerAndOlderBarsAreUpgraded) {
    const Ref<UIScrollBar> bar = AddBar<UIScrollBar>();
    bar->SetBarSize(0.5f);
    RunFrames();
    // A bar that fills half of the track can move its middle from -50 to 50, so -25 stands for
    // (-25 + 50) / 100 = 0.25.
    Tap({-25, 0});
    EXPECT_NEAR(bar->value(), 0.25, 0.011);

    const Ref<UIScrollBar> oldBar = AddBar<UIScrollBar>();
    const Ref<UISlider> oldSlider = AddBar<UISlider>();
    // Writes to a field by its name, as loading stored data would. The field's own type makes the
    // value from the int, so the helper need not know that type.
    const auto storeVertical = [](const AnyRef& control, const char* name) {
        const Field* field = control.Object()->GetType().FindField(name);
        const int vertical = 1;
        field->Set(control.Object(), field->type->GetValue(&vertical));
    };
    // The same stored 1 means different directions: the scroll bar runs from the top, the slider
    // from the bottom. Both fields are written before the first frames, in which the controls
    // start.
    storeVertical(oldBar, "mDir");
    storeVertical(oldSlider, "direction");
    Store(oldSlider, "rawValue", 0.5f);
    oldBar->SetBarSize(0.25f);
    RunFrames();
    EXPECT_EQ(oldBar->foregroundWidget()->drawRegion(), Vector4(0, 0.75f, 1, 1));
    EXPECT_EQ(oldSlider->foregroundWidget()->drawRegion(), Vector4(0, 0, 1, 0.5f));
}

// --- The tooltip and the colour picker

using Tooltip = ControlsWorld;

TEST_F(Tooltip, FitsItsTextStaysOnScreenAndFadesOut) {
    const Ref<UITooltip> replaced = Add<UITooltip>(), tooltip = Add<UITooltip>();
    tooltip->background = AddSprite("Blue", {}, {10, 10}, tooltip->gameObject());
    tooltip->text = AddLabel("", tooltip->gameObject());
    tooltip->text->SetOverflowMethod(UILabel::Overflow::ResizeFreely);
    tooltip->background->SetRawPivot(UIWidget::Pivot::TopLeft);
    tooltip->text->SetRawPivot(UIWidget::Pivot::TopLeft);
    tooltip->text->transform()->SetLocalPosition({5, -5, 0});
    // Of two tooltips the first one goes away, and the static functions must still reach the
    // remaining one.
    UlmarEngine::Object::DestroyImmediate(replaced);
    const Ref<GameObject> subject = AddTouchable({-100, 0});
    // Leaves the pointer 5 pixels from the lower right corner, where a tooltip has no room.
    Tap({235, -155});
    EXPECT_EQ(tooltip->background->alpha(), 0);

    UICamera::ShowTooltip(subject);
    UITooltip::Show("Hello");
    EXPECT_TRUE(UITooltip::isVisible());
    RunFrames();
    // The alpha is the square of the fade's progress, so a progress of 0.2 gives 0.04.
    EXPECT_NEAR(tooltip->background->alpha(), 0.2 * 0.2, 1e-4);
    RunSeconds(1);
    // The text with its margins needs 60 by 30 pixels. The top left corner is therefore moved back
    // from the right edge at 240 and up from the lower edge at -160.
    EXPECT_EQ(PlaceOf(tooltip).x, 240 - 60);
    EXPECT_EQ(PlaceOf(tooltip).y, -160 + 30);
    EXPECT_EQ(GetColorAt({239, -160}), 0xFFFF0000);

    UICamera::HideTooltip();
    RunSeconds(1);
    EXPECT_FALSE(UITooltip::isVisible());
    EXPECT_EQ(tooltip->text->alpha(), 0);

    // A text shown without a subject stays. Once it belongs to a subject, destroying that object
    // must hide it.
    UITooltip::Show("Saved");
    RunFrames();
    EXPECT_TRUE(UITooltip::isVisible());
    UICamera::ShowTooltip(subject);
    UITooltip::Show("Hello");
    UlmarEngine::Object::DestroyImmediate(subject);
    RunFrames();
    EXPECT_FALSE(UITooltip::isVisible());
}

using ColorPicker = ControlsWorld;

TEST_F(ColorPicker, PicksTheColourThatItShows) {
    // The first argument picks the hue and the second the brightness, from black at 0 over the
    // full hue at 0.5 to white at 1. Red at 0.25 is thus half as bright, and the right end holds
    // greys.
    EXPECT_EQ(UIColorPicker::Sample(0, 0.25f), Color(0.5f, 0, 0));
    EXPECT_EQ(UIColorPicker::Sample(1, 0.5f), Color::grey());
    EXPECT_EQ(UIColorPicker::Sample(0.3f, 1), Color::white());

    const Ref<GameObject> field = AddWidget<UITexture>({}, {140, 100})->gameObject();
    BrixTools::AddWidgetCollider(field);
    const Ref<UIColorPicker> picker = field->AddComponent<UIColorPicker>();
    picker->selectionWidget = AddWidget({}, {4, 4});
    picker->value = {0, 0, 1};
    const Ref<SetColorPickerColor> swatch = AddControl<SetColorPickerColor>({150, 0});
    EventDelegate::Add(picker->onChange, New<EventDelegate>(swatch, "SetToCurrent"));
    field->transform()->SetLocalScale({}); // as in a window that grows from nothing
    RunFrames(2);
    field->transform()->SetLocalScale(Vector3::one());
    RunFrames(2);
    // The field reaches from -70 to 70, and -70 + 140 * 4 / 7 = 10. The zero scale before must not
    // have spoilt this place.
    EXPECT_NEAR(PlaceOf(picker->selectionWidget).x, 10, 0.01) << "blue is at 4/7 of the width";
    EXPECT_EQ(GetColorAt({11, 1}), 0xFFFF0000) << "the field shows blue one texel further right";
    EXPECT_EQ(GetColorAt({150, 0}), 0xFFFF0000);

    // -30 is 40 of 140 pixels from the left, or 2/7, where the hue is green. Halfway up it has its
    // full strength.
    const int finger = PressFinger({-30, 0});
    EXPECT_NEAR(picker->value.g, 1, 0.02);
    EXPECT_NEAR(picker->value.r, 0, 0.02);
    // The finger leaves the field, so the point is held at the lower edge, where each hue is
    // black.
    MoveFinger(finger, {-30, -150});
    EXPECT_EQ(picker->value, Color::black());
    EXPECT_NEAR(PlaceOf(picker->selectionWidget).y, -50, 0.01);
    LiftFinger(finger);

    field->AddComponent<UIKeyNavigation>();
    UICamera::first()->verticalPanAxisName = "Pan";
    // Black does not tell which hue was chosen, so the picker must start from its remembered
    // point. Half a second moves it up half the height, back to full green.
    HoldStick("Pan", 1, 0.5);
    EXPECT_NEAR(picker->value.g, 1, 0.02) << "a stick must move the point up from black";
    EXPECT_NEAR(picker->value.r, 0, 0.02);
    EXPECT_NEAR(PlaceOf(picker->selectionWidget).y, 0, 0.01);
}

TEST_F(ColorPicker, PicksUnderTheFingerInATurnedWindowOfAPerspectiveUI) {
    const Ref<GameObject> window = BrixTools::CreateUI(true, 9)->gameObject();
    const Ref<GameObject> field = AddWidget<UITexture>({}, {140, 100}, window)->gameObject();
    // In perspective, the turned field's halves have unequal widths on the screen, so the picker
    // must find the touched point on the field's own plane.
    field->transform()->SetLocalRotation(Quaternion::Euler(0, 40, 0));
    BrixTools::AddWidgetCollider(field);
    const Ref<UIColorPicker> picker = field->AddComponent<UIColorPicker>();
    RunFrames(2);
    for (const auto& [x, green] : {std::pair{-50, 1}, {50, 0}}) { // yellow and red
        const Vector3 touched = field->transform()->TransformPoint(float(x), 0, 0);
        const Vector2 seen = BrixTools::FindCameraForLayer(9)->WorldToScreenPoint(touched);
        // Screen points count from the lower left corner but fingers from the middle, hence the
        // shift by half the screen.
        LiftFinger(PressFinger(seen - Vector2(240, 160)));
        EXPECT_NEAR(picker->value.r, 1, 0.05);
        EXPECT_NEAR(picker->value.g, green, 0.05);
    }
}
