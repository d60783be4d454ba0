// The mouse messages that scripts get, frame by frame. Cameras and colliders are fakes, game objects and scripts real.
#include "ScriptApi/Input/SendMouseEvents.h"
#include "Runtime/Bindings/Input/BindInput.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Input/RegisterInput.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include "ScriptApi/Graphics/GUILayer.h"
#include "ScriptApi/Physics/RaycastHit.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Physics/Rigidbody2D.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>
#include <map>

using Script::Array;
using Script::Ref;
using UlmarEngine::Camera;
using UlmarEngine::CameraClearFlags;
using UlmarEngine::RaycastHit;
using UlmarEngine::RaycastHit2D;
using ScriptComponent = UlmarEngine::Component;
using ScriptGameObject = UlmarEngine::GameObject;

namespace {
// Holds the messages of the latest frame in the order they arrived, each as the object's name
// followed by one letter.
std::string s_Heard;

// A script that writes down each mouse message it gets. Describe registers the handlers under the
// names by which messages find them; six of the seven letters differ from the message's first one
// only where these would clash, as in u, g and x. Down and click need handlers of their own
// because they can also destroy an object from inside the message.
class Listener : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(Script::Description<Listener>& type) {
        type.Class<ScriptBehaviour>("Test.Listener");
        type.Method("OnMouseDown", &Listener::OnMouseDown);
        type.Method("OnMouseUp", &Listener::Hear<'u'>);
        type.Method("OnMouseClick", &Listener::OnMouseClick);
        type.Method("OnMouseDrag", &Listener::Hear<'g'>);
        type.Method("OnMouseEnter", &Listener::Hear<'e'>);
        type.Method("OnMouseOver", &Listener::Hear<'o'>);
        type.Method("OnMouseExit", &Listener::Hear<'x'>);
    }
    // The letter is a template argument, so each message gets its own method without parameters,
    // as registration needs, while the body is written once.
    template <char message> void Hear() { (s_Heard += name().Utf8()) += message; }
    void OnMouseDown() {
        Hear<'d'>();
        // Heard first, destroyed second, so the log keeps the message even if the object ends
        // itself. Most tests leave the reference empty, and then there is nothing to destroy.
        Destroy(endsWhenPressed);
    }
    void OnMouseClick() {
        Hear<'c'>();
        // Unlike Destroy, this ends the object at once, while the frame's other messages are still
        // to be sent.
        DestroyImmediate(endsWhenClicked);
    }
    Ref<ScriptGameObject> endsWhenPressed, endsWhenClicked;
};

/// A camera's properties, and the objects under the mouse in its view.
struct FakeCamera {
    // Its address identifies the camera: the natives receive this object, and Of searches for it.
    Camera script;
    // The z part of the ray's direction before it is normalised; 0 makes a ray that never gets
    // nearer to the far plane.
    float z = 1, farClipPlane = 100;
    // -1 has all bits set, so by default no layer is masked out.
    int32_t cullingMask = -1, eventMask = -1;
    CameraClearFlags clearFlags = CameraClearFlags::Skybox;
    bool hasTargetTexture = false, hasLayer = false;
    UlmarEngine::Rect pixelRect{0, 0, 100, 100};
    // An empty reference means that this kind of hit test finds nothing.
    Ref<ScriptGameObject> element, collider, collider2D;
};
// The pointers are borrowed from the fixture, which must clear the list before its cameras go.
std::vector<FakeCamera*> s_Cameras; // in the order of drawing
// The hit tests aren't told which camera they serve, so the fakes that do know it, the ray and the
// layer lookup, leave it here for them.
const FakeCamera* s_Asked;          // the one that has cast the latest ray
// What the latest raycasts were given, kept for the tests to check.
float s_Distance, s_Distance2D;
int32_t s_Layers;

// Throws for an unknown camera, so a stray native call shows up as an error instead of reading
// another camera's values.
const FakeCamera& Of(const Camera* script) {
    for (auto* camera : s_Cameras)
        if (&camera->script == script) return *camera;
    throw std::logic_error("not a camera of the test");
}
// Makes a native getter from a member pointer, returning the value as a copy.
template <auto member> auto Get(const Camera* self) { return Of(self).*member; }

