// The market as a customer uses it.
#include "Samples/Levels/Market/Market.h"
#include "Platform/App/Input/DeskEvent.h"
#include "Runtime/Player/EngineInterface.h"
#include "Samples/Scripts/Market/Lot.h"
#include "Samples/Scripts/Market/Market.h"
#include "Samples/Scripts/SampleScripts.h"
#include "ScriptCore/Format.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/Reports.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Panels/UIPanel.h"
#include <gmock/gmock.h>

using namespace UlmarEngine::Brix;

namespace {
// Plays one finger by replacing the two callbacks through which UICamera asks for touches. They
// hold this object's address, so no frame may run after it is gone.
class Customer {
public:
    static constexpr int kHeight = 300; // the screen's height in pixels

    Customer() {
        UICamera::GetInputTouchCount = [this] { return int(m_Finger.has_value()); };
        // Valid only while the count above is one, since an empty finger has nothing to return.
        UICamera::GetInputTouch = [this](int) { return *m_Finger; };
        game.RunFrames(3);
    }

    /// The object's position on the screen.
    static Vector2 Find(const char* name) {
        return UICamera::mainCamera()->WorldToScreenPoint(GameObject::Find(name)->transform()->position());
    }
    // With four steps the finger moves to 0.25, 0.5, 0.75 and 1 of the way. With none it goes
    // straight from Began to Ended, which makes a tap, and the division isn't reached.
    void Drag(const Vector2& from, const Vector2& to, int steps = 4) {
        Send(TouchPhase::Began, from);
        for (int i = 1; i <= steps; ++i) Send(TouchPhase::Moved, Vector2::Lerp(from, to, float(i) / float(steps)));
        Send(TouchPhase::Ended, to);
    }
    void Tap(const Vector2& at) { Drag(at, at, 0); }
    // Desk events count y from the top, hence the subtraction. The pointer moves there first so
    // that the wheel turns over the right object, and the last frames let the scrolling run on.
    void TurnWheel(const Vector2& at, double steps) {
        UICamera::SetCurrentScheme(UICamera::ControlScheme::Mouse);
        for (const auto kind : {App::DeskEvent::PointerMoved, App::DeskEvent::Wheel}) {
            EngineReceiveDeskEvent({.kind = kind, .location = {at.x, kHeight - at.y}, .steps = {0, steps}});
            game.RunFrames(2);
        }
        game.RunFrames(50);
    }

    PackedGame game{{{"Market", MakeMarket}, {"Second market", MakeMarket}},
                    {.width = 450, .height = kHeight, .registerScripts = RegisterSampleScripts}};

private:
    // The finger exists just for the frames run here. After Ended, later frames therefore see no
    // touch.
    void Send(TouchPhase phase, const Vector2& position) {
        m_Finger = {0, phase, position, 1};
        game.RunFrames();
        m_Finger.reset();
    }
    std::optional<UICamera::Touch> m_Finger;
};

// Compares numbers instead of taking the last child, because a few row objects serve a thousand
// lots. At least one row must exist.
std::string GetLastLot() {
    Ref<Lot> last;
    for (const Ref<Lot>& lot : GameObject::Find("Rows")->GetComponentsInChildren<Lot>())
        if (!last || lot->number > last->number) last = lot;
    return last->subtitle->text().Utf8();
}

void GoShopping() {
    Customer customer;
    const Ref<Market> market = UlmarEngine::Object::FindObjectOfType<Market>();
    const Vector2 firstLot = Customer::Find("Rows"), basket = Customer::Find("Basket");
    // Neither of these two drags ends on the basket: one goes sideways, the other reaches the
    // basket's column but stays at the lot's height. The total must remain zero.
    customer.Drag(firstLot, firstLot + Vector2{150, 0});
    customer.Drag(firstLot, {basket.x, firstLot.y - 1});
    EXPECT_EQ(market->total->text(), "0 $");
    // This drag starts on a row at about the basket's height and buys, and so does the tap after
    // it, which makes two slots.
    customer.Drag({firstLot.x, basket.y + 10}, basket);
    customer.Tap(firstLot);
    EXPECT_EQ(market->slots->transform()->childCount(), 2);

    // Read before the purchase, to be compared with the coins that are missing from 250
    // afterwards: a total of 30 $ must leave 220.
    const String total = market->total->text();
    customer.Drag(Customer::Find("Buy button"), Customer::Find("Buy button"), 60); // a finger that rests for a second
    EXPECT_EQ(total, Format("{0} $", 250 - market->coins));
    EXPECT_LT(market->coins, 250);

    customer.TurnWheel(firstLot, -1);
    const Ref<UIPanel> view = GameObject::Find("Rows")->transform()->parent()->GetComponent<UIPanel>();
    EXPECT_GT(-view->clipOffset().y, 2 * market->lots->itemSize);

    const Vector2 bar = Customer::Find("Position");
    customer.Drag(bar, bar - Vector2{0, 120});
    EXPECT_EQ(GetLastLot(), "Lot 1000 of 1,000");
    EXPECT_LT(GameObject::Find("Rows")->transform()->childCount(), 10);

    // The first tap opens the drop-down, and the second picks the entry 10 pixels to the left and
    // 40 below.
    customer.Tap(Customer::Find("Language"));
    customer.game.RunFrames(10);
    customer.Tap(Customer::Find("Language") - Vector2{10, 40});
    EXPECT_EQ(GetLastLot(), "Posten 1000 von 1.000");
    EXPECT_THAT(market->ledger->paragraphs()[0].text.Utf8(), testing::HasSubstr("Der Markt"));

    // Another level shares the theme and keeps the language, and an open drop-down doesn't outlast the change.
    customer.Tap(Customer::Find("Language"));
    // Kept across the change of level, to show that the second market uses this very atlas and not
    // a copy.
    const Ref<UIAtlas> atlas = market->warePrefab->atlas();
    customer.game.LoadLevel("Second market");
    customer.game.RunFrames(3);
    customer.Tap(firstLot);
    const Ref<Market> second = UlmarEngine::Object::FindObjectOfType<Market>();
    EXPECT_FALSE(market);
    EXPECT_EQ(second->warePrefab->atlas(), atlas);
    EXPECT_EQ(second->slots->transform()->childCount(), 1);
    EXPECT_THAT(GetLastLot(), testing::StartsWith("Posten"));
    EXPECT_THAT(TakeReports(), testing::IsEmpty());
}

/// The failures of a child process are lost unless it prints them.
int PrintFailures() {
    const testing::TestResult& result = *testing::UnitTest::GetInstance()->current_test_info()->result();
    for (int i = 0; i < result.total_part_count(); ++i) std::cerr << result.GetTestPartResult(i);
    return result.Failed();
}
} // namespace

// In a child process, like the other tests here, which fork.
TEST(Market, SellsWhatIsDraggedIntoTheBasket) {
    // The comma runs the shopping first and then exits with 0 only if nothing failed.
    EXPECT_EXIT((GoShopping(), exit(PrintFailures())), testing::ExitedWithCode(0), "");
}
