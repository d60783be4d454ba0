#pragma once

/// A game that saves lists this with its scripts, in its player and in its packing tool.
void RegisterSaveKit();
