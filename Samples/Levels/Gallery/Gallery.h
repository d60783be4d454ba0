#pragma once
#include "Samples/Workshop/Workshop.h"

/// A room in baked light. Its large picture is live: a camera draws the harbour, which lies behind the wall, into it.
void MakeGallery(const Ref<Transform>& scene);
