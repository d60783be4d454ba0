#pragma once

/// Registers text assets, which scripts and shaders derive from, and the manager that finds shaders by name.
void RegisterTextAssets();
