#include "Runtime/WebContainer/DownloadCache.h"
#include <atomic>

static std::atomic<DownloadCache*> s_Cache;

void SetDownloadCache(DownloadCache* cache) { s_Cache = cache; }
DownloadCache* GetDownloadCache() { return s_Cache; }
