#include "Platform/Media/PlayerView.h"
#include "Platform/Media/Player.h"
#include <algorithm>
#include <cmath>

namespace Media {
constexpr double kLongestCatchUpSeconds = 1; // beyond it, seeking is cheaper than decoding every frame

void PlayerView::SetPlayer(std::weak_ptr<const Player> player) {
    m_Player = std::move(player);
    const auto locked = m_Player.lock();
    m_Reader = locked && locked->GetAsset().hasVideo ? std::make_unique<VideoReader>(locked->GetAsset().url) : nullptr;
    m_Shape = m_Reader && m_Reader->HasTrack() ? m_Reader->GetPictureShape() : PictureShape();
    m_Shown = m_Next = {};
    m_Picture = nullptr;
    m_Time = 0;
}

void PlayerView::AdvanceTo(double seconds) {
    if (seconds < m_Time || seconds > m_Time + kLongestCatchUpSeconds) {
        m_Reader->Seek(seconds);
        m_Next = {};
    }
    m_Time = seconds;
    const std::shared_ptr<PixelBuffer> before = m_Shown.image;
    while (m_Reader->IsReading() && (!m_Next.image || m_Next.presentationTime <= seconds)) {
        if (m_Next.image) m_Shown = m_Next;
        m_Next = m_Reader->CopyNextSampleBuffer(-INFINITY);
    }
    if (const PixelBuffer* image = m_Shown.image.get(); image && image != before.get())
        m_Picture = App::Picture::FromBGRA(image->width, image->height, image->bytes, image->bytesPerRow);
}

App::Size PlayerView::GetPictureSize() const {
    const double width = m_Shown.image->width * m_Shape.pixelAspect, height = m_Shown.image->height;
    return m_Shape.quarterTurns % 2 ? App::Size{height, width} : App::Size{width, height};
}

App::Rect PlayerView::GetPictureRect() const {
    const App::Rect bounds = GetBounds();
    if (scalingMode == ScalingMode::Fill) return bounds;
    const App::Size size = GetPictureSize();
    const double across = bounds.width / size.width, down = bounds.height / size.height;
    const double scale = scalingMode == ScalingMode::AspectFit    ? std::min(across, down)
                         : scalingMode == ScalingMode::AspectFill ? std::max(across, down)
                                                                  : 1;
    const double width = size.width * scale, height = size.height * scale;
    return {(bounds.width - width) / 2, (bounds.height - height) / 2, width, height};
}

void PlayerView::Draw(App::Canvas& canvas) {
    const auto player = GetPlayer();
    if (!player || !m_Reader) return;
    AdvanceTo(player->GetTime());
    if (m_Picture) canvas.DrawPicture(*m_Picture, GetPictureRect(), m_Shape.quarterTurns);
}
} // namespace Media
