#pragma once
#include "Samples/Workshop/Weather.h"

// Boats leave a harbour and come home, and then night falls.

void MakeDay(const Ref<Transform>& scene);
void MakeNight(const Ref<Transform>& scene);
