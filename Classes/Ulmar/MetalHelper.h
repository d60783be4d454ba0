#pragma once

/// Makes the Metal device that all displays share, and installs the routines of their surfaces. Returns false if the
/// machine has no Metal.
bool CreateRenderingMTL();
void ReleaseRenderingMTL(); // surfaces and the engine keep the device as long as they need it
