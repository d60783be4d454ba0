/*
 * Hands the classes of this folder to the registry in one call. A new class has to join the list,
 * with its header included above, to be known by name.
 */
#include "ScriptApi/Object/RegisterObjectTypes.h"
#include "ScriptApi/Object/AsyncOperation.h"
#include "ScriptApi/Object/LayerMask.h"
#include "ScriptApi/Object/RectTransform.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/ScriptableObject.h"
#include "ScriptApi/Object/TrackedReference.h"
#include "ScriptApi/Object/Transform.h"

void UlmarEngine::RegisterObjectTypes() {
    RegisterTypes<Object, GameObject, Component, Transform, RectTransform, Behaviour, ScriptBehaviour, ScriptableObject,
                  LayerMask, AsyncOperation, TrackedReference>();
}
