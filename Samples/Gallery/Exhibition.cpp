#include "Samples/Gallery/Exhibition.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Samples/Gallery/Exhibit.h"
#include "Samples/Gallery/Gallery.h"

template <class T> static T& Add(const Script::Ref<UlmarEngine::Transform>& place) {
    return *Unwrap<Transform>(place)->GetGameObject()->AddComponent<T>();
}

void AddGallery(const Script::Ref<UlmarEngine::Transform>& place, Hour hour) { Add<Gallery>(place).SetHour(hour); }
void ShowInGallery(const Script::Ref<UlmarEngine::Transform>& place, Sight sight) {
    Add<Exhibit>(place).SetSight(sight);
}
