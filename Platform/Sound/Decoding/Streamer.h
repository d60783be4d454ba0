#pragma once
#include <cassert>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

namespace SoundKit {
class Stream;

/// Keeps the rings of all playing streams full, so that the mixer neither decodes nor touches a file. Whoever adds a
/// stream owns it, and removes it before it is destroyed.
class Streamer {
public:
    ~Streamer() {
        StopThread();
        assert(m_Streams.empty());
    }
    void Add(Stream& stream);    // returns once enough is decoded to start playing
    void Remove(Stream& stream); // afterwards nothing uses its decoder

    void FillAll(); // for mixing without a device, when the thread isn't running
    void StartThread();
    void StopThread();

private:
    void Run();

    std::mutex m_Mutex;
    std::condition_variable m_Wake;
    std::vector<Stream*> m_Streams;
    std::thread m_Thread;
    bool m_ShouldEnd = false;
};
} // namespace SoundKit
