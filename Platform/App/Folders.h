#pragma once
#include <string>

std::string GetBundleFolder(); // where the program lies, with its data

// The user's folders for this program; empty when the system has none. They may still have to be created.
std::string GetDocumentsFolder();
std::string GetCachesFolder();
