#pragma once
#include "Runtime/WebContainer/WebContainerLoader.h"
#include "Tests/Support/WebContainerWriter.h"

/// Owns a loader, and gives access to the files that it found.
struct LoadedContainer {
    WebContainerLoader& loader;

    explicit LoadedContainer(const std::string& cacheURL = {}, int version = 0, uint32_t crc = 0)
        : loader(*new WebContainerLoader(cacheURL, version, crc)) {
        loader.Retain();
    }
    ~LoadedContainer() { loader.Release(); }

    /// Feeds the whole container in pieces, as a connection would, and waits for the result.
    void Load(const std::string& container, size_t pieceSize = 50000) {
        for (size_t i = 0; i < container.size(); i += pieceSize)
            loader.Feed(container.data() + i, std::min(pieceSize, container.size() - i), false);
        loader.Feed(nullptr, 0, true);
        loader.WaitAndUpdate();
    }

    std::vector<WebContainerFile> GetFiles() const {
        std::vector<WebContainerFile> files;
        for (const FileStreamEntry& entry : loader.GetStream()->GetEntries()) {
            std::string content;
            for (uint64_t i = entry.start; entry.blocks && i < entry.end; ++i)
                content += char(entry.blocks[i / MemoryBody::kBlockSize][i % MemoryBody::kBlockSize]);
            files.push_back({entry.name, content});
        }
        return files;
    }
};
