#pragma once
#include "Samples/Workshop/Workshop.h"

/// The harbour's feast: rockets over the night sky, smoke from the chimneys, and spray on the pier. All of it is
/// particle systems with stored seeds, and no script.
void MakeFireworks(const Ref<Transform>& scene);
