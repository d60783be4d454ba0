#pragma once

/// Rigid bodies, colliders and joints in the plane of x and y. The settings' area, which has the clock, must be
/// registered too.
void RegisterPhysics2D();
