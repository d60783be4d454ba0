/*
 * Writes a short uncompressed movie with libavformat, whose picture and sound tell the time at
 * which they belong. The constructor describes the tracks, writes the header, then one sound
 * packet and, if there is video, one picture packet per frame, and last the trailer. Track
 * settings have to be in place before the header. The file is complete and closed when the
 * constructor returns.
 */
#include "Tests/Support/TestMovie.h"
#include <cstring>
#include <gtest/gtest.h>
extern "C" {
#include <libavformat/avformat.h>
#include <libavutil/display.h>
}

constexpr int kSampleRate = 48000, kSamplesPerFrame = kSampleRate / TestMovie::kFramesPerSecond;

template <class T>
static void WritePacket(AVFormatContext* file, AVStream* track, const std::vector<T>& data, int frame) {
    AVPacket* packet = av_packet_alloc();
    av_new_packet(packet, int(data.size() * sizeof(T)));
    memcpy(packet->data, data.data(), size_t(packet->size));
    packet->stream_index = track->index;
    packet->flags = AV_PKT_FLAG_KEY;
    packet->pts = packet->dts = frame;
    packet->duration = 1;
    // Times are counted in frames up to here. The header may have changed the track's time base,
    // so this has to come after it: frame 5 becomes 500 in a time base of 1/1000.
    av_packet_rescale_ts(packet, {1, TestMovie::kFramesPerSecond}, track->time_base);
    // Takes over the payload and leaves the packet blank, so that the free below releases just the
    // shell.
    EXPECT_EQ(av_interleaved_write_frame(file, packet), 0);
    av_packet_free(&packet);
}

static void SetTurn(AVStream* track, int clockwiseQuarterTurns) {
    // The stream owns this memory, a 3 x 3 matrix, and frees it with the context.
    auto* matrix =
        reinterpret_cast<int32_t*>(av_stream_new_side_data(track, AV_PKT_DATA_DISPLAYMATRIX, 9 * sizeof(int32_t)));
    av_display_rotation_set(matrix, 90 * clockwiseQuarterTurns);
}

TestMovie::TestMovie(const TestMovieOptions& options)
    : path(folder / (options.isRecording ? "movie.mkv" : "movie.mov")) {
    AVFormatContext* file = nullptr;
    avformat_alloc_output_context2(&file, nullptr, nullptr, path.c_str());
    AVStream *audio = avformat_new_stream(file, nullptr), *video = nullptr;
    audio->codecpar->codec_type = AVMEDIA_TYPE_AUDIO;
    audio->codecpar->codec_id = AV_CODEC_ID_PCM_S16LE;
    audio->codecpar->sample_rate = kSampleRate;
    av_channel_layout_default(&audio->codecpar->ch_layout, 2);
    if (options.hasVideo) {
        video = avformat_new_stream(file, nullptr);
        video->time_base = {1, kFramesPerSecond};
        video->codecpar->codec_type = AVMEDIA_TYPE_VIDEO;
        video->codecpar->codec_id = AV_CODEC_ID_RAWVIDEO;
        video->codecpar->format = AV_PIX_FMT_RGB24;
        video->codecpar->bits_per_coded_sample = 24;
        video->codecpar->width = kWidth;
        video->codecpar->height = kHeight;
        // The stream and its codec parameters both carry the aspect, and the two have to agree.
        // With 2, the 32 x 16 pixels are shown as 64 x 16.
        video->codecpar->sample_aspect_ratio = video->sample_aspect_ratio = {options.pixelAspect, 1};
        if (options.quarterTurns) SetTurn(video, options.quarterTurns);
    }
    EXPECT_GE(avio_open(&file->pb, path.c_str(), AVIO_FLAG_WRITE), 0);
    AVDictionary* settings = nullptr;
    if (options.isRecording) av_dict_parse_string(&settings, "live=1:allow_raw_vfw=1", "=", ":", 0);
    EXPECT_GE(avformat_write_header(file, &settings), 0);
    // The muxer leaves the settings it didn't use in the dictionary.
    av_dict_free(&settings);
    for (int frame = 0; frame < kSeconds * kFramesPerSecond; ++frame) {
        std::vector<int16_t> samples(2 * kSamplesPerFrame);
        // i / 2 gives both channels the same value. Frame 10 starts at 48000 * 16384 / 96000 =
        // 8192, a quarter of full scale.
        for (size_t i = 0; i < samples.size(); ++i)
            samples[i] = int16_t((frame * kSamplesPerFrame + int(i / 2)) * 16384.0 / (kSeconds * kSampleRate));
        // A delay moves the time stamps and not the samples: with 3, the ramp starts from 0 at 0.3
        // seconds.
        WritePacket(file, audio, samples, frame + options.soundDelay);
        std::vector<uint8_t> pixels(kWidth * kHeight * 3);
        for (size_t i = 0; i < pixels.size(); i += 3) {
            // The last frame, 19, has red 190, so the byte doesn't overflow.
            pixels[i] = uint8_t(frame * kRedPerFrame);
            if (options.quarterTurns && i / 3 % kWidth < kWidth / 2) pixels[i + 2] = 255;
        }
        if (video) WritePacket(file, video, pixels, frame);
    }
    av_write_trailer(file);
    avio_closep(&file->pb);
    avformat_free_context(file);
}
