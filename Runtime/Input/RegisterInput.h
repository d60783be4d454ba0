#pragma once
void RegisterInput(); // keys, mouse, joysticks and the game's axes
