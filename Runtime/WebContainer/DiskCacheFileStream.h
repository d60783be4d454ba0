#pragma once
#include "Runtime/WebContainer/CompressedFileStream.h"
#include "Runtime/WebContainer/DownloadFolder.h"
#include "Runtime/WebContainer/UncompressedFileStream.h"

/// Puts the files of a container into the download cache instead of keeping them in memory.
template <class Body> class DiskCacheFileStream final : public Body {
public:
    template <class... Arguments> DiskCacheFileStream(const std::string& url, int32_t version, Arguments... arguments)
        : Body(arguments...),
          m_Folder(*this, url, version) {}
    FileStorageKind GetStorageKind() const override { return FileStorageKind(Body::GetStorageKind() + 1); }

private:
    void StoreDecoded(const uint8_t* data, size_t length) override {
        m_Folder.Store(this->GetProcessedSize(), data, length);
    }
    void CompleteFiles() override {
        m_Folder.CloseFile();
        this->VerifyCRC();
        m_Folder.MoveIntoCache();
    }
    void DropFiles() override { m_Folder.Remove(); }
    uint32_t UpdateCRC(uint32_t state, const FileStreamEntry& file) const override {
        return m_Folder.UpdateCRC(state, file);
    }

    DownloadFolder m_Folder;
};

using CompressedFileStreamDiskCache = DiskCacheFileStream<CompressedFileStream>;
using UncompressedFileStreamDiskCache = DiskCacheFileStream<UncompressedFileStream>;
