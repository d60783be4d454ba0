#pragma once
#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

namespace SoundKit {
class Stream;

/// Keeps the rings of all playing streams full, so that the mixer neither decodes nor touches a file.
class Streamer {
public:
    ~Streamer() { StopThread(); }
    void Add(Stream& stream);    // with enough decoded to begin
    void Remove(Stream& stream); // its decoder is free afterwards

    void FillAll(); // for whoever mixes without a device, and so without the thread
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
