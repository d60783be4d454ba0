#pragma once
#include "Runtime/Serialize/Load/AssetBundle.h"

// From files to bundles and back. A bundle that can't be used is null, and a report says why.

/// The bundle of a download, which must be ready; null while it isn't. A download has one bundle: asked again, it gives
/// the same.
AssetBundle* GetAssetBundleFromDownload(WebContainerLoader& download, const std::string& url);
/// Without the check, a bundle made for other scripts or another player is taken as it is.
AssetBundle* ExtractAssetBundle(WebContainerLoader& download, const std::string& bundleName, bool check);
/// Of a download that was kept on disk, from its folder and the names of its files.
AssetBundle* ExtractCachedAssetBundle(const std::string& folder, const std::vector<std::string>& names,
                                      const std::string& bundleName, bool check);

/// The last step of these: the files are open, and the first one has the bundle object. The bundle closes them.
AssetBundle* CreateAssetBundleForFiles(const std::string& bundleName, std::vector<std::string> paths,
                                       WebContainerLoader* download, bool check);

/// The only way to remove a bundle. What was loaded from it stays usable, unless all of it is to go as well.
void UnloadAssetBundle(AssetBundle& bundle, bool unloadAllLoadedObjects);