/// The game objects of the fake components.
std::map<const ScriptComponent*, Ref<ScriptGameObject>> s_Owners;
// One component of each kind serves all cameras. Each hit test changes its owner in s_Owners, so
// the owner must be read before the next test of that kind.
UlmarEngine::RenderTexture s_Texture;
UlmarEngine::GUILayer s_Layer;
UlmarEngine::GUIElement s_Element;
UlmarEngine::Collider s_Collider;
UlmarEngine::Collider2D s_Collider2D;

void BindFakes(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Camera::get_allCamerasCount", +[] { return int32_t(s_Cameras.size()); });
    binder.Bind(
        "UlmarEngine.Camera::GetAllCameras", +[](Array<Ref<Camera>>& cameras) {
            // Fills the whole array it is given, which therefore must not be longer than
            // s_Cameras.
            for (int i = 0; i < cameras.Count(); ++i) cameras[i] = &s_Cameras[size_t(i)]->script;
            return int32_t(cameras.Count());
        });
    binder.Bind("UlmarEngine.Camera::get_farClipPlane", Get<&FakeCamera::farClipPlane>);
    binder.Bind(
        "UlmarEngine.Camera::get_nearClipPlane", +[](const Camera*) { return 1.0f; });
    binder.Bind("UlmarEngine.Camera::get_cullingMask", Get<&FakeCamera::cullingMask>);
    binder.Bind("UlmarEngine.Camera::get_eventMask", Get<&FakeCamera::eventMask>);
    binder.Bind("UlmarEngine.Camera::INTERNAL_get_pixelRect", Get<&FakeCamera::pixelRect>);
    binder.Bind(
        "UlmarEngine.Camera::get_clearFlags", +[](const Camera* self) { return int32_t(Of(self).clearFlags); });
    binder.Bind(
        "UlmarEngine.Camera::get_targetTexture", +[](const Camera* self) {
            return Ref<UlmarEngine::RenderTexture>(Of(self).hasTargetTexture ? &s_Texture : nullptr);
        });
    binder.Bind(
        "UlmarEngine.Camera::INTERNAL_CALL_ScreenPointToRay", +[](const Camera* self, const UlmarEngine::Vector3&) {
            s_Asked = &Of(self);
            // With z = 1 the unit direction is (0.71, 0, 0.71), so a ray must be longer than the
            // depth it covers. The origin and the mouse position play no part.
            return UlmarEngine::Ray({}, {1, 0, s_Asked->z});
        });

    binder.Bind(
        "UlmarEngine.Component::GetComponent", +[](const ScriptComponent* self, const Script::Type*) {
            // Only cameras may ask, since Of throws for anything else. The type is ignored: the
            // GUI layer is the one component a fake camera can have.
            s_Asked = &Of(static_cast<const Camera*>(self));
            return Ref<ScriptComponent>(s_Asked->hasLayer ? &s_Layer : nullptr);
        });
    // Throws for a component whose owner no hit test has recorded.
    binder.Bind(
        "UlmarEngine.Component::InternalGetGameObject", +[](const ScriptComponent* self) { return s_Owners.at(self); });
    binder.Bind(
        "UlmarEngine.GUILayer::INTERNAL_CALL_HitTest", +[](const UlmarEngine::GUILayer*, const UlmarEngine::Vector3&) {
            s_Owners[&s_Element] = s_Asked->element;
            return Ref<UlmarEngine::GUIElement>(s_Asked->element ? &s_Element : nullptr);
        });
    binder.Bind(
        "UlmarEngine.Physics::INTERNAL_CALL_Internal_Raycast",
        +[](const UlmarEngine::Vector3&, const UlmarEngine::Vector3&, RaycastHit& hit, float distance, int32_t layers) {
            s_Distance = distance;
            s_Layers = layers;
            // The collider is written even on a miss, so only the returned value tells whether the
            // hit counts.
            hit.m_Collider = &s_Collider;
            s_Owners[&s_Collider] = s_Asked->collider;
            return bool(s_Asked->collider);
        });
    binder.Bind(
        "UlmarEngine.Physics2D::INTERNAL_CALL_GetRayIntersectionNonAlloc",
        +[](const UlmarEngine::Ray&, Array<RaycastHit2D>& hits, float distance, int32_t) {
            s_Distance2D = distance;
            // Needs room for at least one hit, and reports one or none.
            hits[0].m_Collider = &s_Collider2D;
            s_Owners[&s_Collider2D] = s_Asked->collider2D;
            return int32_t(bool(s_Asked->collider2D));
        });
    binder.Bind(
        "UlmarEngine.Collider::get_attachedRigidbody",
        +[](const UlmarEngine::Collider*) { return Ref<UlmarEngine::Rigidbody>(); });
    binder.Bind(
        "UlmarEngine.Collider2D::get_attachedRigidbody",
        +[](const UlmarEngine::Collider2D*) { return Ref<UlmarEngine::Rigidbody2D>(); });
}

