#include "Platform/Sound/Decoding/Stream.h"
#include "Platform/Sound/Decoding/Decoder.h"
#include <algorithm>

namespace SoundKit {
Stream::Stream(std::shared_ptr<Decoder> decoder, int64_t firstFrame)
    : channels(decoder->format.GetDecodedChannels()),
      ring(MemoryType::StreamDecode, size_t(kRingFrames * channels)),
      written(firstFrame),
      consumed(firstFrame),
      m_Decoder(std::move(decoder)) {
    m_Decoder->Seek(firstFrame);
}

void Stream::Fill(int mostFrames) {
    int64_t next = written;
    const int64_t end = std::min(next + mostFrames, consumed + kRingFrames);
    while (next < end && !hasFailed) {
        const int place = int(next % kRingFrames);
        const int frames = int(std::min<int64_t>(end - next, kRingFrames - place));
        int count;
        const Result result = m_Decoder->Read(&ring[size_t(place * channels)], frames, count);
        if (result == Result::NotReady) return;
        if (result == Result::Ok) {
            next += count;
            written = next;
        } else if (next == m_RepetitionStart) {
            hasFailed = true;
        } else {
            if (length == kUnknownLength) length = next;
            m_RepetitionStart = next;
            m_Decoder->Seek(0);
        }
    }
}
} // namespace SoundKit
