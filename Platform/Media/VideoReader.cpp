#include "Platform/Media/VideoReader.h"
#include "Platform/Media/Libraries.h"

namespace Media {
/// Videos that don't state their colour space get BT.709 in high definition, and BT.601 below it.
static int GetColorSpace(const AVFrame& frame) {
    constexpr int kLeastHDWidth = 1280, kTallestSD = 576;
    if (frame.colorspace != AVCOL_SPC_UNSPECIFIED) return frame.colorspace;
    return frame.width >= kLeastHDWidth || frame.height > kTallestSD ? AVCOL_SPC_BT709 : AVCOL_SPC_SMPTE170M;
}

static void SetColorSpace(SwsContext* converter, const AVFrame& frame) {
    constexpr int kFullRange = 1, kNoBrightness = 0, kUnity = 1 << 16;
    const int* const coefficients = sws_getCoefficients(GetColorSpace(frame));
    sws_setColorspaceDetails(converter, coefficients, frame.color_range == AVCOL_RANGE_JPEG, coefficients, kFullRange,
                             kNoBrightness, kUnity, kUnity);
}

VideoReader::~VideoReader() {
    if (m_Converter) sws_freeContext(m_Converter);
}

void VideoReader::Seek(double seconds) {
    m_Decoder.Seek(seconds);
    m_HasEnded = false;
}

SampleBuffer VideoReader::CopyNextSampleBuffer(double laterThanSeconds) {
    double time = 0;
    while (const AVFrame* frame = m_Decoder.Decode(time)) {
        if (time <= laterThanSeconds) continue;
        m_Converter =
            sws_getCachedContext(m_Converter, frame->width, frame->height, AVPixelFormat(frame->format), frame->width,
                                 frame->height, AV_PIX_FMT_BGRA, SWS_BILINEAR, nullptr, nullptr, nullptr);
        if (!m_Converter) continue;
        SetColorSpace(m_Converter, *frame);
        auto image = std::make_shared<PixelBuffer>(frame->width, frame->height);
        uint8_t* const planes[4] = {image->GetRow(0)};
        const int strides[4] = {int(image->bytesPerRow)};
        sws_scale(m_Converter, frame->data, frame->linesize, 0, frame->height, planes, strides);
        return {std::move(image), time};
    }
    m_HasEnded = true;
    return {};
}
} // namespace Media
