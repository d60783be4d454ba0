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
    F(PointerExit) F(PointerDown) F(PointerUp) F(PointerClick) F(InitializePotentialDrag) F(BeginDrag) F(Drag)         \
        F(EndDrag) F(Drop) F(Scroll)

namespace UlmarEngine::Hostile {

/// A script that has a method for every message and passes each to the test. The test fails when one comes out of
/// turn: OnEnable twice, an update while it is disabled, anything after its end.
class Rogue : public ScriptBehaviour {
public:
    static void Describe(Description<Rogue>& type);

    static inline std::function<void(Rogue& hearer, std::string_view message)> onMessage;
    static inline int livingCount; ///< between Awake and OnDestroy

    bool isLeader = false;          ///< one in each level
    Ref<Rogue> twin;                ///< on the same game object
    Ref<Component> sender;          ///< beside it: what brings the level's messages about
    Ref<Component> helper;          ///< what the sender works with: a collider's body
    Ref<Component> other;           ///< on the other party
    Ref<Component> eye;             ///< the camera
    Ref<Transform> shelter, cellar; ///< other parents; the second is inactive
    float mood = 0;                 ///< for curves

    bool IsBetweenEnableAndDisable() const { return m_IsEnabled; }
    void Hear(std::string_view message);
    Coroutine Wait(Script::Yield::Until until);

private:
    template <size_t index> void HearPlainMessage();
    void OnRenderImage(const Ref<RenderTexture>&, const Ref<RenderTexture>&) { Hear("OnRenderImage"); }

    bool m_IsAwake = false, m_IsEnabled = false, m_HasEnded = false;
};

/// With a window, and a control in it.
class WindowRogue : public Rogue {
public:
    static void Describe(Description<WindowRogue>& type);

private:
    void OnGUI();
};

/// With the interfaces that the event system and the canvas call.
#define DERIVE(name) , public EventSystems::I##name##Handler
class CanvasRogue : public Rogue,
                    public ICanvasRaycastFilter,
                    public UI::IVertexModifier,
                    public UI::IMaterialModifier,
                    public UI::ILayoutSelfController
                    POINTER_EVENTS(DERIVE) DERIVE(UpdateSelected) DERIVE(Select) DERIVE(Deselect) DERIVE(Move)
                        DERIVE(Submit) DERIVE(Cancel) {
public:
    static void Describe(Description<CanvasRogue>& type);

#define HEAR(name)                                                                                                     \
    void On##name(const Ref<EventSystems::PointerEventData>&) override { Hear("On" #name); }
    POINTER_EVENTS(HEAR)
#undef HEAR
    void OnUpdateSelected(const Ref<EventSystems::BaseEventData>&) override { Hear("OnUpdateSelected"); }
    void OnSelect(const Ref<EventSystems::BaseEventData>&) override { Hear("OnSelect"); }
    void OnDeselect(const Ref<EventSystems::BaseEventData>&) override { Hear("OnDeselect"); }
    void OnMove(const Ref<EventSystems::AxisEventData>&) override { Hear("OnMove"); }
    void OnSubmit(const Ref<EventSystems::BaseEventData>&) override { Hear("OnSubmit"); }
    void OnCancel(const Ref<EventSystems::BaseEventData>&) override { Hear("OnCancel"); }

    bool IsRaycastLocationValid(const Vector2&, const Ref<Camera>&) const override;
    void ModifyVertices(List<UIVertex>&) override { Hear("ModifyVertices"); }
    Ref<Material> GetModifiedMaterial(const Ref<Material>& material) override;
    void SetLayoutHorizontal() override { Hear("SetLayoutHorizontal"); }
    void SetLayoutVertical() override { Hear("SetLayoutVertical"); }
};
#undef DERIVE

} // namespace UlmarEngine::Hostile
