#pragma once
#include "Samples/Workshop/Workshop.h"

/// The harbour office, made of canvases: a desk of controls over the screen, the logbook in front of the camera, and a
/// notice board that stands in the water.
void MakeOffice(const Ref<Transform>& scene);
