#include "Platform/Media/Asset.h"
#include "Platform/Media/Libraries.h"
#include "Platform/Media/TrackDecoder.h"

namespace Media {
bool IsFileURL(const std::string& url) { return url.starts_with("file://") || url.find("://") == url.npos; }

Asset LoadAsset(const std::string& url) {
    const TrackDecoder video(url, TrackDecoder::Kind::Video);
    Asset asset = {.url = url, .error = video.GetOpenError()};
    if (!asset.error.empty()) return asset;
    if (const AVCodecContext* codec = video.GetCodec()) {
        asset.hasVideo = true;
        asset.width = codec->width;
        asset.height = codec->height;
    }
    asset.hasAudio = TrackDecoder(url, TrackDecoder::Kind::Audio).GetCodec();
    asset.duration = video.GetDuration();
    return asset;
}
} // namespace Media
