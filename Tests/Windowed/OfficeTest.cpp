// The sample's office, used as a player uses it.
#include "Samples/Levels/Office/Office.h"
#include "Samples/Scripts/Office/Instruments.h"
#include "Samples/Scripts/SampleScripts.h"
#include "Samples/Scripts/Title/WayBack.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/UI/Text/Text.h"
#include "Tests/Support/WindowedGame.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;

/// The centre of an element in the window. A canvas that isn't an overlay needs its camera.
static Vector2 FindInWindow(const char* path, const Ref<Camera>& camera = nullptr) {
    const auto element = GameObject::Find(path)->GetComponent<RectTransform>();
    // The rectangle is in the element's own space. On an overlay canvas, world positions are
    // already pixels of the screen; on another canvas the camera has to project them.
    const Vector3 world = element->TransformPoint(element->rect().center());
    const Vector3 point = camera ? camera->WorldToScreenPoint(world) : world;
    // The screen counts y from its lower edge, the mouse from the upper one.
    return {point.x, float(Screen::height()) - point.y};
}

TEST(Office, LogsABoatThatWasTypedIn) {
    WindowedGame game({{"Office", MakeOffice}}, {.registerScripts = RegisterSampleScripts});
    const auto instruments = GameObject::Find("Instruments")->GetComponent<Instruments>();
    const Ref<RectTransform> entries = instruments->logbook->list->content();

    game.Click(FindInWindow("Desk/Name"));
    game.Type("ada");
    game.Click(FindInWindow("Desk/Log"));
    // The newest boat is the first entry, and the entry's second child holds the text. The name
    // typed in small letters is logged as "Ada".
    EXPECT_THAT(entries->GetChild(0)->GetChild(1)->GetComponent<UI::Text>()->text().Utf8(), testing::HasSubstr("Ada"));

    // The card is seen through the camera, unlike the desk's fields above, so the camera has to be
    // passed.
    game.MoveMouse(FindInWindow("Card/List", instruments->eye));
    game.TurnWheel(-1);
    EXPECT_GT(entries->anchoredPosition().y, 0);

    const float fieldOfView = instruments->eye->fieldOfView();
    const auto right = float(Screen::width());
    const float slider = WayBack::GetPlace().yMax() + 68;
    // The slider is at the right edge, 68 pixels below the way back. Forty pixels to the right
    // have to widen the view by more than 10 degrees.
    game.Drag({right - 100, slider}, {right - 60, slider});
    EXPECT_GT(instruments->eye->fieldOfView(), fieldOfView + 10);
}
