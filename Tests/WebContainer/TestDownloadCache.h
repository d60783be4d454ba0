/*
 * Stands in for the engine's download cache while a test runs, with real folders on disk. Building
 * it installs it globally and destroying it leaves no cache installed, so a test should hold one
 * at a time and declare it before its loaders. Downloads are written below Temp, finished entries
 * belong below Shared, and AddEntry records their sizes for the test to check.
 */
#pragma once
#include "Runtime/Core/Files/File.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Threads/Mutex.h"
#include "Runtime/WebContainer/DownloadCache.h"
#include "Tests/Support/TemporaryFolder.h"
#include <map>

/// A download cache in a temporary folder.
struct TestDownloadCache final : DownloadCache {
    const TemporaryFolder root;
    uint64_t space = UINT64_MAX;
    // Atomic, so that downloads on several threads get folders of different names.
    std::atomic<int> folders = 0;
    std::map<std::string, uint64_t> entries; // sizes by path
    Mutex lock;                              // guards the entries

    TestDownloadCache() {
        CreateDirectory(root / "Temp");
        CreateDirectory(root / "Shared");
        SetDownloadCache(this);
    }
    ~TestDownloadCache() { SetDownloadCache(nullptr); }
    std::string MakeTempDownloadFolder() override {
        std::string folder = root / "Temp/" + std::to_string(folders++);
        return CreateDirectory(folder) ? folder : "";
    }
    bool EnsureSpace(uint64_t bytes) override { return bytes <= space; }
    size_t WriteEntryInfoNow(const std::string& folder, const std::vector<std::string>& names) override {
        std::string text;
        for (const std::string& name : names) text += name + '\n';
        // One name per line, so "a" and "b" give 4 bytes. 0 means that writing failed.
        return WriteBytesToFile(text.data(), text.size(), folder + "/__info") ? text.size() : 0;
    }
    std::string GetEntryPath(const std::string& url, int32_t version) override {
        return root / "Shared/" + url + "@" + std::to_string(version);
    }
    void ExcludeFromBackup(const std::string&) override {}
    void AddEntry(const std::string& folder, uint64_t size) override {
        AutoLock guard(lock);
        entries[folder] = size;
    }

    static std::set<std::string> List(const std::string& folder) {
        std::set<std::string> paths, names;
        GetFolderContents(folder, paths);
        // Keeps what follows the last slash. The set sorts the names, so tests can compare them in
        // a fixed order.
        for (const std::string& path : paths) names.insert(path.substr(path.rfind('/') + 1));
        return names;
    }
};
