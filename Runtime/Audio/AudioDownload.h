#pragma once
#include <cstddef>
#include <cstdint>
#include <memory>

namespace SoundKit {
class File;
}

/// What a clip needs of the web request that brings its bytes.
class AudioDownload {
public:
    // On the main thread
    virtual void Retain() = 0;
    virtual void Release() = 0;
    virtual const char* GetUrl() const = 0;

    // On any thread. This has to lock a mutex, since the data moves as it grows.
    virtual void LockPartialData() = 0;
    virtual void UnlockPartialData() = 0;
    // With the lock held
    virtual const uint8_t* GetPartialData() const = 0;
    virtual size_t GetPartialSize() const = 0;
    virtual float GetProgress() const = 0; // 0 while the whole length is not known
    virtual bool IsDone() const = 0;

protected:
    ~AudioDownload() = default;
};

bool IsDownloadDone(AudioDownload& download); // takes the lock
/// Returns null while no byte has arrived. The download must outlive the file.
std::unique_ptr<SoundKit::File> OpenDownloadFile(AudioDownload& download);
