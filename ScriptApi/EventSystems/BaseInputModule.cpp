#include "ScriptApi/EventSystems/BaseInputModule.h"
#include "ScriptApi/EventSystems/ExecuteEvents.h"
#include "ScriptApi/UI/Utilities/ListPool.h"

namespace UlmarEngine::EventSystems {

void BaseInputModule::Describe(Description<BaseInputModule>& type) {
    type.Class<UIBehaviour>("UlmarEngine.EventSystems.BaseInputModule", RequireComponent{&TypeOf<EventSystem>()});
    type.Method("UpdateModule", &BaseInputModule::UpdateModule);
    type.Method("ActivateModule", &BaseInputModule::ActivateModule);
    type.Method("DeactivateModule", &BaseInputModule::DeactivateModule);
    type.Method("Process", &BaseInputModule::Process);
}

void BaseInputModule::OnEnable() {
    m_EventSystem = GetComponent<EventSystem>();
    m_EventSystem->UpdateModules();
}
void BaseInputModule::OnDisable() {
    if (m_EventSystem) m_EventSystem->UpdateModules();
}

bool BaseInputModule::ShouldActivateModule() const { return enabled() && gameObject()->activeInHierarchy(); }

MoveDirection BaseInputModule::DetermineMoveDirection(float x, float y, float deadZone) {
    if (x * x + y * y < deadZone * deadZone) return MoveDirection::None;
    if (Mathf::Abs(x) > Mathf::Abs(y)) return x > 0 ? MoveDirection::Right : MoveDirection::Left;
    return y > 0 ? MoveDirection::Up : MoveDirection::Down;
}

RaycastResult BaseInputModule::FindFirstRaycast(const List<RaycastResult>& candidates) {
    for (const RaycastResult& candidate : candidates)
        if (candidate.gameObject) return candidate;
    return {};
}

Ref<GameObject> BaseInputModule::FindCommonRoot(const Ref<GameObject>& g1, const Ref<GameObject>& g2) {
    if (!g1 || !g2) return nullptr;
    for (Ref<Transform> t1 = g1->transform(); t1; t1 = t1->parent())
        for (Ref<Transform> t2 = g2->transform(); t2; t2 = t2->parent())
            if (t1 == t2) return t1->gameObject();
    return nullptr;
}

/// Sends the event to the links of a chain that the other chain lacks, the innermost first.
template <class T> static void SendToDifference(const List<Ref<Transform>>& chain, const List<Ref<Transform>>& other,
                                                const Ref<BaseEventData>& data,
                                                const ExecuteEvents::EventFunction<T>& event) {
    for (const Ref<Transform>& link : chain)
        if (link && !other.Contains(link)) ExecuteEvents::Execute(link->gameObject(), data, event);
}

void BaseInputModule::HandlePointerExitAndEnter(const Ref<PointerEventData>& currentPointerData,
                                                Ref<GameObject> newEnterTarget) {
    // Nothing is entered once a handler has switched the events off, as no exit would follow.
    if (!m_EventSystem || !m_EventSystem->IsActive()) newEnterTarget = nullptr;
    PointerEventData& pointer = *currentPointerData;
    const bool isSame = pointer.pointerEnter == newEnterTarget;
    if (isSame && (newEnterTarget || pointer.entered.empty())) return; // a destroyed object's parents are still entered

    const UI::PooledList<Ref<Transform>> before(pointer.entered), now; // handlers may change the original
    ExecuteEvents::GetEventChain(newEnterTarget, *now);
    SendToDifference(*before, *now, currentPointerData, ExecuteEvents::pointerExitHandler);
    pointer.entered = *now;
    SendToDifference(*now, *before, currentPointerData, ExecuteEvents::pointerEnterHandler);
    pointer.pointerEnter = newEnterTarget;
}

Ref<AxisEventData> BaseInputModule::GetAxisEventData(float x, float y, float moveDeadZone) {
    if (!m_AxisEventData) m_AxisEventData = New<AxisEventData>(m_EventSystem);
    m_AxisEventData->Reset();
    m_AxisEventData->moveVector = {x, y};
    m_AxisEventData->moveDir = DetermineMoveDirection(x, y, moveDeadZone);
    return m_AxisEventData;
}

Ref<BaseEventData> BaseInputModule::GetBaseEventData() {
    if (!m_BaseEventData) m_BaseEventData = New<BaseEventData>(m_EventSystem);
    m_BaseEventData->Reset();
    return m_BaseEventData;
}

} // namespace UlmarEngine::EventSystems
