#include "Platform/Sound/Decoding/Streamer.h"
#include "Platform/Sound/Decoding/Stream.h"

namespace SoundKit {
// How much of each stream is decoded in one round: 85 ms of sound, eight times the interval. Adding or removing a
// stream may have to wait for a whole round.
constexpr int kFramesPerRound = 4096;
constexpr std::chrono::milliseconds kFillInterval(10);

void Streamer::Add(Stream& stream) {
    stream.Fill(kFramesPerRound);
    const std::lock_guard lock(m_Mutex);
    m_Streams.push_back(&stream);
    m_Wake.notify_one();
}

void Streamer::Remove(Stream& stream) {
    const std::lock_guard lock(m_Mutex);
    std::erase(m_Streams, &stream);
    stream.ReleaseDecoder();
}

void Streamer::FillAll() {
    const std::lock_guard lock(m_Mutex);
    for (Stream* stream : m_Streams) stream->Fill();
}

void Streamer::StartThread() {
    if (m_Thread.joinable()) return;
    m_ShouldEnd = false;
    m_Thread = std::thread(&Streamer::Run, this);
}

void Streamer::StopThread() {
    if (!m_Thread.joinable()) return;
    {
        const std::lock_guard lock(m_Mutex);
        m_ShouldEnd = true;
    }
    m_Wake.notify_one();
    m_Thread.join();
}

void Streamer::Run() {
    std::unique_lock lock(m_Mutex);
    while (!m_ShouldEnd) {
        for (Stream* stream : m_Streams) stream->Fill(kFramesPerRound);
        if (m_Streams.empty())
            m_Wake.wait(lock);
        else
            m_Wake.wait_for(lock, kFillInterval);
    }
}
} // namespace SoundKit
