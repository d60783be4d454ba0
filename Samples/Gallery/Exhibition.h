#pragma once
#include "Samples/Gallery/Hour.h"
#include "Samples/Gallery/Sight.h"
#include "ScriptApi/Object/Transform.h"

// What a level's author says of the gallery.

void AddGallery(const Script::Ref<UlmarEngine::Transform>& place, Hour hour);
void ShowInGallery(const Script::Ref<UlmarEngine::Transform>& place, Sight sight);
