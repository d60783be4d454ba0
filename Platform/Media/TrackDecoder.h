#pragma once
#include <string>

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVPacket;

namespace Media {
/// Demultiplexes and decodes one track of a movie. Only this folder's readers use it.
class TrackDecoder {
public:
    enum class Kind { Video, Audio };
    TrackDecoder(const std::string& url, Kind kind);
    ~TrackDecoder();
    TrackDecoder(const TrackDecoder&) = delete;

    const std::string& GetOpenError() const { return m_OpenError; } // of the container
    const AVCodecContext* GetCodec() const { return m_Codec; }      // null without such a track, or its decoder
    double GetDuration() const;                                     // seconds

    void Seek(double seconds); // to the key frame at or before it
    /// The next frame and its presentation time; it lasts until the next call. Null at the end. Damaged packets are
    /// passed over.
    const AVFrame* Decode(double& seconds);

private:
    bool Open(const std::string& url);
    void MeasureDuration();

    std::string m_OpenError;
    AVFormatContext* m_Container = nullptr;
    AVCodecContext* m_Codec = nullptr;
    AVPacket* m_Packet = nullptr;
    AVFrame* m_Frame = nullptr;
    int m_Track = -1;
    double m_LastTime = 0;
};
} // namespace Media
