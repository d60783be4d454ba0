#pragma once
#include "Platform/Media/PixelBuffer.h"
#include "Platform/Media/TrackDecoder.h"

struct SwsContext;

namespace Media {
/// The frames of a movie's video track, one after another.
class VideoReader {
public:
    explicit VideoReader(const std::string& url) : m_Decoder(url, TrackDecoder::Kind::Video) {}
    ~VideoReader();

    bool HasTrack() const { return m_Decoder.GetCodec(); }
    const std::string& GetOpenError() const { return m_Decoder.GetOpenError(); }
    bool IsReading() const { return HasTrack() && !m_HasEnded; }

    PictureShape GetPictureShape() const { return m_Decoder.GetPictureShape(); } // needs a track
    void Seek(double seconds); // the next frame is the key frame at or before that time
    /// Returns the next frame that is presented later than that; earlier ones are decoded and dropped. At the end, the
    /// result has no image.
    SampleBuffer CopyNextSampleBuffer(double laterThanSeconds);

private:
    TrackDecoder m_Decoder;
    SwsContext* m_Converter = nullptr;
    bool m_HasEnded = false;
};
} // namespace Media
