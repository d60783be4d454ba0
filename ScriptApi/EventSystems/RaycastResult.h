#pragma once
#include "ScriptApi/Object/GameObject.h"

namespace UlmarEngine::EventSystems {

class BaseRaycaster;

/// One object that a raycaster found under a pointer.
struct RaycastResult {
    Ref<GameObject> gameObject;
    Ref<BaseRaycaster> module;
    float distance = 0; ///< from the camera
    float index = 0;    ///< position among the unsorted results
    int32_t depth = 0;  ///< drawing order of a graphic; higher ones are on top
    int32_t sortingLayer = 0, sortingOrder = 0;
    Vector3 worldPosition, worldNormal; ///< set for colliders only

    bool isValid() const { return module && gameObject; }
    void Clear() {
        *this = {};
        worldNormal = Vector3::up();
    }
    String ToString() const;
};

} // namespace UlmarEngine::EventSystems
