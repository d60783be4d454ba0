#pragma once
#include <string>

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVPacket;

namespace Media {
/// How stored pixels are meant to be shown.
struct PictureShape {
    double pixelAspect = 1; // width by height
    int quarterTurns = 0;   // clockwise, 0 to 3
};

/// Demultiplexes and decodes one track of a movie. Only this folder's readers use it.
class TrackDecoder {
public:
    enum class Kind { Video, Audio };
    TrackDecoder(const std::string& url, Kind kind);
    ~TrackDecoder();
    TrackDecoder(const TrackDecoder&) = delete;

    const std::string& GetOpenError() const { return m_OpenError; } // why the file can't be opened; empty if it can
    const AVCodecContext* GetCodec() const { return m_Codec; } // null without such a track, or without a decoder for it
    double GetDuration() const;                                // seconds
    PictureShape GetPictureShape() const;                      // needs a video track

    void Seek(double seconds); // to the key frame at or before it
    /// The next frame and its presentation time; it lasts until the next call. Null at the end. Damaged packets are
    /// passed over.
    const AVFrame* Decode(double& seconds);

private:
    bool Open(const std::string& url);
    void MeasureDuration();
    bool FindKeyFrame(double latest);

    std::string m_OpenError;
    AVFormatContext* m_Container = nullptr;
    AVCodecContext* m_Codec = nullptr;
    AVPacket* m_Packet = nullptr;
    bool m_HoldsPacket = false; // m_Packet was read ahead, and is decoded next
    AVFrame* m_Frame = nullptr;
    int m_Track = -1;
    double m_LastTime = 0;
};
} // namespace Media
