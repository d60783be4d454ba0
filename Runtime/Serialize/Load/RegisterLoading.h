#pragma once

/// Levels, resources and asset bundles. Needs the scripts' classes, and a persistent manager before anything loads.
void RegisterLoading();
