#pragma once

/// Rigid bodies, colliders and joints in the plane of x and y. Requires RegisterSettings, for the clock.
void RegisterPhysics2D();
