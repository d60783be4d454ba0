#pragma once
#include "Samples/Workshop/Workshop.h"

/// Waves, the buoy's bell, and the sea cave at whose mouth the camera stands and listens.
void MakeHarbourSounds(const Ref<Transform>& scene, const Ref<Transform>& camera);
void AddHorn(const Ref<Transform>& boat); // blows every few seconds, with a Doppler shift as the boat passes
