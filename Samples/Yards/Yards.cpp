/*
 * Registers the four script types of the yards with the engine.
 */
#include "Samples/Yards/Yards.h"
#include "Samples/Yards/Hopper.h"
#include "Samples/Yards/Roller.h"
#include "Samples/Yards/Sway.h"
#include "Samples/Yards/Tether.h"

void RegisterYards() { UlmarEngine::RegisterTypes<Hopper, Roller, Sway, Tether>(); }
