// The mouse's messages in the real player, where a finger counts as the mouse.
#include "Packer/Authoring.h"
#include "Platform/App/SteppedMachine.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/TouchWindow.h"
#include <gtest/gtest.h>

using namespace UlmarEngine;

namespace {
// The screen shows 64 / 8 = 8 units across. The camera's orthographic size is half the height, 64
// / 8 / 2 = 4, so one unit covers exactly eight pixels.
constexpr int kScreenSize = 64, kPixelsPerUnit = 8;
std::string s_Heard;

class Visitor : public ScriptBehaviour {
public:
    static void Describe(Description<Visitor>& type) {
        type.Class<ScriptBehaviour>("Test.Visitor");
        type.Method("OnMouseDown", &Visitor::Hear<'d'>);
        type.Method("OnMouseDrag", &Visitor::Hear<'g'>);
        type.Method("OnMouseClick", &Visitor::Hear<'c'>);
        type.Method("OnMouseUp", &Visitor::Hear<'u'>);
        type.Method("OnMouseExit", &Visitor::Hear<'x'>);
    }
    // Notes who heard what: the object's name, then the letter of the message, as in "Cartd".
    template <char message> void Hear() { (s_Heard += name().Utf8()) += message; }
};

/// Rigid bodies whose colliders are on child objects beside them.
void MakeSquare(const Ref<Transform>& scene) {
    AddComponent(Place(scene, "Eye", {0, 0, -10}), "Camera",
                 {{"orthographic", true}, {"orthographic size", float(kScreenSize) / kPixelsPerUnit / 2}});
    // One body for 3D physics and one for 2D. Their shapes lie one unit to the right, at -3 + 1 =
    // -2 and 1 + 1 = 2, which is where the test taps.
    for (const auto& [name, dimension, x] : {std::tuple("Cart", "", -3), {"Kite", "2D", 1}}) {
        const Ref<Transform> body = Place(scene, name, {float(x), 0, 0});
        AddComponent(body, (std::string("Rigidbody") + dimension).c_str(), {{"m_IsKinematic", true}});
        body->gameObject()->AddComponent<Visitor>();
        const Ref<Transform> shape = Place(body, "Shape", {1, 0, 0});
        AddComponent(shape, (std::string("BoxCollider") + dimension).c_str());
        // The shape listens too, so a message sent to the collider's object instead of the body
        // would appear as "Shape".
        shape->gameObject()->AddComponent<Visitor>();
    }
}
} // namespace

TEST(MouseInLevels, BodiesHearForTheirCollidersInEachLevelAndGame) {
    // Two games in turn, each loading the level twice, show that nothing of the mouse's state is
    // carried over.
    for (int start = 0; start < 2; ++start) {
        PackedGame game({{"Square", MakeSquare}, {"Empty", [](auto& scene) { Place(scene, "Nothing"); }}},
                        {.width = kScreenSize, .height = kScreenSize, .registerScripts = RegisterTypes<Visitor>});
        TouchWindow window(game.GetMachine(), kScreenSize, kScreenSize);
        // Holds a finger down for two frames, the first for the press and the second for the drag,
        // and lifts it before a third. Returns what was heard since the last look, and clears it.
        auto tapAt = [&](int x) {
            const int finger = game.GetMachine().PressFinger(window.FromMiddle(x * kPixelsPerUnit, 0));
            game.RunFrames(2);
            game.GetMachine().LiftFinger(finger);
            game.RunFrames();
            return std::exchange(s_Heard, {});
        };
        for (int load = 0; load < 2; ++load) {
            EXPECT_EQ(tapAt(-2), "CartdCartgCartcCartu");
            // Cart was still under the mouse after its tap; it hears the exit only now, before
            // Kite hears the press.
            EXPECT_EQ(tapAt(2), "CartxKitedKitegKitecKiteu");
            game.RunFrames();
            EXPECT_EQ(std::exchange(s_Heard, {}), "Kitex") << "a lifted finger points at nothing";
            EXPECT_EQ(tapAt(0), "");
            const int canceled = game.GetMachine().PressFinger(window.FromMiddle(2 * kPixelsPerUnit, 0));
            game.RunFrames();
            game.GetMachine().LiftFinger(canceled, true);
            game.RunFrames();
            // A canceled touch ends with up and exit but without a click. There is no drag, as the
            // finger was down for a single frame.
            EXPECT_EQ(std::exchange(s_Heard, {}), "KitedKiteuKitex") << "the system takes it over, as for a call";
            const int held = game.GetMachine().PressFinger(window.FromMiddle(2 * kPixelsPerUnit, 0));
            game.RunFrames();
            EXPECT_EQ(std::exchange(s_Heard, {}), "Kited");
            game.LoadLevel("Empty");
            // Lifted only after the level has changed: the click and the release have no receiver
            // left, and the empty text below shows that nobody heard them.
            game.GetMachine().LiftFinger(held); // the pressed object is gone
            game.RunFrames();
            EXPECT_EQ(tapAt(0), "");
            game.LoadLevel("Square");
        }
    }
}
