#pragma once
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/display.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}
#include <string>

/// The decoders bring eighty shared libraries with them, which would double the time that the dynamic linker needs. So
/// they are loaded with a game's first movie, and in this namespace their functions are pointers of the same names.
namespace Media {
/// Loads them on the first call, on any thread. Returns an error, which is empty if the functions below can be called.
const std::string& LoadLibraries();

#define MEDIA_FUNCTIONS_OF_AVUTIL(F)                                                                                   \
    F(av_channel_layout_default)                                                                                       \
    F(av_dict_free)                                                                                                    \
    F(av_dict_set)                                                                                                     \
    F(av_dict_set_int)                                                                                                 \
    F(av_display_rotation_get)                                                                                         \
    F(av_frame_alloc)                                                                                                  \
    F(av_frame_clone)                                                                                                  \
    F(av_frame_free)                                                                                                   \
    F(av_log_set_level)                                                                                                \
    F(av_rescale_q)                                                                                                    \
    F(av_strerror)
#define MEDIA_FUNCTIONS_OF_AVCODEC(F)                                                                                  \
    F(av_packet_alloc)                                                                                                 \
    F(av_packet_free)                                                                                                  \
    F(av_packet_unref)                                                                                                 \
    F(avcodec_alloc_context3)                                                                                          \
    F(avcodec_flush_buffers)                                                                                           \
    F(avcodec_free_context)                                                                                            \
    F(avcodec_open2)                                                                                                   \
    F(avcodec_parameters_to_context)                                                                                   \
    F(avcodec_receive_frame)                                                                                           \
    F(avcodec_send_packet)
#define MEDIA_FUNCTIONS_OF_AVFORMAT(F)                                                                                 \
    F(av_find_best_stream)                                                                                             \
    F(av_guess_sample_aspect_ratio)                                                                                    \
    F(av_read_frame)                                                                                                   \
    F(av_seek_frame)                                                                                                   \
    F(av_stream_get_side_data)                                                                                         \
    F(avformat_close_input)                                                                                            \
    F(avformat_find_stream_info)                                                                                       \
    F(avformat_open_input)
#define MEDIA_FUNCTIONS_OF_SWRESAMPLE(F) F(swr_alloc) F(swr_close) F(swr_convert_frame) F(swr_free)
#define MEDIA_FUNCTIONS_OF_SWSCALE(F)                                                                                  \
    F(sws_freeContext)                                                                                                 \
    F(sws_getCachedContext)                                                                                            \
    F(sws_getCoefficients)                                                                                             \
    F(sws_scale)                                                                                                       \
    F(sws_setColorspaceDetails)

#define MEDIA_DECLARE(name) extern decltype(&::name) name;
MEDIA_FUNCTIONS_OF_AVUTIL(MEDIA_DECLARE)
MEDIA_FUNCTIONS_OF_AVCODEC(MEDIA_DECLARE)
MEDIA_FUNCTIONS_OF_AVFORMAT(MEDIA_DECLARE)
MEDIA_FUNCTIONS_OF_SWRESAMPLE(MEDIA_DECLARE)
MEDIA_FUNCTIONS_OF_SWSCALE(MEDIA_DECLARE)
#undef MEDIA_DECLARE
} // namespace Media
