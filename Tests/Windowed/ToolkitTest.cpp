// The widget toolkit under a real mouse and keyboard, in the sample's market.
#include "Samples/Levels/Market/Market.h"
#include "Samples/Scripts/Market/Market.h"
#include "Samples/Scripts/SampleScripts.h"
#include "Samples/Workshop/Screens/ThemedScreen.h"
#include "ScriptApi/Services/Application.h"
#include "Tests/Support/WindowedGame.h"
#include "Toolkit/Buttons/UIKeyNavigation.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Text/BrixText.h"
#include <gmock/gmock.h>

using namespace UlmarEngine::Brix;

// The steps build on each other: the name typed first is the one that the ledger shows after the
// purchase.
TEST(ToolkitInAWindow, TakesClicksDragsTypingAndTheWheel) {
    constexpr int kWidth = 600, kHeight = 400;
    WindowedGame game({{"Market", MakeMarket}}, {kWidth, kHeight, RegisterSampleScripts});
    GameObject::Find("Camera")->SetActive(false); // the harbour is slow to draw in software
    UICamera::first()->tooltipDelay = 1000;       // no click becomes a long press on a busy machine
    game.RunFrames(2);
    const Ref<Market> market = UlmarEngine::Object::FindObjectOfType<Market>();
    // Positions are turned into pixels by the toolkit's own camera, and y is turned over: 300
    // above the lower edge is 400 - 300 = 100 in the window.
    const auto find = [](const char* name) {
        const Vector3 point =
            UICamera::mainCamera()->WorldToScreenPoint(GameObject::Find(name)->transform()->position());
        return Vector2{point.x, kHeight - point.y};
    };

    game.Click(find("Your name field"));
    game.Type("adx");
    game.PressKey("BackSpace");
    // "adx" without its last letter and with this added is "ada 1wd". The field drops the digit
    // and starts each word with a capital, which leaves "Ada Wd".
    game.Type("a 1wd");
    EXPECT_EQ(market->customer->label->text().Utf8(), "Ada Wd");
    game.PressKey("Return");
    EXPECT_FALSE(market->customer->isSelected());

    market->customer->SetIsSelected(true); // as Tab does from another field
    // The field still holds "Ada Wd". Since it was selected anew, typing replaces that text.
    game.Type("Eve");
    EXPECT_EQ(market->customer->value().Utf8(), "Eve") << "the next key is the field's";
    // Takes the handlers out and leaves an empty list, so that the next Return only selects the
    // field again. They are put back below.
    const EventDelegateList greeting = std::exchange(market->customer->onSubmit, {});
    EventDelegate::Add(market->customer->onSubmit, [&] { market->customer->SetIsSelected(true); });
    game.PressKey("Return");
    game.Type("lyn");
    EXPECT_EQ(market->customer->value().Utf8(), "Evelyn") << "as in a chat that stays open";
    market->customer->onSubmit = greeting;
    // The purchase below has to be made under the first name again.
    market->customer->SetValue("Ada Wd");
    market->customer->SetIsSelected(false);

    // The lot is taken at the basket's height, so the drag is level.
    const Vector2 basket = find("Basket"), lot{find("Rows").x, basket.y};
    game.Drag(lot, basket);
    EXPECT_EQ(market->slots->transform()->childCount(), 1);
    game.Click(find("Buy button"));
    game.Click(find("Ledger toggle"));
    // Symbols for colours and the like are stripped first, so that the pattern has to match only
    // the words.
    EXPECT_THAT(BrixText::StripSymbols(market->ledger->textLabel->text()).Utf8(),
                testing::MatchesRegex("[^\n]*opens[^\n]*\nGood day, Ada Wd!\nAda Wd pays.*"));

    game.MoveMouse(lot);
    // Turning towards the user moves the clipped area down, and y grows upwards, so the offset
    // becomes negative.
    game.TurnWheel(-3);
    EXPECT_LT(market->lots->GetComponentInParent<UIPanel>()->clipOffset().y, 0);
}

TEST(ToolkitInAWindow, LightsAButtonForWhoeverComesToALevelByKeys) {
    const auto makeMenu = [](const Ref<Transform>& scene) {
        const Ref<Transform> eye = Place(scene, "Eye");
        AddComponent(eye, "Camera");
        ThemedScreen screen(scene, eye);
        const Ref<UIButton> button = screen.AddButton(screen.root, "Play", {0, 0, 100, 44});
        AddScript<UIKeyNavigation>(button->transform())->startsSelected = true;
    };
    WindowedGame game({{"Title", makeMenu}, {"Map", makeMenu}}, {.registerScripts = RegisterSampleScripts});
    const auto isLit = [] { return UICamera::IsHighlighted(GameObject::Find("Play button")); };
    game.MoveMouse({10, 10});
    EXPECT_FALSE(isLit());

    // Has to be set before the level is loaded, since the button is lit at the start only for
    // someone who doesn't use the mouse.
    UICamera::SetCurrentScheme(UICamera::ControlScheme::Controller);
    Application::LoadLevel("Map");
    game.RunFrames(5);
    EXPECT_TRUE(isLit());
    // The pointer has to change its place, from x = 10 to 20, for the mouse to take over again and
    // the light to go out.
    game.MoveMouse({20, 10});
    EXPECT_FALSE(isLit());
}
