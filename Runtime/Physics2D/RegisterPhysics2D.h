#pragma once

/// Rigid bodies, colliders and joints in the plane of x and y. It needs the settings' area for its clock.
void RegisterPhysics2D();
