/*
 * Funnels the callbacks of three script types into Receive, which checks their order against a few
 * flags and then hands them to the test's onMessage. Describe binds message names to methods; the
 * window and canvas scripts add callbacks that reach Receive by other ways. Since onMessage may
 * destroy the script that is receiving, code that runs after Receive must not count on the script
 * still being there.
 */
#include "Tests/HostileScripts/HostileScript.h"
#include "ScriptApi/IMGUI/GUI.h"
#include "Tests/HostileScripts/TestLevels.h"
#include <gtest/gtest.h>

namespace UlmarEngine::Hostile {

/// Messages that a method may receive without their argument.
static constexpr const char* kPlainMessages[] = {
    "Awake",
    "OnEnable",
    "Main",
    "Start",
    "FixedUpdate",
    "Update",
    "LateUpdate",
    "OnDisable",
    "OnDestroy",
    "OnBeforeTransformParentChanged",
    "OnTransformParentChanged",
    "OnTransformChildrenChanged",
    "OnApplicationPause",
    "OnApplicationFocus",
    "OnApplicationQuit",
    "OnLevelWasLoaded",
    "OnBecameVisible",
    "OnBecameInvisible",
    "OnWillRenderObject",
    "OnPreCull",
    "OnPreRender",
    "OnPostRender",
    "OnRenderObject",
    "OnGUI",
    "OnAnimatorMove",
    "OnAnimatorIK",
    "OnDidApplyAnimationProperties",
    "OnCollisionEnter",
    "OnCollisionStay",
    "OnCollisionExit",
    "OnTriggerEnter",
    "OnTriggerStay",
    "OnTriggerExit",
    "OnCollisionEnter2D",
    "OnCollisionStay2D",
    "OnCollisionExit2D",
    "OnTriggerEnter2D",
    "OnTriggerStay2D",
    "OnTriggerExit2D",
    "OnJointBreak",
    "OnControllerColliderHit",
    "OnParticleCollision",
    "OnRectTransformDimensionsChange",
    "OnCanvasGroupChanged",
    "OnCanvasHierarchyChanged",
    "OnTerrainChanged",
    "OnMouseDown",
    "OnMouseUp",
    "OnMouseClick",
    "OnMouseDrag",
    "OnMouseEnter",
    "OnMouseOver",
    "OnMouseExit",
    "OnConnectedToServer",
    "OnServerInitialized",
    "OnPlayerConnected",
    "OnPlayerDisconnected",
    "OnDisconnectedFromServer",
    "OnFailedToConnect",
    "OnFailedToConnectToMasterServer",
    "OnDisconnectedFromMasterServer",
    "OnMasterServerEvent",
    "OnNetworkInstantiate",
    "OnSerializeNetworkView",
    "OnCall", // called by animation events, Invoke and SendMessage
};

// A bound method isn't told which message called it, so each table index gets a function of its
// own that knows its name.
template <size_t index> void HostileScript::ReceivePlainMessage() { Receive(kPlainMessages[index]); }

void HostileScript::Describe(Description<HostileScript>& type) {
    type.Class<ScriptBehaviour>("Test.HostileScript");
    type.Field("isLeader", &HostileScript::isLeader);
    type.Field("twin", &HostileScript::twin);
    type.Field("sender", &HostileScript::sender);
    type.Field("helper", &HostileScript::helper);
    type.Field("other", &HostileScript::other);
    type.Field("viewCamera", &HostileScript::viewCamera);
    type.Field("otherParent", &HostileScript::otherParent);
    type.Field("inactiveParent", &HostileScript::inactiveParent);
    type.Field("curveValue", &HostileScript::curveValue);
    // Stands apart from the table because it takes two arguments, while the plain receivers take
    // none.
    type.Method("OnRenderImage", &HostileScript::OnRenderImage);
    // Expands to one Method call for each table entry, index 0 binding "Awake", so a new plain
    // message needs only a new line in the table.
    [&]<size_t... index>(std::index_sequence<index...>) {
        (type.Method(kPlainMessages[index], &HostileScript::ReceivePlainMessage<index>), ...);
    }
    (std::make_index_sequence<std::size(kPlainMessages)>());
}

void HostileScript::Receive(std::string_view message) {
    // Only these three are checked against m_HasEnded. A late Update is caught further down,
    // because OnDisable has cleared m_IsEnabled.
    const bool isOfLifeCycle = message == "OnDisable" || message == "OnDestroy" || message == "OnEnable";
    EXPECT_FALSE(m_HasEnded && isOfLifeCycle) << message << " after OnDestroy";
    // A Ref tests false once the engine counts the script as destroyed, even while this method can
    // still run on it.
    EXPECT_TRUE(bool(Ref<HostileScript>(this))) << message << " for a script that is gone";
    if (message == "Awake") {
        // The exchange sets the flag even when the check fails, so that later messages are judged
        // by what has really come.
        EXPECT_FALSE(std::exchange(m_IsAwake, true)) << "Awake twice";
        ++awakeCount;
    } else if (message == "OnEnable") {
        EXPECT_TRUE(m_IsAwake) << "OnEnable before Awake";
        EXPECT_FALSE(std::exchange(m_IsEnabled, true)) << "OnEnable twice";
    } else if (message == "OnDisable") {
        EXPECT_TRUE(std::exchange(m_IsEnabled, false)) << "OnDisable without OnEnable";
    } else if (message == "OnDestroy") {
        EXPECT_FALSE(m_IsEnabled) << "OnDestroy without OnDisable";
        // Takes one off for the first OnDestroy and nothing for a repeated one, so a repeat can't
        // hide another script that never got its own.
        awakeCount -= !std::exchange(m_HasEnded, true);
    } else if (message.ends_with("Update") || message == "OnGUI" || message == "OnRenderObject") {
        // The suffix covers Update, FixedUpdate and LateUpdate.
        EXPECT_TRUE(m_IsEnabled) << message << " while it is disabled";
    }
    // Comes last, with the flags up to date, because the callback may send nested messages to this
    // script or destroy it.
    if (onMessage) onMessage(*this, message);
}

// Never finishes by itself. The first "Resumed" comes after the first wait, not when the coroutine
// starts.
Coroutine HostileScript::Wait(Script::Yield::Until until) {
    for (;;) {
        co_yield Script::Yield(until, 0.01f);
        Receive("Resumed");
    }
}

void HostileWindowScript::Describe(Description<HostileWindowScript>& type) {
    type.Class<HostileScript>("Test.HostileWindowScript");
    // OnGUI isn't virtual, so it has to be bound by name here. It doesn't report "OnGUI" itself;
    // only the window's contents reach Receive.
    type.Method("OnGUI", &HostileWindowScript::OnGUI);
}

void HostileWindowScript::OnGUI() {
    // Holds a Ref instead of a bare this, since the script may be gone when the window is filled.
    const auto fill = [self = Ref<HostileScript>(this)](int32_t) {
        if (self) self->Receive("FillWindow");
        // Button stands first in the condition, so it is drawn with or without the script; self is
        // tested again because "FillWindow" may have destroyed it.
        if (GUI::Button(Rect(0, 0, kScreenSize, kScreenSize), String("Press")) && self) self->Receive("WindowButton");
    };
    GUI::Window(GetInstanceID(), Rect(0, 0, kScreenSize, kScreenSize), fill, "Window");
}

void HostileCanvasScript::Describe(Description<HostileCanvasScript>& type) {
    type.Class<HostileScript>("Test.HostileCanvasScript");
    type.Implements<ICanvasRaycastFilter>();
    type.Implements<UI::IVertexModifier>();
    type.Implements<UI::IMaterialModifier>();
    type.Implements<UI::ILayoutSelfController>();
// Has to name the same handlers as the base list of the class, so a new one is added in both
// places.
#define IMPLEMENT(name) type.Implements<EventSystems::I##name##Handler>();
    POINTER_EVENTS(IMPLEMENT)
    IMPLEMENT(UpdateSelected) IMPLEMENT(Select) IMPLEMENT(Deselect) IMPLEMENT(Move) IMPLEMENT(Submit) IMPLEMENT(Cancel)
#undef IMPLEMENT
}

bool HostileCanvasScript::IsRaycastLocationValid(const Vector2&, const Ref<Camera>&) const {
    // The interface method is const, but Receive changes the flags.
    const_cast<HostileCanvasScript*>(this)->Receive("IsRaycastLocationValid");
    // Accepts the point, so that the ray can hit the graphic and pointer events follow.
    return true;
}

Ref<Material> HostileCanvasScript::GetModifiedMaterial(const Ref<Material>& material) {
    Receive("GetModifiedMaterial");
    // Reads only the parameter, no member, as the script may be destroyed by now.
    return material;
}

} // namespace UlmarEngine::Hostile
