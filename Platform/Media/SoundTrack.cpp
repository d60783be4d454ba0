#include "Platform/Media/SoundTrack.h"
#include "Platform/Media/Libraries.h"
#include <algorithm>
#include <cmath>

namespace Media {
SoundTrack::SoundTrack(const std::string& url, std::unique_ptr<Speaker> speaker)
    : m_Decoder(url, TrackDecoder::Kind::Audio),
      m_Speaker(std::move(speaker)),
      m_Resampler(swr_alloc()) {}

SoundTrack::~SoundTrack() { swr_free(&m_Resampler); }

void SoundTrack::Restart(double seconds) {
    m_Speaker->Clear();
    m_Decoder.Seek(seconds);
    swr_close(m_Resampler);
    m_Samples.clear();
    m_Start = m_QueuedUntil = seconds;
}

/// Converts a frame to interleaved samples in the speaker's format; none when it can't be converted.
static void Resample(SwrContext* resampler, const AVFrame& frame, std::vector<float>& samples) {
    AVFrame* converted = av_frame_alloc();
    av_channel_layout_default(&converted->ch_layout, Speaker::kChannels);
    converted->sample_rate = Speaker::kSampleRate;
    converted->format = AV_SAMPLE_FMT_FLT;
    AVFrame* source = av_frame_clone(&frame);
    if (source && source->ch_layout.order == AV_CHANNEL_ORDER_UNSPEC)
        av_channel_layout_default(&source->ch_layout, source->ch_layout.nb_channels);
    samples.clear();
    if (source && swr_convert_frame(resampler, converted, source) >= 0) {
        const auto* first = reinterpret_cast<const float*>(converted->data[0]);
        samples.assign(first, first + converted->nb_samples * Speaker::kChannels);
    } else
        swr_close(resampler); // the track changed its format: the next frame sets it up again
    av_frame_free(&source);
    av_frame_free(&converted);
}

bool SoundTrack::DecodeNext() {
    const AVFrame* frame = m_Decoder.Decode(m_SamplesTime);
    if (!frame) return false;
    Resample(m_Resampler, *frame, m_Samples);

    // A seek lands at the start of a packet, before the time that was asked for.
    const double frames = double(m_Samples.size() / Speaker::kChannels);
    const double early = std::clamp(std::round((m_Start - m_SamplesTime) * Speaker::kSampleRate), 0.0, frames);
    m_Samples.erase(m_Samples.begin(), m_Samples.begin() + ptrdiff_t(early) * Speaker::kChannels);
    m_SamplesTime += early / Speaker::kSampleRate;

    constexpr double kLeastPause = 0.05; // in seconds; shorter gaps come from rounded time stamps
    if (m_SamplesTime < m_QueuedUntil + kLeastPause) m_SamplesTime = m_QueuedUntil;
    return true;
}

void SoundTrack::Queue(std::span<const float> samples) {
    m_Speaker->Queue(samples);
    m_QueuedUntil += double(samples.size() / Speaker::kChannels) / Speaker::kSampleRate;
}

void SoundTrack::QueueUpTo(double seconds, float volume) {
    while (m_QueuedUntil < seconds) {
        if (m_Samples.empty() && !DecodeNext()) {
            m_QueuedUntil = seconds; // silence follows the track's end
            return;
        }

        if (m_SamplesTime > m_QueuedUntil) { // the track begins after the picture, or pauses
            const double pause = std::min(m_SamplesTime, seconds) - m_QueuedUntil;
            Queue(std::vector<float>(size_t(std::ceil(pause * Speaker::kSampleRate)) * Speaker::kChannels));
            continue;
        }
        for (float& sample : m_Samples) sample *= volume;
        Queue(m_Samples);
        m_Samples.clear();
    }
}
} // namespace Media
