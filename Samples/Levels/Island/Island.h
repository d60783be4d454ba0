#pragma once
#include "Samples/Workshop/Workshop.h"

/// An island of two terrains: a beach, a meadow in the wind, woods, sheep, and a ball that rolls down a hill.
void MakeIsland(const Ref<Transform>& scene);
