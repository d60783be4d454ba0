#pragma once
void RegisterSettings(); // time, the player's and the quality settings, preferences
