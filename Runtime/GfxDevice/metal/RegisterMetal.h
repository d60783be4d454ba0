#pragma once
void RegisterMetal(); // the device and its programs; the shell registers the surfaces of displays
