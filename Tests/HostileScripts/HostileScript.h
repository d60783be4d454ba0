#pragma once
#include "ScriptApi/EventSystems/EventHandlers.h"
#include "ScriptApi/Graphics/ICanvasRaycastFilter.h"
#include "ScriptApi/Graphics/RenderTexture.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/UI/GraphicInterfaces.h"
#include "ScriptApi/UI/Layout/LayoutInterfaces.h"
#include <functional>

#define POINTER_EVENTS(F)                                                                                              \
    F(PointerEnter)                                                                                                    \
    F(PointerExit)                                                                                                     \
    F(PointerDown)                                                                                                     \
    F(PointerUp) F(PointerClick) F(InitializePotentialDrag) F(BeginDrag) F(Drag) F(EndDrag) F(Drop) F(Scroll)

namespace UlmarEngine::Hostile {

/// A script that receives every message and passes it to the test. The test fails when one comes out of order, such as
/// OnEnable twice, an update while the script is disabled, or anything after OnDestroy.
class HostileScript : public ScriptBehaviour {
public:
    static void Describe(Description<HostileScript>& type);

    static inline std::function<void(HostileScript& receiver, std::string_view message)> onMessage;
    static inline int awakeCount; ///< scripts between Awake and OnDestroy

    bool isLeader = false;   ///< the first to act; one in each level
    Ref<HostileScript> twin; ///< the second such script on the leader's game object, or else the leader
    Ref<Component> sender;   ///< the component on the same game object that causes the level's messages
    Ref<Component> helper;   ///< a component that the sender depends on, such as a collider's body
    Ref<Component> other;    ///< a component of the object that the sender interacts with
    Ref<Component> viewCamera;
    Ref<Transform> otherParent, inactiveParent; ///< spare parents for reparenting
    float curveValue = 0;                       ///< animated by curves

    bool IsBetweenEnableAndDisable() const { return m_IsEnabled; }
    void Receive(std::string_view message);
    Coroutine Wait(Script::Yield::Until until);

private:
    template <size_t index> void ReceivePlainMessage();
    void OnRenderImage(const Ref<RenderTexture>&, const Ref<RenderTexture>&) { Receive("OnRenderImage"); }

    bool m_IsAwake = false, m_IsEnabled = false, m_HasEnded = false;
};

/// Also draws a GUI window with a control in it.
class HostileWindowScript : public HostileScript {
public:
    static void Describe(Description<HostileWindowScript>& type);

private:
    void OnGUI();
};

/// Also implements the interfaces that the event system and the canvas call.
#define DERIVE(name) , public EventSystems::I##name##Handler
class HostileCanvasScript : public HostileScript,
                            public ICanvasRaycastFilter,
                            public UI::IVertexModifier,
                            public UI::IMaterialModifier,
                            public UI::ILayoutSelfController
                            POINTER_EVENTS(DERIVE) DERIVE(UpdateSelected) DERIVE(Select) DERIVE(Deselect) DERIVE(Move)
                                DERIVE(Submit) DERIVE(Cancel) {
public:
    static void Describe(Description<HostileCanvasScript>& type);

#define RECEIVE(name)                                                                                                  \
    void On##name(const Ref<EventSystems::PointerEventData>&) override { Receive("On" #name); }
    POINTER_EVENTS(RECEIVE)
#undef RECEIVE
    void OnUpdateSelected(const Ref<EventSystems::BaseEventData>&) override { Receive("OnUpdateSelected"); }
    void OnSelect(const Ref<EventSystems::BaseEventData>&) override { Receive("OnSelect"); }
    void OnDeselect(const Ref<EventSystems::BaseEventData>&) override { Receive("OnDeselect"); }
    void OnMove(const Ref<EventSystems::AxisEventData>&) override { Receive("OnMove"); }
    void OnSubmit(const Ref<EventSystems::BaseEventData>&) override { Receive("OnSubmit"); }
    void OnCancel(const Ref<EventSystems::BaseEventData>&) override { Receive("OnCancel"); }

    bool IsRaycastLocationValid(const Vector2&, const Ref<Camera>&) const override;
    void ModifyVertices(List<UIVertex>&) override { Receive("ModifyVertices"); }
    Ref<Material> GetModifiedMaterial(const Ref<Material>& material) override;
    void SetLayoutHorizontal() override { Receive("SetLayoutHorizontal"); }
    void SetLayoutVertical() override { Receive("SetLayoutVertical"); }
};
#undef DERIVE

} // namespace UlmarEngine::Hostile
