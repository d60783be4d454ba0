#pragma once
#include "Packer/Terrain/TerrainPlan.h"

// What grows and lies on the island.

// Prefabs for a terrain, with solid trunks.
PackedObject MakePine();
PackedObject MakeOak();

TerrainPlan::Detail MakeGrass(TerrainPlan::Field density);
TerrainPlan::Detail MakeFlowers(TerrainPlan::Field density);
TerrainPlan::Detail MakePebbles(TerrainPlan::Field density);
