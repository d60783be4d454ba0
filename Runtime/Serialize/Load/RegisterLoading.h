#pragma once

/// Levels, resources and asset bundles. It needs a persistent manager before anything loads.
void RegisterLoading();
