/*
 * Encodes a short film of flat colours as MPEG-4 and writes it to a file in the temporary folder,
 * all in the constructor. Each frame is painted, encoded and written as packets, with a last round
 * that empties the encoder before the trailer ends the stream.
 */
#include "Tests/Support/TestBroadcast.h"
#include <cstring>
#include <gtest/gtest.h>
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

static AVCodecContext* OpenEncoder() {
    AVCodecContext* encoder = avcodec_alloc_context3(avcodec_find_encoder(AV_CODEC_ID_MPEG4));
    encoder->width = TestBroadcast::kWidth;
    encoder->height = TestBroadcast::kHeight;
    encoder->pix_fmt = AV_PIX_FMT_YUV420P;
    encoder->time_base = {1, TestBroadcast::kFramesPerSecond};
    // An interval of 40 frames is longer than the 20 encoded, so no second key frame falls due.
    encoder->gop_size = 2 * TestBroadcast::kFrames;
    EXPECT_EQ(avcodec_open2(encoder, nullptr, nullptr), 0);
    return encoder;
}

static void Paint(AVFrame* frame, int number) {
    // Maps 0 to 255 onto the video range of 16 to 235. Frame 0 gets 16 + 5 * 219 / 255 = 20, and
    // frame 19 gets 16 + 195 * 219 / 255 = 183.
    const int luma = 16 + (10 * number + 5) * 219 / 255;
    const int planes[] = {luma, 128, 160};
    for (int plane = 0; plane < 3; ++plane) {
        const int rows = plane == 0 ? frame->height : frame->height / 2;
        memset(frame->data[plane], planes[plane], size_t(frame->linesize[plane] * rows));
    }
}

TestBroadcast::TestBroadcast() {
    AVCodecContext* encoder = OpenEncoder();
    AVFormatContext* file = nullptr;
    avformat_alloc_output_context2(&file, nullptr, nullptr, path.c_str());
    AVStream* video = avformat_new_stream(file, nullptr);
    avcodec_parameters_from_context(video->codecpar, encoder);
    EXPECT_GE(avio_open(&file->pb, path.c_str(), AVIO_FLAG_WRITE), 0);
    EXPECT_GE(avformat_write_header(file, nullptr), 0);

    AVFrame* frame = av_frame_alloc();
    frame->width = kWidth;
    frame->height = kHeight;
    frame->format = AV_PIX_FMT_YUV420P;
    av_frame_get_buffer(frame, 0);
    AVPacket* packet = av_packet_alloc();
    for (int number = 0; number <= kFrames; ++number) {
        // The encoder may still hold a reference to the last picture, so painting needs a buffer
        // that isn't shared.
        av_frame_make_writable(frame);
        Paint(frame, number);
        frame->pts = number;
        // The round after the last frame sends null, which makes the encoder give out the packets
        // it held back.
        avcodec_send_frame(encoder, number < kFrames ? frame : nullptr);
        while (avcodec_receive_packet(encoder, packet) == 0) {
            av_packet_rescale_ts(packet, encoder->time_base, video->time_base);
            EXPECT_EQ(av_interleaved_write_frame(file, packet), 0);
        }
    }
    av_write_trailer(file);
    av_packet_free(&packet);
    av_frame_free(&frame);
    avcodec_free_context(&encoder);
    avio_closep(&file->pb);
    avformat_free_context(file);
}
