#pragma once
void RegisterMetal(); // the Metal device and its programs; the shell brings the surfaces that displays get
