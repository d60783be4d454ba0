#pragma once
#include <string>

std::string GetBundleFolder(); // the game and what comes with it: where the program lies, unless told otherwise
void SetBundleFolder(std::string folder);

/// The game's own name, or else that of its bundle folder, or else the program's.
std::string GetGameName();
void SetGameName(std::string name);

// The user's folders for this game; empty when the system has none. They may still have to be created.
std::string GetDocumentsFolder();
std::string GetCachesFolder();
std::string GetLibraryFolder(); // what the program keeps for itself, and could do without
