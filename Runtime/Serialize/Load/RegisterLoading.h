#pragma once

/// Registers levels, resources and asset bundles. A persistent manager must exist before anything loads.
void RegisterLoading();
