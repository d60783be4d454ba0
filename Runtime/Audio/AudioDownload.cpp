#include "Runtime/Audio/AudioDownload.h"
#include "Platform/Sound/File.h"
#include <algorithm>

using SoundKit::Result;

namespace {
struct DownloadLock {
    explicit DownloadLock(AudioDownload& download) : download(download) { download.LockPartialData(); }
    ~DownloadLock() { download.UnlockPartialData(); }
    AudioDownload& download;
};

class DownloadFile final : public SoundKit::File {
public:
    explicit DownloadFile(AudioDownload& download) : m_Download(download) {}

    uint64_t GetSize() override {
        constexpr double kUnknownSize = INT32_MAX;
        const DownloadLock lock(m_Download);
        const size_t arrived = m_Download.GetPartialSize();
        if (m_Download.IsDone()) return arrived;
        const double progress = m_Download.GetProgress();
        const double estimate = progress > 0 ? std::min(double(arrived) / progress, kUnknownSize) : kUnknownSize;
        // Always more than has arrived, so that decoders don't take that for the whole file.
        return std::max<uint64_t>(uint64_t(estimate), arrived + 1);
    }

    Result Seek(uint64_t position) override {
        const DownloadLock lock(m_Download);
        if (position > m_Download.GetPartialSize()) return Result::CannotSeek;
        m_Position = position;
        return Result::Ok;
    }

    Result Read(std::span<uint8_t> to, size_t& count) override {
        const DownloadLock lock(m_Download);
        const size_t arrived = m_Download.GetPartialSize();
        count = std::min(to.size(), arrived - std::min(arrived, m_Position));
        if (count) std::copy_n(m_Download.GetPartialData() + m_Position, count, to.data());
        m_Position += count;
        if (count == to.size()) return Result::Ok;
        return m_Download.IsDone() ? Result::EndOfFile : Result::NotReady;
    }

private:
    AudioDownload& m_Download;
    size_t m_Position = 0;
};
} // namespace

bool IsDownloadDone(AudioDownload& download) {
    const DownloadLock lock(download);
    return download.IsDone();
}

std::unique_ptr<SoundKit::File> OpenDownloadFile(AudioDownload& download) {
    const DownloadLock lock(download);
    if (download.GetPartialSize() == 0) return nullptr;
    return std::make_unique<DownloadFile>(download);
}
