#include "ScriptApi/EventSystems/AxisEventData.h"
#include "ScriptApi/EventSystems/BaseRaycaster.h"
#include "ScriptApi/EventSystems/EventSystem.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine::EventSystems {

void BaseEventData::Describe(Description<BaseEventData>& type) {
    type.Class<ScriptObject>("UlmarEngine.EventSystems.BaseEventData");
}
Ref<BaseInputModule> BaseEventData::currentInputModule() const { return m_EventSystem->currentInputModule(); }
Ref<GameObject> BaseEventData::selectedObject() const { return m_EventSystem->currentSelectedGameObject(); }
void BaseEventData::SetSelectedObject(const Ref<GameObject>& selected) {
    m_EventSystem->SetSelectedGameObject(selected, this);
}

void AxisEventData::Describe(Description<AxisEventData>& type) {
    type.Class<BaseEventData>("UlmarEngine.EventSystems.AxisEventData");
}

void PointerEventData::Describe(Description<PointerEventData>& type) {
    type.Class<BaseEventData>("UlmarEngine.EventSystems.PointerEventData");
}
void PointerEventData::SetPointerPress(const Ref<GameObject>& pressed) {
    if (pressed != m_PointerPress) lastPress = std::exchange(m_PointerPress, pressed);
}

static Ref<Camera> GetEventCamera(const RaycastResult& hit) { return hit.module ? hit.module->eventCamera() : nullptr; }
Ref<Camera> PointerEventData::enterEventCamera() const { return GetEventCamera(pointerCurrentRaycast); }
Ref<Camera> PointerEventData::pressEventCamera() const { return GetEventCamera(pointerPressRaycast); }

static String NameOrNone(const Ref<Object>& object) { return object ? object->name() : "none"; }

String PointerEventData::ToString() const {
    return Format("position: {0}\ndelta: {1}\neligibleForClick: {2}\npointerEnter: {3}\npointerPress: {4}\n"
                  "lastPress: {5}\npointerDrag: {6}\nuseDragThreshold: {7}\n",
                  position, delta, eligibleForClick, NameOrNone(pointerEnter), NameOrNone(m_PointerPress),
                  NameOrNone(lastPress), NameOrNone(pointerDrag), useDragThreshold);
}

String RaycastResult::ToString() const {
    if (!isValid()) return "no hit";
    return Format("name: {0}\ncamera: {1}\ndistance: {2}\nindex: {3}\ndepth: {4}\nworldNormal: {5}\n"
                  "worldPosition: {6}\nsortOrderPriority: {7}\nrenderOrderPriority: {8}\nsortingLayer: {9}\n"
                  "sortingOrder: {10}",
                  gameObject->name(), NameOrNone(module->camera()), distance, index, depth, worldNormal, worldPosition,
                  module->sortOrderPriority(), module->renderOrderPriority(), sortingLayer, sortingOrder);
}

} // namespace UlmarEngine::EventSystems