class MouseEvents : public testing::Test {
protected:
    MouseEvents() {
        // The mouse is placed inside the camera's rectangle, and one frame runs with nothing under
        // it. Whatever that frame makes heard is dropped, so a test starts with an empty log.
        s_Cameras = {&camera};
        GetInputManager().mousePosition = {50, 50};
        Frame();
        s_Heard.clear();
    }
    ~MouseEvents() override {
        // This runs before the members are destroyed, so the references in s_Owners are let go
        // while the script world still exists.
        s_Cameras.clear();
        s_Owners.clear();
    }
    static Ref<ScriptGameObject> Add(const char* name) {
        auto gameObject = Script::New<ScriptGameObject>(name);
        gameObject->AddComponent<Listener>();
        return gameObject;
    }
    /// The messages of one frame, each as an object's name and a letter: "Ad" means that A was pressed.
    std::string Frame(bool guiUsedMouse = false) {
        s_Heard.clear();
        ScriptingInvocation("UlmarEngine.SendMouseEvents", "DoSendMouseEvents")
            .Push(int32_t(guiUsedMouse))
            .Push(int32_t(1))
            .InvokeDiscardingException();
        // Presses and releases count for one frame only. Without this, the frame after Press would
        // report d again instead of g.
        GetInputManager().ClearFrameState();
        return s_Heard;
    }
    // The key changes before the frame runs, and stays down until Release, so plain frames in
    // between are drags.
    std::string Press() { return GetInputManager().SetKeyState(kFirstMouseButton, true), Frame(); }
    std::string Release() { return GetInputManager().SetKeyState(kFirstMouseButton, false), Frame(); }

    ScriptWorld world{{RegisterInput, BindInput, [] { BindNatives(BindFakes); }}};
    FakeCamera camera, above;
};
} // namespace

TEST_F(MouseEvents, AClick) {
    camera.collider = Add("A");
    EXPECT_EQ(Frame(), "AeAo");
    EXPECT_EQ(Press(), "AdAo");
    EXPECT_EQ(Frame(), "AgAo");
    // A click needs press and release over the same object, and comes before the up message.
    EXPECT_EQ(Release(), "AcAuAo");
    EXPECT_EQ(Frame(), "Ao");
    camera.collider = nullptr;
    EXPECT_EQ(Frame(), "Ax");
    // A press on nothing starts neither a drag nor a click.
    EXPECT_EQ(Press() + Frame() + Release(), "");
}

TEST_F(MouseEvents, ThePressedObjectGetsDragAndUp) {
    const auto a = Add("A"), b = Add("B");
    camera.collider2D = a;
    Press();
    camera.collider2D = b;
    // Drag goes to the object that was pressed, enter and over to the one now under the mouse, and
    // the old one's exit precedes the new one's enter.
    EXPECT_EQ(Frame(), "AgAxBeBo");
    // No c, because the mouse was released over B while A was pressed.
    EXPECT_EQ(Release(), "AuBo");
}

