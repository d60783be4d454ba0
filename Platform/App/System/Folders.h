#pragma once
#include <string>

std::string GetBundleFolder(); // the game with its files; the program's folder unless set
void SetBundleFolder(std::string folder);

/// The name that was set, or else the bundle folder's, or else the program's.
std::string GetGameName();
void SetGameName(std::string name);

// The user's folders for this game; empty when the system has none. They may still have to be created.
std::string GetDocumentsFolder();
std::string GetCachesFolder();
std::string GetLibraryFolder(); // files that the program can make again
