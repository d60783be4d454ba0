#pragma once
#include "ScriptApi/Object/GameObject.h"

namespace UlmarEngine::EventSystems {

class BaseRaycaster;

/// One thing that a raycaster found under a pointer.
struct RaycastResult {
    Ref<GameObject> gameObject;
    Ref<BaseRaycaster> module;
    float distance = 0; ///< from the camera
    float index = 0;    ///< its place among the results before they were sorted
    int32_t depth = 0;  ///< of a graphic: higher ones are drawn later
    int32_t sortingLayer = 0, sortingOrder = 0;
    Vector3 worldPosition, worldNormal; ///< on a collider

    bool isValid() const { return module && gameObject; }
    void Clear() {
        *this = {};
        worldNormal = Vector3::up();
    }
    String ToString() const;
};

} // namespace UlmarEngine::EventSystems
