#pragma once
#include "Samples/Workshop/Workshop.h"

/// Two people of different build stroll along the quay with the same clips; gulls circle, and a door opens.
void MakePromenade(const Ref<Transform>& scene);
