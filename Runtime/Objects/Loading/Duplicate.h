#pragma once
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Objects/GameObject.h"

/// A copy of any object, awake when this returns, with "(Clone)" behind its name. Of a game object or a component: of
/// the whole game object and everything below it; references inside the hierarchy point to the copies, those to the
/// outside stay; the copy has no parent. Answers the counterpart of the source.
Object* DuplicateObject(Object& source);
Object* DuplicateObjectAtPose(Object& source, const Vector3f& position, const Quaternionf& rotation);
template <class T> T* DuplicateObject(T& source) {
    return static_cast<T*>(DuplicateObject(static_cast<Object&>(source)));
}

/// The two halves of it, for those who change the copies before they wake.
struct RemapTable {
    Vector<std::pair<InstanceID, InstanceID>> copies; // from each source to its copy, sorted by source
    InstanceID Find(InstanceID source) const;         // the source itself when it has none
};
Object* DuplicateObjectCore(Object& source, RemapTable& table);
void AwakeClones(const RemapTable& table);
