#pragma once
void RegisterSettings(); // registers time, player, quality and build settings, and installs the preferences
