#pragma once
#include "Runtime/Objects/PPtr.h"
#include "ScriptApi/Object/Object.h"

// Conversion between the two halves of an object. In files that see both sides, the plain name is the engine's, and the
// script's is written out: Transform and UlmarEngine::Transform, or Api::Transform in Runtime/Bindings.

UlmarEngine::Object* MakeScriptHalf(Object& object); // slow path of GetManagedWrapperForObject

/// The script half, made on first use. A class that scripts don't know appears as its nearest base that they do. Null
/// for null, and for a script component whose script is missing.
inline UlmarEngine::Object* GetManagedWrapperForObject(Object* object) {
    if (!object) return nullptr;
    Script::ScriptObject* half = object->GetScriptingObject();
    return half ? static_cast<UlmarEngine::Object*>(half) : MakeScriptHalf(*object);
}
template <class S> UlmarEngine::Ref<S> Wrap(Object* object) {
    return static_cast<S*>(GetManagedWrapperForObject(object));
}

/// The engine half behind a native's `this`: Unwrap<Transform>(self). Throws NullReferenceException when it is gone.
template <class T> T& Unwrap(const UlmarEngine::Object* script) {
    if (!script || !script->m_CachedPtr) [[unlikely]]
        throw UlmarEngine::NullReferenceException();
    return *static_cast<T*>(static_cast<Object*>(script->m_CachedPtr));
}
/// The engine half of an argument; null for null and for a destroyed object.
template <class T> T* Unwrap(const UlmarEngine::AnyRef& reference) {
    auto* script = reference ? static_cast<UlmarEngine::Object*>(reference.Object()) : nullptr;
    return script ? static_cast<T*>(static_cast<Object*>(script->m_CachedPtr)) : nullptr;
}

/// Joins an engine object with a script half that exists already, such as a game object that a script has made.
void BindScriptHalf(Object& object, UlmarEngine::Object& half);
