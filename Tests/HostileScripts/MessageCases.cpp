/*
 * Pairs messages with a level in which they come and, where loading and running that level isn't
 * enough, with a trigger that causes them. For a trigger, the test loads the level, runs two
 * frames, starts to listen and only then calls it, so messages from loading don't count. The
 * listener acts inside the message, so the leader or its parent may be gone by a trigger's next
 * line. Effects that come later fall into the frames that the test runs after the trigger.
 * GetMessageCases joins the rows into one list.
 */
#include "Tests/HostileScripts/MessageCases.h"
#include "Platform/App/SteppedMachine.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Physics/CharacterController.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Player/SendMessageQueue.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Terrain/TerrainFlags.h"
#include "Runtime/Textures/RenderTexture.h"
#include "ScriptApi/EventSystems/EventSystem.h"
#include "ScriptApi/Graphics/Canvas.h"
#include "ScriptApi/Graphics/CanvasGroup.h"
#include "ScriptApi/Graphics/CanvasRenderer.h"
#include "ScriptApi/Graphics/Light.h"
#include "ScriptApi/Graphics/SkinnedMeshRenderer.h"
#include "ScriptApi/Input/KeyCode.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Object/RectTransform.h"
#include "ScriptApi/Resources/Resources.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptApi/Terrain/Terrain.h"
#include "ScriptApi/Terrain/TerrainData.h"
#include "ScriptApi/UI/Graphic.h"
#include "ScriptApi/UI/GraphicRaycaster.h"
#include "ScriptApi/UI/Text/Text.h"
#include "Tests/HostileScripts/TestLevels.h"
#include "Tests/Support/CanvasWorld.h"

