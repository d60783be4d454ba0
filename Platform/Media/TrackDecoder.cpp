#include "Platform/Media/TrackDecoder.h"
#include "Platform/Media/Asset.h"
#include "Platform/Media/Libraries.h"
#include "Platform/Web/URL.h"
#include <algorithm>
#include <cassert>
#include <cmath>
#include <utility>

namespace Media {
constexpr int64_t kMostPixels = 8192 * 8192;
constexpr int64_t kNetworkTimeoutMicroseconds = 5'000'000;

/// What avformat opens. It takes a file's name as it stands, while URLs escape spaces and the like: "%20".
static std::string GetLocation(const std::string& url) {
    if (!IsFileURL(url)) return url;
    return "file:" + (url.starts_with("file://") ? Web::URL::Parse(url).path : url);
}

bool TrackDecoder::Open(const std::string& url) {
    av_log_set_level(AV_LOG_QUIET); // callers report errors themselves
    // No playlists and no other protocols: a movie must not be able to name further files or servers.
    AVDictionary* options = nullptr;
    av_dict_set(&options, "format_whitelist", "mov,matroska,avi,ogg,mpegts,mpeg,mp3,aac,wav", 0);
    av_dict_set(&options, "protocol_whitelist", IsFileURL(url) ? "file" : "http,https,tcp,tls", 0);
    av_dict_set_int(&options, "tls_verify", 1, 0);
    av_dict_set_int(&options, "rw_timeout", kNetworkTimeoutMicroseconds, 0);
    int status = avformat_open_input(&m_Container, GetLocation(url).c_str(), nullptr, &options);
    av_dict_free(&options);
    if (status >= 0) status = avformat_find_stream_info(m_Container, nullptr);
    if (status >= 0) {
        if (m_Container->duration == AV_NOPTS_VALUE && IsFileURL(url)) MeasureDuration();
        return true;
    }
    char text[AV_ERROR_MAX_STRING_SIZE];
    av_strerror(status, text, sizeof text);
    m_OpenError = text;
    return false;
}

/// Files that were written while recording don't state their duration: it follows from their last packets.
void TrackDecoder::MeasureDuration() {
    const int64_t start = m_Container->start_time == AV_NOPTS_VALUE ? 0 : m_Container->start_time;
    int64_t end = start;
    for (; av_read_frame(m_Container, m_Packet) >= 0; av_packet_unref(m_Packet)) {
        if (m_Packet->pts == AV_NOPTS_VALUE) continue;
        const AVRational timeBase = m_Container->streams[m_Packet->stream_index]->time_base;
        end = std::max(end, av_rescale_q(m_Packet->pts + m_Packet->duration, timeBase, AV_TIME_BASE_Q));
    }
    m_Container->duration = end - start;
    av_seek_frame(m_Container, -1, start, AVSEEK_FLAG_BACKWARD);
}

TrackDecoder::TrackDecoder(const std::string& url, Kind kind) : m_OpenError(LoadLibraries()) {
    if (!m_OpenError.empty()) return;
    m_Packet = av_packet_alloc();
    m_Frame = av_frame_alloc();
    if (!Open(url)) return;
    const AVCodec* decoder = nullptr;
    const AVMediaType type = kind == Kind::Video ? AVMEDIA_TYPE_VIDEO : AVMEDIA_TYPE_AUDIO;
    m_Track = av_find_best_stream(m_Container, type, -1, -1, &decoder, 0);
    if (m_Track < 0 || !(m_Codec = avcodec_alloc_context3(decoder))) return;
    m_Codec->max_pixels = kMostPixels;
    if (avcodec_parameters_to_context(m_Codec, m_Container->streams[m_Track]->codecpar) < 0 ||
        avcodec_open2(m_Codec, decoder, nullptr) < 0)
        avcodec_free_context(&m_Codec);
}

TrackDecoder::~TrackDecoder() {
    if (!m_Packet) return;
    av_frame_free(&m_Frame);
    av_packet_free(&m_Packet);
    avcodec_free_context(&m_Codec);
    avformat_close_input(&m_Container);
}

static double ToSeconds(int64_t microseconds) {
    return microseconds == AV_NOPTS_VALUE ? 0 : double(microseconds) / AV_TIME_BASE;
}

double TrackDecoder::GetDuration() const { return m_Container ? std::max(ToSeconds(m_Container->duration), 0.0) : 0; }

PictureShape TrackDecoder::GetPictureShape() const {
    assert(m_Codec);
    PictureShape shape;
    AVStream* track = m_Container->streams[m_Track];
    if (const AVRational aspect = av_guess_sample_aspect_ratio(m_Container, track, nullptr); aspect.num > 0)
        shape.pixelAspect = av_q2d(aspect);
    if (const uint8_t* matrix = av_stream_get_side_data(track, AV_PKT_DATA_DISPLAYMATRIX, nullptr)) {
        const double counterclockwise = av_display_rotation_get(reinterpret_cast<const int32_t*>(matrix));
        if (std::isfinite(counterclockwise)) shape.quarterTurns = -int(std::lround(counterclockwise / 90)) & 3;
    }
    return shape;
}

/// Reads up to the track's next key frame, and holds it. False if that is presented too late, or there is none.
bool TrackDecoder::FindKeyFrame(double latest) {
    for (; av_read_frame(m_Container, m_Packet) >= 0; av_packet_unref(m_Packet)) {
        const bool isKeyFrame = m_Packet->stream_index == m_Track && (m_Packet->flags & AV_PKT_FLAG_KEY);
        if (!isKeyFrame || m_Packet->pts == AV_NOPTS_VALUE) continue;
        m_HoldsPacket = true;
        return double(m_Packet->pts) * av_q2d(m_Container->streams[m_Track]->time_base) <= latest;
    }
    return false;
}

void TrackDecoder::Seek(double seconds) {
    if (!m_Codec) return;
    const double start = ToSeconds(m_Container->start_time);
    const double time = std::clamp(seconds, 0.0, GetDuration()) + start;
    const auto enterAt = [&](double entry) {
        if (std::exchange(m_HoldsPacket, false)) av_packet_unref(m_Packet);
        const auto timestamp = int64_t(entry / av_q2d(m_Container->streams[m_Track]->time_base));
        av_seek_frame(m_Container, m_Track, timestamp, AVSEEK_FLAG_BACKWARD);
    };
    enterAt(time);

    // MPEG streams have no index, so a seek may land between key frames: go back until a key frame comes in time.
    if (m_Container->iformat->flags & AVFMT_TS_DISCONT) {
        constexpr double kFirstStep = 1; // seconds
        double back = 0;
        while (!FindKeyFrame(time) && time - back > start - kFirstStep) {
            back = std::max(2 * back, kFirstStep);
            enterAt(time - back);
        }
        if (!m_HoldsPacket) enterAt(time); // the track has no key frames
    }
    avcodec_flush_buffers(m_Codec);
}

const AVFrame* TrackDecoder::Decode(double& seconds) {
    if (!m_Codec) return nullptr;
    bool isDraining = false;
    while (avcodec_receive_frame(m_Codec, m_Frame) < 0) {
        if (isDraining) return nullptr;
        const bool hasPacket = std::exchange(m_HoldsPacket, false) || av_read_frame(m_Container, m_Packet) >= 0;
        if (!hasPacket) {
            isDraining = true;
            avcodec_send_packet(m_Codec, nullptr); // the decoder gives the frames that it held back
        } else if (m_Packet->stream_index == m_Track) {
            avcodec_send_packet(m_Codec, m_Packet);
        }
        av_packet_unref(m_Packet);
    }
    if (m_Frame->best_effort_timestamp != AV_NOPTS_VALUE)
        m_LastTime = double(m_Frame->best_effort_timestamp) * av_q2d(m_Container->streams[m_Track]->time_base) -
                     ToSeconds(m_Container->start_time);
    seconds = m_LastTime;
    return m_Frame;
}
} // namespace Media
