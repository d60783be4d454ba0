#pragma once

/// The sample's components of the engine side, for what scripts have no class for.
void RegisterSampleComponents();