namespace UlmarEngine::Hostile {
namespace {
using Until = Script::Yield::Until;
// Both coordinates stay between 0 and kScreenSize - 1, so that even the corner is a touch on the
// screen.
constexpr App::Point kMiddle = {kScreenSize / 2, kScreenSize / 2}, kCorner = {kScreenSize - 1, 1};
constexpr App::Point kOnChild = {6, kScreenSize - 6}; // the canvas button's child

// These two look the objects up anew at each call, so the leader must still exist, and for Parent
// it must have a parent. A trigger that needs the object after a message keeps the Ref instead.
Ref<GameObject> Self(LevelRun& run) { return run.leader->gameObject(); }
Ref<GameObject> Parent(LevelRun& run) { return run.leader->transform()->parent()->gameObject(); }

// ---- objects and the application

void DisableScript(LevelRun& run) { run.leader->SetEnabled(false); }
void DeactivateSelf(LevelRun& run) { Self(run)->SetActive(false); }
void DeactivateParent(LevelRun& run) { Parent(run)->SetActive(false); }
void ReactivateParent(LevelRun& run) {
    // Kept in a Ref because an action during OnDisable may move the leader, and a second lookup
    // would then find another parent. It may also destroy this one, hence the test before the
    // second call.
    const Ref<GameObject> parent = Parent(run);
    parent->SetActive(false);
    if (parent) parent->SetActive(true);
}
// Removes only the component; its game object and the twin on it stay.
void DestroyScript(LevelRun& run) { Object::DestroyImmediate(run.leader); }
void DestroySelf(LevelRun& run) { Object::DestroyImmediate(Self(run)); }
// Destroy puts the work off, so OnDisable and OnDestroy come in the frames after the trigger and
// not inside it.
void DestroyParentLater(LevelRun& run) { Object::Destroy(Parent(run)); }
// The script outlives the component that causes its messages. In "Cubes" that is the renderer,
// whose end brings OnBecameInvisible.
void DestroySender(LevelRun& run) { Object::DestroyImmediate(run.leader->sender); }
// The raycaster goes first, since the engine refuses to destroy a component that another one
// depends on.
void DestroyCanvas(LevelRun& run) {
    Object::DestroyImmediate(run.leader->helper->GetComponent<UI::GraphicRaycaster>()); // depends on the canvas
    Object::DestroyImmediate(run.leader->helper);
}
void DestroyGroup(LevelRun& run) { Object::DestroyImmediate(run.leader->GetComponent<CanvasGroup>()); }
// The copy takes over isLeader. The listener needs that, because it ignores messages until a
// leader receives one, and the original has had its Awake already.
void CopyParent(LevelRun& run) { Object::Instantiate(Parent(run)); }
// True adds the level to the running one, so that Awake comes to new scripts while the old ones
// live on.
void AddLevel(LevelRun& run) { run.game.LoadLevel("Everything", true); }
// Replaces the running level, which disables and destroys the leader along with everything else in
// it.
void ChangeLevel(LevelRun& run) { run.game.LoadLevel("Cubes"); }
void Reparent(LevelRun& run) { run.leader->transform()->SetParent(run.leader->otherParent); }
// The object's own active flag stays set, but it becomes inactive in the hierarchy, so OnDisable
// comes as well as OnTransformParentChanged.
void MoveToInactiveParent(LevelRun& run) { run.leader->transform()->SetParent(run.leader->inactiveParent); }
// Needs a level whose leader has at least one child.
void GiveAwayChild(LevelRun& run) { run.leader->transform()->GetChild(0)->SetParent(run.leader->otherParent); }
// Far enough to leave both the camera's view and any contact, so it serves the exit messages of
// physics and OnBecameInvisible alike.
void MoveAway(LevelRun& run) { run.leader->transform()->SetPosition({0, 100, 0}); }

void Pause(LevelRun&) {
    // Switched on and off again at once, because the frames after the trigger and all later tests
    // use the same game.
    EngineSetPaused(true);
    EngineSetPaused(false);
}
void LoseFocus(LevelRun&) {
    // Focus comes back at once for the same reason; both changes send the message.
    EngineSetFocus(false);
    EngineSetFocus(true);
}
// Lets the quit begin, so that OnApplicationQuit is sent, and withdraws the request as soon as a
// script receives a message. Otherwise the game that all tests share would end.
void PreventQuit(LevelRun&) {
    // A copy of the test's listener, which must be set already, since calling an empty
    // std::function throws. The copy still counts into the test's variables, because that lambda
    // holds them by reference.
    const auto listener = HostileScript::onMessage;
    HostileScript::onMessage = [&](HostileScript& receiver, std::string_view message) {
        GetInputManager().quitRequested = false;
        listener(receiver, message);
    };
    PlayerQuit(false);
    // Must happen before the return, as the wrapper refers to the local listener.
    HostileScript::onMessage = listener;
}

// A template, so that each kind of wait becomes a function with the plain signature of a trigger.
template <Until until> void Wait(LevelRun& run) { run.leader->StartCoroutine(run.leader->Wait(until)); }
// Goes on every 0.01 seconds, so there are further calls for the cells that act more than once.
void InvokeRepeatedly(LevelRun& run) { run.leader->InvokeRepeating("OnCall", 0, 0.01f); }
// Reaches everything below the parent, so the twin may be called after the leader's action has
// changed the tree.
void Broadcast(LevelRun& run) { Parent(run)->BroadcastMessage("OnCall"); }
void SendAsPlugIn(LevelRun&) {
    // Addresses the object by its name. The second message has to cope with whatever the receiver
    // of the first one did, such as destroying "Self".
    for (int i = 0; i < 2; ++i) UlmarSendMessage("Self", "OnCall", "");
}
void Log(LevelRun& run) {
    // The lambda holds a Ref and tests it, so a log line that comes after the leader's end is
    // ignored.
    Application::RegisterLogCallback([leader = run.leader](const String&, const String&, LogType) {
        if (leader) leader->Receive("LogCallback");
    });
    Debug::Log(String("Anyone there?"));
    // The callback is removed again, since the one line logged above is all that this case needs.
    Application::RegisterLogCallback({});
}

// ---- reports of the engine

void ListenToLog(LevelRun& run) {
    // Stays registered after the trigger returns, because the reports come when later frames
    // render. Once the leader is destroyed, the callback does nothing.
    Application::RegisterLogCallback([leader = run.leader](const String&, const String&, LogType) {
        if (leader) leader->Receive("LogCallback");
    });
}

// What the skinned mesh is missing: the one bone that its weights name, the renderer's whole bone
// list, or the weights and bind poses.
enum class Fault { LacksBone, LacksBones, LacksSkin };
template <Fault fault> void BreakSkin(LevelRun& run) {
    const auto mesh = New<Mesh>();
    mesh->SetVertices({{0, 0, 0}, {0, 1, 0}, {1, 0, 0}});
    mesh->SetNormals({{0, 0, -1}, {0, 0, -1}, {0, 0, -1}});
    mesh->SetTriangles({0, 1, 2});
    if (fault != Fault::LacksSkin) {
        // With LacksBone the comparison gives 1, so each vertex hangs fully on bone 1, while there
        // is one bind pose and one bone, both with index 0. With LacksBones it gives 0, which fits
        // the bind pose, but the renderer gets no bones.
        const BoneWeight weight{1, 0, 0, 0, fault == Fault::LacksBone, 0, 0, 0};
        mesh->SetBoneWeights({weight, weight, weight});
        mesh->SetBindposes({Matrix4x4::identity()});
    }
    // Several renderers with the same fault, so that the others are still there when the handler
    // of a report changes the scene. They hang under the leader's parent and thus share the fate
    // of its tree.
    for (int i = 0; i < 3; ++i) {
        const auto skinned = New<GameObject>("Skinned");
        skinned->transform()->SetParent(Parent(run)->transform(), false);
        const auto renderer = skinned->AddComponent<SkinnedMeshRenderer>();
        renderer->SetSharedMaterials({Self(run)->renderer()->sharedMaterial()});
        if (fault != Fault::LacksBones) renderer->SetBones({Self(run)->transform()});
        renderer->SetSharedMesh(mesh);
    }
    // Listening starts last, so that nothing logged during the set-up counts.
    ListenToLog(run);
}

void BreakTarget(LevelRun& run) {
    auto* target = CreateObject<::RenderTexture>();
    // A texture without width can't be created, so the report comes when the camera tries to
    // render into it.
    target->SetWidth(0);
    Unwrap<::Camera>(run.leader->sender)->SetTargetTexture(target);
    ListenToLog(run);
}

void BreakLights(LevelRun& run) {
    constexpr int kUnknownType = 9;
    // Writes the field directly into each loaded light. The report comes when a frame is rendered
    // with them.
    for (const Ref<Object>& each : Resources::FindObjectsOfTypeAll(&TypeOf<Light>()))
        UI::WriteFields(each, {{"m_Type", kUnknownType}});
    ListenToLog(run);
}

// ---- delegates

void ObserveCanvases(LevelRun& run) {
    // The event is static and the handler is never taken off, so it outlives the level. The Ref
    // inside turns it into a no-op once the leader is gone.
    Canvas::willRenderCanvases += [leader = run.leader] {
        if (leader) leader->Receive("willRenderCanvases");
    };
}
void ObserveDrivenRects(LevelRun& run) {
    // Also stays on a static event, and goes quiet in the same way.
    RectTransform::reapplyDrivenProperties += [leader = run.leader](Ref<RectTransform>) {
        if (leader) leader->Receive("reapplyDrivenProperties");
    };
}
void ReactivateDrivenRects(LevelRun& run) {
    // Subscribes first, because the event is raised while the objects are being switched off and
    // on.
    ObserveDrivenRects(run);
    ReactivateParent(run);
}
void DestroyDrivenRects(LevelRun& run) {
    // Here too the handler must be in place before the rects are destroyed.
    ObserveDrivenRects(run);
    DestroySelf(run);
}
void RebuildFont(LevelRun& run) { // a copied font's texture starts small and has to grow
    const Ref<Font> font = Object::Instantiate(Resources::GetBuiltinResource<Font>("Arial.ttf"));
    // Set on the copy, so the built-in font that others use keeps no callback from this test.
    font->SetTextureRebuildCallback([leader = run.leader] {
        if (leader) leader->Receive("textureRebuildCallback");
    });
    const auto sign = New<GameObject>("Sign");
    sign->AddComponent<Canvas>();
    const auto text = sign->AddComponent<UI::Text>();
    text->SetFont(font);
    text->SetFontSize(100);
    // With overflow in both directions no character is dropped for lack of room, so all 62 of them
    // ask for a glyph at size 100.
    text->SetHorizontalOverflow(HorizontalWrapMode::Overflow);
    text->SetVerticalOverflow(VerticalWrapMode::Overflow);
    text->SetText("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789");
}

// ---- messages of single areas

void WalkIntoCorner(LevelRun& run) { Unwrap<::CharacterController>(run.leader->sender)->Move({-3, -3, 0}); }

void ChangeTerrain(LevelRun& run) {
    // Tells the terrain's users that the heightmap has changed without editing any height.
    Unwrap<::TerrainData>(run.leader->sender.As<Terrain>()->terrainData())->UpdateUsers(TerrainChanged::kHeightmap);
}

void Resize(LevelRun& run) { run.leader->GetComponent<RectTransform>()->SetSizeDelta({-2, -2}); }
// Marks layout, vertices and material together, so one trigger serves SetLayoutHorizontal,
// SetLayoutVertical, ModifyVertices and GetModifiedMaterial at the next rebuild.
void DirtyGraphic(LevelRun& run) { run.leader->sender.As<UI::Graphic>()->SetAllDirty(); }
void DisableCanvas(LevelRun& run) { run.leader->helper.As<Behaviour>()->SetEnabled(false); }

// ---- input

void Touch(LevelRun& run, App::Point start, std::initializer_list<App::Point> way = {}) {
    // An empty way makes a tap. Drag, with two points, takes 2 + 2 + 1 = 5 frames.
    App::SteppedMachine& machine = run.game.GetMachine();
    const int finger = machine.PressFinger(start);
    // The press gets frames of its own, so that it is handled before the finger moves or lifts.
    run.game.RunFrames(2);
    for (const App::Point& point : way) {
        machine.MoveFinger(finger, point);
        // One frame for each point, or else the points between would be skipped and the drag would
        // see only the last.
        run.game.RunFrames();
    }
    machine.LiftFinger(finger);
    run.game.RunFrames();
}
void Tap(LevelRun& run) { Touch(run, kMiddle); }
// Returns to the middle, so that the finger lifts over the object on which it was pressed.
void Drag(LevelRun& run) { Touch(run, kMiddle, {kCorner, kMiddle}); }
// Drags the child and lets go over its parent, since OnDrop goes to the object under the finger
// and not to the dragged one.
void DropChild(LevelRun& run) { Touch(run, kOnChild, {kMiddle}); }
void TapHereAndElsewhere(LevelRun& run) {
    Tap(run);
    // The first tap has selected the button; this one, away from it, takes the selection off and
    // so brings OnDeselect.
    Touch(run, kCorner);
}
void TapElsewhereAndDrag(LevelRun& run) {
    // Puts the pointer somewhere else first, so that the press in the middle counts as entering
    // the object and the way to the corner as leaving it.
    Touch(run, kCorner);
    Drag(run);
}

/// Plugs in a keyboard and a mouse first, and selects Self.
template <KeyCode key> void PressKey(LevelRun& run) {
    // The test's TearDown sets the devices back, so this doesn't reach later tests.
    run.game.GetMachine().inputDevices = {.mouse = true, .touchScreen = false, .screenKeyboard = false};
    // Taken before the loop, because the leader may be destroyed by the first key press.
    const Ref<GameObject> self = Self(run);
    // Two full presses. The release between them makes the second one a new press and not a key
    // held down.
    for (const bool isPressed : {true, false, true, false}) {
        // Selects anew before each change, as an action may have moved the selection. The event
        // system itself may be gone as well, hence the test.
        if (const auto system = EventSystems::EventSystem::current()) system->SetSelectedGameObject(self);
        EngineSetKeyState(int(key), isPressed);
        run.game.RunFrames(1, 0.1);
    }
}
void TurnWheel(LevelRun& run) {
    // Called for its mouse, without which there is no wheel. The OnSubmit that it also causes is
    // ignored, as the listener looks for OnScroll only.
    PressKey<KeyCode::Return>(run);
    // The pointer has to be over the button before the wheel turns, since OnScroll goes to what
    // lies under it. Both events are handled in the frames that follow.
    EngineReceiveDeskEvent({.kind = App::DeskEvent::PointerMoved, .location = kMiddle});
    EngineReceiveDeskEvent({.kind = App::DeskEvent::Wheel, .location = kMiddle, .steps = {0, 1}});
}
} // namespace

std::vector<MessageCase> GetMessageCases() {
    // A row holds message, level, trigger and variant. Rows without a trigger rely on what loading
    // and running the level sends. The test joins message, level and variant into a name, such as
    // "OnDisable_EverythingDestroyed", so rows that share message and level need different
    // variants. Each message for scripts needs a row, or CoverEveryMessageForScripts fails.
    std::vector<MessageCase> cases = {
        {"Awake", "Everything"},
        {"Awake", "Everything", CopyParent, "Copied"},
        {"Awake", "Everything", AddLevel, "Added"},
        {"Awake", "Canvas"},
        {"OnEnable", "Everything"},
        {"OnEnable", "Everything", CopyParent, "Copied"},
        {"OnEnable", "Everything", ReactivateParent, "Reactivated"},
        {"OnEnable", "Canvas", ReactivateParent},
        {"Main", "Everything"},
        {"Start", "Everything"},
        {"FixedUpdate", "Everything"},
        {"Update", "Everything"},
        {"LateUpdate", "Everything"},
        {"OnDisable", "Everything", DisableScript, "Disabled"},
        {"OnDisable", "Everything", DeactivateParent, "Deactivated"},
        {"OnDisable", "Everything", MoveToInactiveParent, "Reparented"},
        {"OnDisable", "Everything", DestroyScript, "ScriptDestroyed"},
        {"OnDisable", "Everything", DestroySelf, "Destroyed"},
        {"OnDisable", "Everything", DestroyParentLater, "DestroyedLater"},
        {"OnDisable", "Everything", ChangeLevel, "LevelEnds"},
        {"OnDisable", "Canvas", DeactivateParent},
        {"OnDisable", "Terrain", DestroySelf},
        {"OnDestroy", "Everything", DestroyScript, "ScriptDestroyed"},
        {"OnDestroy", "Everything", DestroySelf, "Destroyed"},
        {"OnDestroy", "Everything", DestroyParentLater, "DestroyedLater"},
        {"OnDestroy", "Everything", ChangeLevel, "LevelEnds"},
        {"OnDestroy", "Canvas", DestroySelf},
        {"OnBeforeTransformParentChanged", "Everything", Reparent},
        {"OnBeforeTransformParentChanged", "Canvas", Reparent},
        {"OnTransformParentChanged", "Everything", Reparent},
        {"OnTransformParentChanged", "Everything", MoveToInactiveParent, "Inactive"},
        {"OnTransformParentChanged", "Canvas", Reparent},
        {"OnTransformChildrenChanged", "Everything", GiveAwayChild},

        {"Resumed", "Cubes", Wait<Until::NextFrame>, "NextFrame"},
        {"Resumed", "Cubes", Wait<Until::Seconds>, "Seconds"},
        {"Resumed", "Solid", Wait<Until::FixedUpdate>, "FixedUpdate"},
        {"Resumed", "Cubes", Wait<Until::EndOfFrame>, "EndOfFrame"},
        {"OnCall", "Cubes", InvokeRepeatedly, "Invoked"},
        {"OnCall", "Cubes", Broadcast, "Broadcast"},
        {"OnCall", "Cubes", SendAsPlugIn, "PlugIn"},
        {"LogCallback", "Cubes", Log},
        {"LogCallback", "Cubes", BreakSkin<Fault::LacksBone>, "LackABone"},
        {"LogCallback", "Cubes", BreakSkin<Fault::LacksBones>, "LackBones"},
        {"LogCallback", "Cubes", BreakSkin<Fault::LacksSkin>, "LackASkin"},
        {"LogCallback", "Camera", BreakTarget, "Target"},
        {"LogCallback", "Cubes", BreakLights, "Lights"},
        {"willRenderCanvases", "Canvas", ObserveCanvases},
        {"reapplyDrivenProperties", "Canvas", ReactivateDrivenRects, "Reactivated"},
        {"reapplyDrivenProperties", "Canvas", DestroyDrivenRects, "Destroyed"},
        {"textureRebuildCallback", "Canvas", RebuildFont},
        {"OnApplicationPause", "Cubes", Pause},
        {"OnApplicationFocus", "Cubes", LoseFocus},
        {"OnApplicationQuit", "Cubes", PreventQuit},
        {"OnLevelWasLoaded", "Everything"},

        {"OnBecameVisible", "Cubes"},
        {"OnBecameInvisible", "Cubes", MoveAway, "Moved"},
        {"OnBecameInvisible", "Cubes", DeactivateSelf, "Deactivated"},
        {"OnBecameInvisible", "Cubes", DestroySelf, "Destroyed"},
        {"OnBecameInvisible", "Cubes", DestroySender, "RendererDestroyed"},
        {"OnWillRenderObject", "Cubes"},
        {"OnWillRenderObject", "Spray"},
        {"OnRenderObject", "Cubes"},
        {"OnRenderObject", "Terrain"},
        {"OnPreCull", "Camera"},
        {"OnPreRender", "Camera"},
        {"OnPostRender", "Camera"},
        {"OnRenderImage", "Camera"},
        {"OnTerrainChanged", "Terrain", ChangeTerrain},

        {"OnCollisionEnter", "Solid"},
        {"OnCollisionStay", "Solid"},
        {"OnCollisionExit", "Solid", MoveAway},
        {"OnTriggerEnter", "Trigger"},
        {"OnTriggerStay", "Trigger"},
        {"OnTriggerExit", "Trigger", MoveAway},
        {"OnCollisionEnter2D", "Solid2D"},
        {"OnCollisionStay2D", "Solid2D"},
        {"OnCollisionExit2D", "Solid2D", MoveAway},
        {"OnTriggerEnter2D", "Trigger2D"},
        {"OnTriggerStay2D", "Trigger2D"},
        {"OnTriggerExit2D", "Trigger2D", MoveAway},
        {"OnMouseDown", "Solid2D", Tap},
        {"OnJointBreak", "Joint"},
        {"OnControllerColliderHit", "Corner", WalkIntoCorner},
        {"OnParticleCollision", "Spray"},

        {"OnCall", "Animation"},
        {"OnCall", "Animator"},
        {"OnDidApplyAnimationProperties", "Animation"},
        {"OnDidApplyAnimationProperties", "Animator"},
        {"OnAnimatorMove", "Human"},
        {"OnAnimatorIK", "Human"},

        {"OnGUI", "Cubes"},
        {"FillWindow", "Windows"},
        {"WindowButton", "Windows", Tap},

        {"OnRectTransformDimensionsChange", "Canvas", Resize},
        {"OnCanvasGroupChanged", "Canvas", ReactivateParent},
        {"OnCanvasHierarchyChanged", "Canvas", DisableCanvas},
        {"OnCanvasGroupChanged", "Canvas", DestroyGroup, "Destroyed"},
        {"OnCanvasHierarchyChanged", "Canvas", DestroyCanvas, "Destroyed"},
        {"OnCanvasHierarchyChanged", "Canvas", ReactivateParent, "Reactivated"},
        {"ModifyVertices", "Canvas", DirtyGraphic},
        {"GetModifiedMaterial", "Canvas", DirtyGraphic},
        {"SetLayoutHorizontal", "Canvas", DirtyGraphic},
        {"SetLayoutVertical", "Canvas", DirtyGraphic},
        {"OnScroll", "Canvas", TurnWheel},
        {"OnMove", "Canvas", PressKey<KeyCode::RightArrow>},
        {"OnSubmit", "Canvas", PressKey<KeyCode::Return>},
        {"OnCancel", "Canvas", PressKey<KeyCode::Escape>},
        {"OnDeselect", "Canvas", TapHereAndElsewhere},
        {"OnDrop", "Canvas", DropChild},
        {"OnUpdateSelected", "Canvas", PressKey<KeyCode::Return>},
    };
    // One tap causes all of these, but each gets a row of its own, because a case acts in a single
    // message.
    for (const char* message : {"IsRaycastLocationValid", "OnPointerEnter", "OnPointerDown", "OnPointerUp",
                                "OnPointerClick", "OnPointerExit", "OnSelect"})
        cases.push_back({message, "Canvas", Tap});
    for (const char* message : {"OnInitializePotentialDrag", "OnBeginDrag", "OnDrag", "OnEndDrag"})
        cases.push_back({message, "Canvas", Drag});
    // These go to a 3D collider; the "Solid2D" row above covers OnMouseDown for a 2D one.
    for (const char* message :
         {"OnMouseDown", "OnMouseUp", "OnMouseClick", "OnMouseDrag", "OnMouseEnter", "OnMouseOver", "OnMouseExit"})
        cases.push_back({message, "Solid", TapElsewhereAndDrag});
    // The place of a row matters: a short run takes every 23rd cell, counted across all rows, so a
    // new row shifts the choice for those after it.
    for (const MessageCase& messageCase : GetNetworkMessageCases()) cases.push_back(messageCase);
    return cases;
}

} // namespace UlmarEngine::Hostile
