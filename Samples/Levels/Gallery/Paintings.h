#pragma once
#include "Samples/Workshop/Workshop.h"

// The gallery's textures, as colours by place.

enum class Hour { Morning, Noon, Evening, Night };

Color PaintSeascape(Hour hour, float x, float y);
Color PaintParquet(float x, float y);            // tiles without a seam
Color PaintRoomAround(const Vector3& direction); // the room as a mirror on a plinth reflects it
