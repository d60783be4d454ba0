#pragma once
void RegisterIMGUI(); // adds input handling and repainting of the immediate-mode GUI to the player loop
