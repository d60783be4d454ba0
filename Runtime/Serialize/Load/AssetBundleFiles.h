#pragma once
#include "Runtime/Serialize/Load/AssetBundle.h"

// Functions that create and unload bundles. If a bundle can't be used, they return null and report why.

/// The bundle of a download, or null while that isn't done. Later calls return the same bundle.
AssetBundle* GetAssetBundleFromDownload(WebContainerLoader& download, const std::string& url);
/// Without the check, a bundle for other scripts or another player is accepted too.
AssetBundle* ExtractAssetBundle(WebContainerLoader& download, const std::string& bundleName, bool check);
/// The bundle of a download in the disk cache, by its folder and the names of its files.
AssetBundle* ExtractCachedAssetBundle(const std::string& folder, const std::vector<std::string>& names,
                                      const std::string& bundleName, bool check);

/// The last step of the functions above. The files are open, and the first one holds the bundle object; the bundle
/// closes them.
AssetBundle* CreateAssetBundleForFiles(const std::string& bundleName, std::vector<std::string> paths,
                                       WebContainerLoader* download, bool check);

/// The only way to remove a bundle. Objects that were loaded from it stay, unless they are to be unloaded too.
void UnloadAssetBundle(AssetBundle& bundle, bool unloadAllLoadedObjects);
