/*
 * Scripts that turn the messages they receive into calls of Rogue::Hear, which checks each against
 * the script's state and then hands it to the onMessage callback. Describe tells the runtime which
 * fields, methods and interfaces a class has. WindowRogue reports from inside a GUI window, and
 * CanvasRogue reports the calls of canvas and event interfaces. The three flags belong to one
 * script, while livingCount and onMessage are shared.
 */
#include "Tests/HostileScripts/Rogue.h"
#include "ScriptApi/IMGUI/GUI.h"
#include "Tests/HostileScripts/Stages.h"
#include <gtest/gtest.h>

namespace UlmarEngine::Hostile {

/// Those whose argument a method may leave out.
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
    "OnCall", // of animation events, Invoke and SendMessage
};

// The index is a template argument, so each name gets a method of its own without parameters;
// HearPlainMessage<0> reports "Awake".
template <size_t index> void Rogue::HearPlainMessage() { Hear(kPlainMessages[index]); }

void Rogue::Describe(Description<Rogue>& type) {
    type.Class<ScriptBehaviour>("Test.Rogue");
    // Stages.cpp refers to several of these fields by string, such as "sender" and "mood", so a
    // rename has to be made there too.
    type.Field("isLeader", &Rogue::isLeader);
    type.Field("twin", &Rogue::twin);
    type.Field("sender", &Rogue::sender);
    type.Field("helper", &Rogue::helper);
    type.Field("other", &Rogue::other);
    type.Field("eye", &Rogue::eye);
    type.Field("shelter", &Rogue::shelter);
    type.Field("cellar", &Rogue::cellar);
    type.Field("mood", &Rogue::mood);
    type.Method("OnRenderImage", &Rogue::OnRenderImage);
    // Calls type.Method once for each entry of the table, so a name added there is registered
    // without further code.
    [&]<size_t... index>(std::index_sequence<index...>) {
        (type.Method(kPlainMessages[index], &Rogue::HearPlainMessage<index>), ...);
    }
    (std::make_index_sequence<std::size(kPlainMessages)>());
}

void Rogue::Hear(std::string_view message) {
    const bool isOfLifeCycle = message == "OnDisable" || message == "OnDestroy" || message == "OnEnable";
    EXPECT_FALSE(m_HasEnded && isOfLifeCycle) << message << " after OnDestroy";
    EXPECT_TRUE(bool(Ref<Rogue>(this))) << message << " for a script that is gone";
    if (message == "Awake") {
        // The exchange sets the flag and returns its old value, so the state moves on even when
        // the check fails.
        EXPECT_FALSE(std::exchange(m_IsAwake, true)) << "Awake twice";
        ++livingCount;
    } else if (message == "OnEnable") {
        EXPECT_TRUE(m_IsAwake) << "OnEnable before Awake";
        EXPECT_FALSE(std::exchange(m_IsEnabled, true)) << "OnEnable twice";
    } else if (message == "OnDisable") {
        EXPECT_TRUE(std::exchange(m_IsEnabled, false)) << "OnDisable without OnEnable";
    } else if (message == "OnDestroy") {
        EXPECT_FALSE(m_IsEnabled) << "OnDestroy without OnDisable";
        // The first OnDestroy takes one off; a second finds m_HasEnded true and takes off 0.
        livingCount -= !std::exchange(m_HasEnded, true);
    } else if (message.ends_with("Update") || message == "OnGUI" || message == "OnRenderObject") {
        // The ending covers Update, FixedUpdate and LateUpdate, but not OnUpdateSelected.
        EXPECT_TRUE(m_IsEnabled) << message << " while it is disabled";
    }
    // Comes last, when the flags are up to date, and no member is touched after it.
    if (onMessage) onMessage(*this, message);
}

Coroutine Rogue::Wait(Script::Yield::Until until) {
    // Does not end by itself. The yield precedes the report, so "Resumed" is heard only after a
    // wait.
    for (;;) {
        co_yield Script::Yield(until, 0.01f);
        Hear("Resumed");
    }
}

void WindowRogue::Describe(Description<WindowRogue>& type) {
    type.Class<Rogue>("Test.WindowRogue");
    type.Method("OnGUI", &WindowRogue::OnGUI);
}

void WindowRogue::OnGUI() {
    // Holds a Ref instead of this, because the callback in Hear may destroy the script. The button
    // is drawn either way, and self is tested again after it.
    const auto fill = [self = Ref<Rogue>(this)](int32_t) {
        if (self) self->Hear("FillWindow");
        if (GUI::Button(Rect(0, 0, kScreenSize, kScreenSize), String("Press")) && self) self->Hear("WindowButton");
    };
    GUI::Window(GetInstanceID(), Rect(0, 0, kScreenSize, kScreenSize), fill, "Window");
}

void CanvasRogue::Describe(Description<CanvasRogue>& type) {
    type.Class<Rogue>("Test.CanvasRogue");
    // The interfaces registered here have to match the base classes in Rogue.h; POINTER_EVENTS
    // serves both lists.
    type.Implements<ICanvasRaycastFilter>();
    type.Implements<UI::IVertexModifier>();
    type.Implements<UI::IMaterialModifier>();
    type.Implements<UI::ILayoutSelfController>();
#define IMPLEMENT(name) type.Implements<EventSystems::I##name##Handler>();
    POINTER_EVENTS(IMPLEMENT)
    IMPLEMENT(UpdateSelected) IMPLEMENT(Select) IMPLEMENT(Deselect) IMPLEMENT(Move) IMPLEMENT(Submit) IMPLEMENT(Cancel)
#undef IMPLEMENT
}

bool CanvasRogue::IsRaycastLocationValid(const Vector2&, const Ref<Camera>&) const {
    // Hear changes the flags and so is not const, but the interface asks for a const method.
    const_cast<CanvasRogue*>(this)->Hear("IsRaycastLocationValid");
    return true;
}

Ref<Material> CanvasRogue::GetModifiedMaterial(const Ref<Material>& material) {
    Hear("GetModifiedMaterial");
    return material;
}

} // namespace UlmarEngine::Hostile