TEST_F(MouseEvents, AFruitThatAFingerCutsAsItPressesIsNotEnteredToo) {
    const auto fruit = Add("A");
    fruit->GetComponent<Listener>()->endsWhenPressed = fruit;
    camera.collider = fruit;
    // The collider still reports the fruit, yet e and o, which would follow for a living object,
    // are left out.
    EXPECT_EQ(Press(), "Ad");
    EXPECT_EQ(Release(), "Au") << "a press that has begun doesn't end";
}

TEST_F(MouseEvents, TheGUITakesTheMouseAway) {
    camera.collider = Add("A");
    Press();
    // When the GUI has used the mouse, it counts as being over nothing: A is left once, but
    // remains the pressed object until the release, which is then no click.
    EXPECT_EQ(Frame(true), "AgAx");
    EXPECT_EQ(Frame(true), "Ag");
    GetInputManager().SetKeyState(kFirstMouseButton, false);
    EXPECT_EQ(Frame(true), "Au");
}

TEST_F(MouseEvents, ADestroyedObjectGetsNothing) {
    const auto a = Add("A");
    camera.element = a;
    camera.hasLayer = true;
    Press();
    a->GetComponent<Listener>()->endsWhenClicked = a;
    // A normal release gives AcAuAo. The click handler destroys A at once, so the last two find no
    // receiver.
    EXPECT_EQ(Release(), "Ac");
    EXPECT_EQ(Frame(), "");
}

TEST_F(MouseEvents, TheLastCameraThatShowsSomethingWins) {
    s_Cameras.push_back(&above);
    camera.collider = Add("A");
    above.collider = Add("B");
    EXPECT_EQ(Frame(), "BeBo");
    above.hasTargetTexture = true;
    // A camera that draws to a texture is passed over, and the one below it gets the mouse.
    EXPECT_EQ(Frame(), "BxAeAo");
    above.hasTargetTexture = false;
    // The rectangle now starts at 50.5, just right of the mouse at 50. Moved to 50 below, it
    // contains the mouse again, since the lower edge belongs to it.
    above.pixelRect = {50.5f, 0, 100, 100};
    EXPECT_EQ(Frame(), "Ao");
    above.pixelRect.x = 50;
    above.collider = nullptr;
    above.clearFlags = CameraClearFlags::Depth;
    EXPECT_EQ(Frame(), "Ao");
    // A solid background hides what lies below even where nothing is hit, whereas clearing only
    // the depth lets the lower camera answer.
    above.clearFlags = CameraClearFlags::SolidColor;
    EXPECT_EQ(Frame(), "Ax");
}

TEST_F(MouseEvents, MasksAndDistances) {
    camera.cullingMask = 0xff;
    camera.eventMask = 0xf0f;
    Frame();
    // 0xff & 0xf0f is 0b1111, and without layer 2 it is 0b1011.
    EXPECT_EQ(s_Layers, 0b1011); // layer 2 is always ignored
    // From the near plane at 1 to the far plane at 100 there are 99 units of depth. Divided by the
    // direction's z of 1/√2, that makes a ray of about 140; the 3D ray is 1 longer.
    EXPECT_FLOAT_EQ(s_Distance2D, 99 * std::sqrt(2.0f));
    EXPECT_FLOAT_EQ(s_Distance, s_Distance2D + 1);
    camera.z = 0;
    Frame();
    EXPECT_TRUE(std::isinf(s_Distance2D));

    camera.eventMask = 0; // the event mask doesn't apply to GUI elements
    camera.hasLayer = true;
    camera.element = Add("A");
    camera.collider = Add("B");
    // The fake raycast would report B whatever layers it got, so B's silence isn't due to the mask
    // passed to it.
    EXPECT_EQ(Frame(), "AeAo");
}

TEST(MouseEventsAlone, WorkWithoutCameras) {
    // The fakes aren't bound here, unlike in the fixture's world.
    ScriptWorld world({RegisterInput, BindInput});
    ScriptingInvocation("UlmarEngine.SendMouseEvents", "DoSendMouseEvents")
        .Push(0)
        .Push(1)
        .InvokeDiscardingException(); // an error report would fail the test
}
