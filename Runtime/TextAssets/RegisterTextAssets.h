#pragma once

/// Text assets, and the manager that finds shaders by name. Scripts and shaders both stand on them.
void RegisterTextAssets();
