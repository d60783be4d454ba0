/*
 * Lists the ways to make the leading script of a test level hear a message, and holds the triggers
 * that bring them about. A trigger acts through the Performance: on the leader and the objects it
 * refers to, on the game and its simulated machine, or on engine entry points. Messages raised by
 * engine delegates or the log reach the leader through callbacks that call Hear. As a script may
 * destroy objects while it handles a message, triggers that go on after one take their references
 * first or test them again. GetOccasions gathers the table, the input cases and the network cases.
 */
#include "Tests/HostileScripts/Occasions.h"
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
#include "Tests/HostileScripts/Stages.h"
#include "Tests/Support/CanvasWorld.h"

namespace UlmarEngine::Hostile {
namespace {
using Until = Script::Yield::Until;
// With a screen size of 100 these would be {50, 50} and {99, 1}: the centre, and a point just
// inside the edges, far from it.
constexpr App::Point kMiddle = {kScreenSize / 2, kScreenSize / 2}, kCorner = {kScreenSize - 1, 1};
constexpr App::Point kOnChild = {6, kScreenSize - 6}; // of the canvas

Ref<GameObject> Self(Performance& play) { return play.leader->gameObject(); }
// Works only where the leader's transform has a parent, as there is no check for null.
Ref<GameObject> Parent(Performance& play) { return play.leader->transform()->parent()->gameObject(); }

// ---- objects and the application

void DisableScript(Performance& play) { play.leader->SetEnabled(false); }
void DeactivateSelf(Performance& play) { Self(play)->SetActive(false); }
void DeactivateParent(Performance& play) { Parent(play)->SetActive(false); }
void ReactivateParent(Performance& play) {
    // The reference is taken before the deactivation, because scripts run during it and may move
    // or destroy the leader. They may destroy the parent too, hence the test before it is
    // activated again.
    const Ref<GameObject> parent = Parent(play);
    parent->SetActive(false);
    if (parent) parent->SetActive(true);
}
void DestroyScript(Performance& play) { Object::DestroyImmediate(play.leader); }
void DestroySelf(Performance& play) { Object::DestroyImmediate(Self(play)); }
// Unlike DestroyImmediate, Destroy puts the destruction off, so the messages do not come within
// this call.
void DestroyParentLater(Performance& play) { Object::Destroy(Parent(play)); }
// What the sender is depends on the level: a renderer in the cubes case, a camera in BreakTarget,
// a character controller in WalkIntoCorner, a terrain or a graphic elsewhere. A trigger therefore
// fits only levels whose sender has the type it expects.
void DestroySender(Performance& play) { Object::DestroyImmediate(play.leader->sender); }
void DestroyCanvas(Performance& play) {
    Object::DestroyImmediate(play.leader->helper->GetComponent<UI::GraphicRaycaster>()); // which depends on it
    Object::DestroyImmediate(play.leader->helper);
}
void DestroyGroup(Performance& play) { Object::DestroyImmediate(play.leader->GetComponent<CanvasGroup>()); }
void CopyParent(Performance& play) { Object::Instantiate(Parent(play)); }
// Loads the level that is already running a second time beside itself, so that new objects awake
// while the old ones stay. ChangeLevel replaces the level instead.
void AddLevel(Performance& play) { play.game.LoadLevel("Everything", true); }
void ChangeLevel(Performance& play) { play.game.LoadLevel("Cubes"); }
void Reparent(Performance& play) { play.leader->transform()->SetParent(play.leader->shelter); }
// The cellar has to be inactive: the same move also serves an OnDisable case, where the new parent
// is what switches the script off.
void MoveToCellar(Performance& play) { play.leader->transform()->SetParent(play.leader->cellar); }
// The leader is the parent that loses a child here, so it needs at least one.
void GiveAwayChild(Performance& play) { play.leader->transform()->GetChild(0)->SetParent(play.leader->shelter); }
// One move serves two kinds of cases: it takes the object out of view, and it ends contacts and
// overlaps for the exit messages.
void MoveAway(Performance& play) { play.leader->transform()->SetPosition({0, 100, 0}); }

void Pause(Performance&) {
    // Both changes happen within the trigger, so the frames that follow run unpaused.
    EngineSetPaused(true);
    EngineSetPaused(false);
}
void LoseFocus(Performance&) {
    EngineSetFocus(false);
    EngineSetFocus(true);
}
// Lets the quit message go out without the game ending: a wrapper around the current listener
// clears the quit request each time a script hears something, and then passes the message on.
void AlmostQuit(Performance&) {
    const auto listener = Rogue::onMessage;
    Rogue::onMessage = [&](Rogue& hearer, std::string_view message) {
        GetInputManager().quitRequested = false;
        listener(hearer, message);
    };
    PlayerQuit(false);
    // The wrapper refers to the local `listener`, so it must be taken out before this function
    // returns.
    Rogue::onMessage = listener;
}

// One function per kind of wait, since the table holds plain function pointers and the kind has to
// be a template argument.
template <Until until> void Wait(Performance& play) { play.leader->StartCoroutine(play.leader->Wait(until)); }
// The first call is due at once and the next ones every hundredth of a second, so a single longer
// frame can have several due.
void InvokeRepeatedly(Performance& play) { play.leader->InvokeRepeating("OnCall", 0, 0.01f); }
void Broadcast(Performance& play) { Parent(play)->BroadcastMessage("OnCall"); }
void SendAsPlugIn(Performance&) {
    // The receiver is found by its name. Sending twice leaves a second message for that name after
    // the script has reacted to the first.
    for (int i = 0; i < 2; ++i) UlmarSendMessage("Self", "OnCall", "");
}
void Log(Performance& play) {
    // The callback holds its own reference to the leader and tests it, since the leader may be
    // gone by the time something is logged. It is registered only around the one log call and then
    // replaced with an empty one.
    Application::RegisterLogCallback([leader = play.leader](const String&, const String&, LogType) {
        if (leader) leader->Hear("LogCallback");
    });
    Debug::Log(String("Anyone there?"));
    Application::RegisterLogCallback({});
}

// ---- what the engine reports by itself

void ListenToLog(Performance& play) {
    // Stays registered after the trigger returns, unlike in Log, because the engine reports these
    // faults in later frames.
    Application::RegisterLogCallback([leader = play.leader](const String&, const String&, LogType) {
        if (leader) leader->Hear("LogCallback");
    });
}

// LacksBone gives weights that point to a bone beyond the list, LacksBones leaves the renderer
// without a bone list, and LacksSkin leaves the mesh without weights and bind poses.
enum class Fault { LacksBone, LacksBones, LacksSkin };
template <Fault fault> void BreakSkin(Performance& play) {
    const auto mesh = New<Mesh>();
    mesh->SetVertices({{0, 0, 0}, {0, 1, 0}, {1, 0, 0}});
    mesh->SetNormals({{0, 0, -1}, {0, 0, -1}, {0, 0, -1}});
    mesh->SetTriangles({0, 1, 2});
    if (fault != Fault::LacksSkin) {
        // Four weights come first, then four bone indices. For LacksBone the comparison yields 1,
        // so the full weight goes to bone 1, while the renderer gets a single bone, number 0. For
        // LacksBones it yields 0.
        const BoneWeight weight{1, 0, 0, 0, fault == Fault::LacksBone, 0, 0, 0};
        mesh->SetBoneWeights({weight, weight, weight});
        mesh->SetBindposes({Matrix4x4::identity()});
    }
    // Three renderers share the faulty mesh, so there is more left to report on after a script has
    // reacted to the first report.
    for (int i = 0; i < 3; ++i) {
        const auto skinned = New<GameObject>("Skinned");
        skinned->transform()->SetParent(Parent(play)->transform(), false);
        const auto renderer = skinned->AddComponent<SkinnedMeshRenderer>();
        renderer->SetSharedMaterials({Self(play)->renderer()->sharedMaterial()});
        if (fault != Fault::LacksBones) renderer->SetBones({Self(play)->transform()});
        renderer->SetSharedMesh(mesh);
    }
    // Registered last, so that anything logged during the set-up is not taken for the report.
    ListenToLog(play);
}

void BreakTarget(Performance& play) {
    // The engine's own classes are used here, and the sender must be a camera. The width of 0 is
    // set before the texture becomes its target.
    auto* target = CreateObject<::RenderTexture>();
    target->SetWidth(0);
    Unwrap<::Camera>(play.leader->sender)->SetTargetTexture(target);
    ListenToLog(play);
}

void BreakLights(Performance& play) {
    constexpr int kUnknownType = 9;
    // The type is written straight into the serialized field, so the value need not be one that
    // the script API names.
    for (const Ref<Object>& each : Resources::FindObjectsOfTypeAll(&TypeOf<Light>()))
        UI::WriteFields(each, {{"m_Type", kUnknownType}});
    ListenToLog(play);
}

// ---- delegates

void HearCanvases(Performance& play) {
    // The subscription is not removed here and can outlast the leader, so the callback tests its
    // own reference before it uses it.
    Canvas::willRenderCanvases += [leader = play.leader] {
        if (leader) leader->Hear("willRenderCanvases");
    };
}
void HearDrivenRects(Performance& play) {
    RectTransform::reapplyDrivenProperties += [leader = play.leader](Ref<RectTransform>) {
        if (leader) leader->Hear("reapplyDrivenProperties");
    };
}
void ReactivateDrivenRects(Performance& play) {
    // Subscribing comes first, as the delegate may be called while the parent is being switched
    // off and on.
    HearDrivenRects(play);
    ReactivateParent(play);
}
void DestroyDrivenRects(Performance& play) {
    HearDrivenRects(play);
    DestroySelf(play);
}
void RebuildFont(Performance& play) { // a copy's texture is small and has to grow
    // The built-in font is shared, so the callback and the growth of the texture are confined to a
    // copy.
    const Ref<Font> font = Object::Instantiate(Resources::GetBuiltinResource<Font>("Arial.ttf"));
    font->SetTextureRebuildCallback([leader = play.leader] {
        if (leader) leader->Hear("textureRebuildCallback");
    });
    const auto sign = New<GameObject>("Sign");
    sign->AddComponent<Canvas>();
    const auto text = sign->AddComponent<UI::Text>();
    text->SetFont(font);
    text->SetFontSize(100);
    // Overflow in both directions keeps the text from being cut to its rectangle, so all 62
    // different characters are requested at size 100.
    text->SetHorizontalOverflow(HorizontalWrapMode::Overflow);
    text->SetVerticalOverflow(VerticalWrapMode::Overflow);
    text->SetText("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789");
}

// ---- the areas

void WalkIntoCorner(Performance& play) { Unwrap<::CharacterController>(play.leader->sender)->Move({-3, -3, 0}); }

void ChangeTerrain(Performance& play) {
    // Reports a change of the heightmap without altering any height; the flag alone causes the
    // message.
    Unwrap<::TerrainData>(play.leader->sender.As<Terrain>()->terrainData())->UpdateUsers(TerrainChanged::kHeightmap);
}

void Resize(Performance& play) { play.leader->GetComponent<RectTransform>()->SetSizeDelta({-2, -2}); }
// Marks layout, vertices and material at once, which is why four messages in the table share this
// trigger.
void DirtyGraphic(Performance& play) { play.leader->sender.As<UI::Graphic>()->SetAllDirty(); }
void DisableCanvas(Performance& play) { play.leader->helper.As<Behaviour>()->SetEnabled(false); }

// ---- input

void Touch(Performance& play, App::Point start, std::initializer_list<App::Point> way = {}) {
    // Presses for two frames, spends one frame on each point of the way, then lifts and runs one
    // more. A tap thus takes 3 frames and Drag, with two points, 5. Only the game and its machine
    // are used, so the gesture is completed even if the leader is destroyed on the way.
    App::SteppedMachine& machine = play.game.GetMachine();
    const int finger = machine.PressFinger(start);
    play.game.RunFrames(2);
    for (const App::Point& point : way) {
        machine.MoveFinger(finger, point);
        play.game.RunFrames();
    }
    machine.LiftFinger(finger);
    play.game.RunFrames();
}
void Tap(Performance& play) { Touch(play, kMiddle); }
// Goes out to the corner and back, so the pointer leaves the middle and returns to it before the
// finger lifts.
void Drag(Performance& play) { Touch(play, kMiddle, {kCorner, kMiddle}); }
// The press has to land on the child, and the release over the middle, for something to be dropped
// there.
void DropChild(Performance& play) { Touch(play, kOnChild, {kMiddle}); }
// The first tap selects; the second lands elsewhere and takes the selection away, which OnDeselect
// needs.
void TapHereAndElsewhere(Performance& play) {
    Tap(play);
    Touch(play, kCorner);
}
// Starting elsewhere gives the pointer a place to come from, and the drag then covers pressing,
// leaving and returning.
void TapElsewhereAndDrag(Performance& play) {
    Touch(play, kCorner);
    Drag(play);
}

/// Sits down at a desk first, and selects Self.
template <KeyCode key> void PressKey(Performance& play) {
    play.game.GetMachine().inputDevices = {.mouse = true, .touchScreen = false, .screenKeyboard = false};
    // Fetched once before the loop, because the leader may no longer exist after the first frame.
    const Ref<GameObject> self = Self(play);
    // Two full presses, with a frame after each change, so the key still works on whatever the
    // first press left behind.
    for (const bool isPressed : {true, false, true, false}) {
        // Selected anew before each change, since a script may have altered the selection; the
        // event system itself may be gone as well.
        if (const auto system = EventSystems::EventSystem::current()) system->SetSelectedGameObject(self);
        EngineSetKeyState(int(key), isPressed);
        play.game.RunFrames(1, 0.1);
    }
}
void TurnWheel(Performance& play) {
    // Used for its switch to mouse input and the frames it runs. The pointer must then be moved to
    // the middle before the wheel turns there.
    PressKey<KeyCode::Return>(play);
    EngineReceiveDeskEvent({.kind = App::DeskEvent::PointerMoved, .location = kMiddle});
    EngineReceiveDeskEvent({.kind = App::DeskEvent::Wheel, .location = kMiddle, .steps = {0, 1}});
}
} // namespace

std::vector<Occasion> GetOccasions() {
    // Rows without a function rely on the level alone to cause the message. Rows that share
    // message and level need different variants to be told apart, as with OnBecameInvisible in
    // Cubes: Moved, Deactivated, Destroyed and RendererDestroyed.
    std::vector<Occasion> occasions = {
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
        {"OnDisable", "Everything", MoveToCellar, "Reparented"},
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
        {"OnTransformParentChanged", "Everything", MoveToCellar, "Inactive"},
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
        {"willRenderCanvases", "Canvas", HearCanvases},
        {"reapplyDrivenProperties", "Canvas", ReactivateDrivenRects, "Reactivated"},
        {"reapplyDrivenProperties", "Canvas", DestroyDrivenRects, "Destroyed"},
        {"textureRebuildCallback", "Canvas", RebuildFont},
        {"OnApplicationPause", "Cubes", Pause},
        {"OnApplicationFocus", "Cubes", LoseFocus},
        {"OnApplicationQuit", "Cubes", AlmostQuit},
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
    // A single tap passes through all of these stages, from entering to leaving, so they share one
    // trigger. The loops set no variant, so a message listed here must not also stand in the table
    // for the same level without one.
    for (const char* message : {"IsRaycastLocationValid", "OnPointerEnter", "OnPointerDown", "OnPointerUp",
                                "OnPointerClick", "OnPointerExit", "OnSelect"})
        occasions.push_back({message, "Canvas", Tap});
    for (const char* message : {"OnInitializePotentialDrag", "OnBeginDrag", "OnDrag", "OnEndDrag"})
        occasions.push_back({message, "Canvas", Drag});
    // OnMouseDown is in the table too, but for Solid2D, so the two cases stay distinct.
    for (const char* message :
         {"OnMouseDown", "OnMouseUp", "OnMouseClick", "OnMouseDrag", "OnMouseEnter", "OnMouseOver", "OnMouseExit"})
        occasions.push_back({message, "Solid", TapElsewhereAndDrag});
    // The network cases are appended as they are, with their own level and triggers.
    for (const Occasion& occasion : GetNetworkOccasions()) occasions.push_back(occasion);
    return occasions;
}

} // namespace UlmarEngine::Hostile
