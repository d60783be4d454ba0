#pragma once
#include "Samples/Workshop/Weather.h"

// By day boats leave a harbour and come home, and then night falls.

void MakeFishing(const Ref<Transform>& scene); // a game, in which the player sends the boats
void MakeDay(const Ref<Transform>& scene);
void MakeNight(const Ref<Transform>& scene);

/// The harbour, for a level to put where it likes. Its water is level with the parent.
struct Harbour {
    Ref<Transform> camera;
    PackedObject sun;
    Ref<Transform> town, pier;
    std::vector<PackedObject> scenery; // renderers that never move
};
Harbour MakeHarbour(const Ref<Transform>& parent, const Weather& weather, const StoredFields& cameraFields = {});
