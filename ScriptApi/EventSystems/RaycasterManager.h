#pragma once
#include "ScriptApi/EventSystems/BaseRaycaster.h"

namespace UlmarEngine::EventSystems {

/// The enabled raycasters, in the order in which they were enabled.
class RaycasterManager {
public:
    static void AddRaycaster(const Ref<BaseRaycaster>& baseRaycaster) {
        if (!s_Raycasters.Contains(baseRaycaster)) s_Raycasters.Add(baseRaycaster);
    }
    static void RemoveRaycasters(const Ref<BaseRaycaster>& baseRaycaster) { s_Raycasters.Remove(baseRaycaster); }
    static const List<Ref<BaseRaycaster>>& GetRaycasters() { return s_Raycasters; }

private:
    friend class BaseRaycaster; // clears the list when the engine ends
    static inline List<Ref<BaseRaycaster>> s_Raycasters;
};

} // namespace UlmarEngine::EventSystems
