#pragma once
#include "Runtime/Objects/Object.h"

class GameObject;

/// The usual way to destroy any object. A game object takes its components and children along. Null and destroyed
/// objects are ignored; an object that must stay, such as a Transform, is reported and stays.
void DestroyObjectChecked(Object* object);
/// Calls DestroyObjectChecked after that many seconds, with the delayed calls.
void ScheduleObjectDestroy(Object& object, float delay);
bool IsDueToBeDestroyed(const Object& object);      // by the next delayed calls
bool IsDestroyedSoon(const GameObject& gameObject); // by these, itself or along with a parent
/// Schedules it without a delay. Disables at once the behaviour itself, or those of the game object and its direct
/// children.
void DisableAndScheduleDestroy(Object& object);
/// Enables the behaviours again that DisableAndScheduleDestroy has disabled along with a parent which the game object
/// has left in time, as a rider does whose horse is destroyed.
void EnableSurvivor(GameObject& gameObject);
/// Destroys all game objects of the scene, but kept ones and those with kDontSave only if asked.
void DestroySceneObjects(bool alsoDontSave = false);

/// Destroys one object without regard to links: a mesh, a texture, a material. An asset can't be loaded again.
void DeleteSingleObject(Object* object);
/// Unloads one object: its file still has it, and references to it load it again.
void DeleteObjectUnlocked(Object& object);
/// Unloads many objects. Script data objects go first, since their last callbacks may use any of the others.
void DeleteObjectsUnlocked(std::span<Object* const> objects);
void UnloadObjectByInstanceID(InstanceID id); // the ID never refers to the stored object again

/// In its scope, DestroyObjectChecked refuses to destroy: physics and animation still use the objects that their
/// callbacks see. An inner scope may lift the ban.
class ImmediateDestroyBan {
public:
    explicit ImmediateDestroyBan(bool isBanned = true) : m_Outer(IsOn()) { SetDisallowImmediateDestroy(isBanned); }
    ~ImmediateDestroyBan() { SetDisallowImmediateDestroy(m_Outer); }
    ImmediateDestroyBan(const ImmediateDestroyBan&) = delete;
    static bool IsOn() { return s_IsBanned; }

private:
    static void SetDisallowImmediateDestroy(bool disallow) { s_IsBanned = disallow; }

    static inline bool s_IsBanned = false;
    bool m_Outer;
};

void FreeDestroyedObjects(); // called by the player loop between frames
