#pragma once
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Objects/GameObject.h"

/// Copies any object, appends "(Clone)" to the copy's name, wakes and returns it. For a game object or a component this
/// copies the whole game object and everything below it: references inside the hierarchy then point to the copies,
/// others stay as they are, and the copy has no parent.
Object* DuplicateObject(Object& source);
Object* DuplicateObjectAtPose(Object& source, const Vector3f& position, const Quaternionf& rotation);
template <class T> T* DuplicateObject(T& source) {
    return static_cast<T*>(DuplicateObject(static_cast<Object&>(source)));
}

/// The two steps of DuplicateObject, for callers that change the copies before they wake.
struct RemapTable {
    Vector<std::pair<InstanceID, InstanceID>> copies; // from each source to its copy, sorted by source
    InstanceID Find(InstanceID source) const;         // returns the source if it has no copy
};
Object* DuplicateObjectCore(Object& source, RemapTable& table);
void AwakeClones(const RemapTable& table);
