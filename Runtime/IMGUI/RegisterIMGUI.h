#pragma once
void RegisterIMGUI(); // input events live for a frame
