#pragma once
void RegisterIMGUI(); // the frame's slots for the queued input events and the repaint
