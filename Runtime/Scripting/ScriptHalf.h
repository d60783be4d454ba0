#pragma once
#include "Runtime/Objects/PPtr.h"
#include "ScriptApi/Object/Object.h"

// Where the two halves of an object find each other. In files that see both sides the plain name is the engine's, and
// the script's is written out: Transform and UlmarEngine::Transform.

/// The script half, made on first use. Null for null, for a class that scripts don't know, and for a script component
/// whose script is missing.
UlmarEngine::Object* GetManagedWrapperForObject(Object* object);
template <class S> UlmarEngine::Ref<S> Wrap(Object* object) {
    return static_cast<S*>(GetManagedWrapperForObject(object));
}

/// The engine half behind a native's `this`: Unwrap<Transform>(self). Throws NullReferenceException when it is gone.
template <class T> T& Unwrap(const UlmarEngine::Object* script) {
    void* native = script ? script->Record().native : nullptr;
    if (!native) [[unlikely]]
        throw UlmarEngine::NullReferenceException();
    return *static_cast<T*>(static_cast<Object*>(native));
}
/// The same of an argument that may be null.
template <class T> T* Unwrap(const UlmarEngine::AnyRef& reference) {
    return reference ? static_cast<T*>(static_cast<Object*>(reference.Record()->native)) : nullptr;
}

/// A half that exists already, such as a game object that a script made, gets its other one.
void BindScriptHalf(Object& object, UlmarEngine::Object& half);
