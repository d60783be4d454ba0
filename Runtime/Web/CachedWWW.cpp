#include "Runtime/Web/CachedWWW.h"
#include "Platform/Web/URL.h"
#include "Runtime/Device/Cache.h"
#include "Runtime/Device/CacheInfoFile.h"
#include "Runtime/Serialize/Load/AssetBundleFiles.h"
#include "Runtime/WebContainer/DownloadCache.h"

CachedWWW::CachedWWW(std::string url, int32_t version, std::string folder, std::vector<std::string> names)
    : WWW({true, version}, 0),
      m_URL(std::move(url)),
      m_Folder(std::move(folder)),
      m_Names(std::move(names)) {}

CountedRef<WWW> CachedWWW::Find(const char* url, int32_t version) {
    if (!GetDownloadCache()) return nullptr;
    std::string key = Web::URL::Parse(url).text;
    std::string folder = GetDownloadCache()->GetEntryPath(key, version);
    int64_t timeWritten;
    std::vector<std::string> names;
    if (!ReadEntryInfo(folder, timeWritten, &names) || Cache::IsExpired(timeWritten)) return nullptr;
    return CountedRef<WWW>::Adopt(new CachedWWW(std::move(key), version, std::move(folder), std::move(names)));
}

AssetBundle* CachedWWW::GetAssetBundle() {
    if (auto* bundle = DynamicCast<AssetBundle>(InstanceIDMap::Find(m_BundleID))) return bundle;
    AssetBundle* bundle = ExtractCachedAssetBundle(m_Folder, m_Names, m_URL, true);
    m_BundleID = bundle ? bundle->GetInstanceID() : 0;
    return bundle;
}

AssetBundle* GetStreamedAssetBundle(WWW& download) {
    if (download.GetRequestKind() == WWW::kFromCache) return static_cast<CachedWWW&>(download).GetAssetBundle();
    download.WaitForWebStream();
    return download.GetWebStream() ? GetAssetBundleFromDownload(*download.GetWebStream(), download.GetUrl()) : nullptr;
}
