#pragma once
#include "Runtime/Objects/Object.h"

/// Destroys any object, as scripts and most of the engine do it: a game object with its components and children, a
/// component after it left its game object. Null and destroyed objects are ignored. What must stay is refused with a
/// report.
void DestroyObjectChecked(Object* object);
/// The same at the next run of the delayed calls after that many seconds.
void ScheduleObjectDestroy(Object& object, float delay);
/// Without a delay. What goes so soon does nothing more: its behaviours and its children's are switched off at once.
void DisableAndScheduleDestroy(Object& object);
/// All game objects of the scene; those with kDontSave only when asked.
void DestroySceneObjects(bool alsoDontSave = false);

/// Destroys one object that nothing hangs on: a mesh, a texture, a material. An asset is gone for good.
void DeleteSingleObject(Object* object);
/// Takes it out of memory alone: its file still has it, and whoever refers to it can load it again.
void DeleteObjectUnlocked(Object& object);
/// The same for many at once. The data objects of scripts go first, since their last words may use any of the others.
void DeleteObjectsUnlocked(std::span<Object* const> objects);
void UnloadObjectByInstanceID(InstanceID id); // the same, but the ID is used up

/// While it is set, DestroyObjectChecked refuses: callbacks of physics and animation can't lose what they work on.
void SetDisallowImmediateDestroy(bool disallow);
bool IsImmediateDestroyDisallowed();

void FreeDestroyedObjects(); // the player loop, between frames
