#include "Platform/Media/VideoReader.h"
#include "Platform/Media/Libraries.h"

namespace Media {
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
