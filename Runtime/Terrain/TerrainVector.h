#pragma once
#include "Runtime/Core/Memory.h"

template <class T> using TerrainVector = Vector<T, MemLabel::Terrain>;
