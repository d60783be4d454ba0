#include "ScriptApi/EventSystems/EventSystem.h"
#include "ScriptApi/EventSystems/ExecuteEvents.h"
#include "ScriptApi/EventSystems/PointerInputModule.h"
#include "ScriptApi/EventSystems/RaycasterManager.h"
#include "ScriptApi/Graphics/Canvas.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptCore/SortInPlace.h"

namespace UlmarEngine::EventSystems {

void EventSystem::Describe(Description<EventSystem>& type) {
    type.Class<UIBehaviour>("UlmarEngine.EventSystems.EventSystem", AddComponentMenu{"Event/Event System"});
    type.ResetStatics([] { s_Current = nullptr; });
    type.Field("m_FirstSelected", &EventSystem::m_FirstSelected, SerializeField(),
               FormerlySerializedAsAttribute{"m_Selected"});
    type.Field("m_sendNavigationEvents", &EventSystem::m_sendNavigationEvents, SerializeField());
    type.Field("m_DragThreshold", &EventSystem::m_DragThreshold, SerializeField());
    type.Property("sendNavigationEvents", &EventSystem::sendNavigationEvents, &EventSystem::SetSendNavigationEvents);
    type.Property("pixelDragThreshold", &EventSystem::pixelDragThreshold, &EventSystem::SetPixelDragThreshold);
    type.Property("firstSelectedGameObject", &EventSystem::firstSelectedGameObject,
                  &EventSystem::SetFirstSelectedGameObject);
    type.Method<void(const Ref<GameObject>&)>("SetSelectedGameObject", &EventSystem::SetSelectedGameObject);
    type.Method<void(const Ref<GameObject>&, const Ref<BaseEventData>&)>("SetSelectedGameObject",
                                                                         &EventSystem::SetSelectedGameObject);
    type.Method("UpdateModules", &EventSystem::UpdateModules);
    type.Method("Update", &EventSystem::Update);
}

void EventSystem::OnEnable() {
    if (!s_Current) s_Current = this;
}
void EventSystem::OnDisable() {
    ChangeEventModule(nullptr);
    if (s_Current == Ref(this)) s_Current = nullptr;
}

// ---- input modules

void EventSystem::UpdateModules() {
    GetComponents(m_SystemInputModules);
    m_SystemInputModules.RemoveAll([](const Ref<BaseInputModule>& module) { return !module || !module->IsActive(); });
}

void EventSystem::Update() {
    if (s_Current != Ref(this)) return;
    if (m_CurrentInputModule && !m_CurrentInputModule->IsActive()) ChangeEventModule(nullptr);
    for (int i = 0; i < m_SystemInputModules.Count(); ++i)
        if (const Ref<BaseInputModule> module = m_SystemInputModules[i]) module->UpdateModule();

    Ref<BaseInputModule> next = FindSupportedModule(true);
    if (!next && !m_CurrentInputModule) next = FindSupportedModule(false);
    if (next && next != m_CurrentInputModule)
        ChangeEventModule(next); // the new module processes input from the next frame on
    else if (m_CurrentInputModule)
        m_CurrentInputModule->Process();
}

Ref<BaseInputModule> EventSystem::FindSupportedModule(bool mustWantActivation) {
    for (int i = 0; i < m_SystemInputModules.Count(); ++i) {
        const Ref<BaseInputModule> module = m_SystemInputModules[i];
        if (module && module->IsModuleSupported() && (!mustWantActivation || module->ShouldActivateModule()))
            return module;
    }
    return nullptr;
}

void EventSystem::ChangeEventModule(const Ref<BaseInputModule>& module) {
    if (module == m_CurrentInputModule) return;
    if (m_CurrentInputModule) m_CurrentInputModule->DeactivateModule();
    if (module) module->ActivateModule();
    m_CurrentInputModule = module;
}

bool EventSystem::IsPointerOverGameObject() const { return IsPointerOverGameObject(PointerInputModule::kMouseLeftId); }
bool EventSystem::IsPointerOverGameObject(int32_t pointerId) const {
    return m_CurrentInputModule && m_CurrentInputModule->IsPointerOverGameObject(pointerId);
}

// ---- the selection

static String TextOf(const Ref<GameObject>& object) { return object ? object->ToString() : "nothing"; }

void EventSystem::SetSelectedGameObject(const Ref<GameObject>& selected, const Ref<BaseEventData>& pointer) {
    if (m_SelectionGuard)
        return Debug::LogError("Can't select " + TextOf(selected) +
                               " while the selection is changing. Ask alreadySelecting first.");
    if (selected == m_CurrentSelected) return;
    const Ref<GameObject> next = selected; // the argument may be a field that a handler changes
    m_SelectionGuard = true;
    ExecuteEvents::Execute(m_CurrentSelected, pointer, ExecuteEvents::deselectHandler);
    m_CurrentSelected = next;
    ExecuteEvents::Execute(next, pointer, ExecuteEvents::selectHandler);
    m_SelectionGuard = false;
}
void EventSystem::SetSelectedGameObject(const Ref<GameObject>& selected) {
    SetSelectedGameObject(selected, baseEventDataCache());
}

Ref<BaseEventData> EventSystem::baseEventDataCache() {
    if (!m_DummyData) m_DummyData = New<BaseEventData>(Ref(this));
    return m_DummyData;
}

// ---- raycasts

template <class T> static int SmallerFirst(T lhs, T rhs) { return lhs < rhs ? -1 : int(lhs > rhs); }
template <class T> static int GreaterFirst(T lhs, T rhs) { return SmallerFirst(rhs, lhs); }

static int CompareRaycasters(const BaseRaycaster& lhs, const BaseRaycaster& rhs) {
    const Ref<Camera> lhsCamera = lhs.eventCamera(), rhsCamera = rhs.eventCamera();
    if (lhsCamera && rhsCamera)
        if (int order = GreaterFirst(lhsCamera->depth(), rhsCamera->depth())) return order;
    if (int order = GreaterFirst(lhs.sortOrderPriority(), rhs.sortOrderPriority())) return order;
    return GreaterFirst(lhs.renderOrderPriority(), rhs.renderOrderPriority());
}

/// Returns null for a raycaster that isn't on a canvas.
static Ref<Canvas> GetSortingRoot(const BaseRaycaster& raycaster) {
    const Ref<Canvas> canvas = raycaster.GetComponent<Canvas>();
    return canvas ? canvas->sortingRoot() : nullptr;
}

/// Orders hits on two canvases as cameras draw these: each lies in front of or behind the other as a whole. Hits on one
/// canvas and those nested in it are ordered by depth.
static int CompareCanvases(const BaseRaycaster& lhs, const BaseRaycaster& rhs) {
    const Ref<Canvas> lhsRoot = GetSortingRoot(lhs), rhsRoot = GetSortingRoot(rhs);
    if (!lhsRoot || !rhsRoot || lhsRoot == rhsRoot) return 0;
    const Ref<Camera> lhsCamera = lhs.eventCamera(), rhsCamera = rhs.eventCamera();
    if (lhsCamera && rhsCamera)
        if (int order = GreaterFirst(lhsRoot->GetNearness(lhsCamera), rhsRoot->GetNearness(rhsCamera))) return order;
    return GreaterFirst(lhsRoot->renderOrder(), rhsRoot->renderOrder());
}

// Not transitive if only some raycasters have cameras, so the sort must tolerate an inconsistent order.
int EventSystem::RaycastComparer(const RaycastResult& lhs, const RaycastResult& rhs) {
    const bool areOfTwoRaycasters = lhs.module && rhs.module && lhs.module != rhs.module;
    if (areOfTwoRaycasters)
        if (int order = CompareRaycasters(*lhs.module, *rhs.module)) return order;
    if (int order = GreaterFirst(lhs.sortingLayer, rhs.sortingLayer)) return order;
    if (int order = GreaterFirst(lhs.sortingOrder, rhs.sortingOrder)) return order;
    if (areOfTwoRaycasters)
        if (int order = CompareCanvases(*lhs.module, *rhs.module)) return order;
    if (int order = GreaterFirst(lhs.depth, rhs.depth)) return order;
    if (int order = SmallerFirst(lhs.distance, rhs.distance)) return order;
    return SmallerFirst(lhs.index, rhs.index);
}

void EventSystem::RaycastAll(const Ref<PointerEventData>& eventData, List<RaycastResult>& raycastResults) {
    raycastResults.Clear();
    const auto& raycasters = RaycasterManager::GetRaycasters();
    for (int i = 0; i < raycasters.Count(); ++i) {
        const Ref<BaseRaycaster> raycaster = raycasters[i];
        if (raycaster && raycaster->IsActive()) raycaster->Raycast(eventData, raycastResults);
    }
    SortInPlace(raycastResults, RaycastComparer);
}

String EventSystem::ToString() const {
    const String module = m_CurrentInputModule ? m_CurrentInputModule->ToString() : "No input module";
    return "Selected: " + TextOf(m_CurrentSelected) + "\n\n\n" + module;
}

} // namespace UlmarEngine::EventSystems
