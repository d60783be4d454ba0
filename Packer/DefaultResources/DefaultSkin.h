#pragma once

class DefaultResources;

/// The built-in skin of the immediate-mode GUI, its pictures, and those of the authorization dialog.
void AddDefaultSkin(DefaultResources& resources);
