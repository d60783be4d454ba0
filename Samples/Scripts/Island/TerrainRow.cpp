/*
 * Links each terrain of a row to the one before and the one after it, once, at the start.
 */
#include "Samples/Scripts/Island/TerrainRow.h"

using namespace UlmarEngine;

void TerrainRow::Describe(Description<TerrainRow>& type) {
    type.Class<ScriptBehaviour>("TerrainRow");
    type.Field("terrains", &TerrainRow::terrains);
    type.Method("Start", &TerrainRow::Start);
}

void TerrainRow::Start() {
    const int count = int(terrains.size());
    // Past either end this gives a null reference, so the outer terrains have a neighbour on one
    // side only.
    const auto at = [&](int index) { return index >= 0 && index < count ? terrains[index] : Ref<Terrain>(); };
    for (int i = 0; i < count; ++i) at(i)->SetNeighbors(at(i - 1), nullptr, at(i + 1), nullptr);
}
