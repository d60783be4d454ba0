#pragma once
#include "Platform/App/View.h"
#include "Platform/Media/VideoReader.h"

namespace Media {
class Player;

enum class ScalingMode : int64_t { None, AspectFit, AspectFill, Fill };

/// Shows the frame of a player's time.
class PlayerView : public App::View {
public:
    using View::View;
    void SetPlayer(std::weak_ptr<const Player> player); // it shows nothing once the player is gone
    std::shared_ptr<const Player> GetPlayer() const { return m_Player.lock(); }
    ScalingMode scalingMode = ScalingMode::AspectFit;

    void Draw(App::Canvas& canvas) override;

private:
    void AdvanceTo(double seconds);
    App::Size GetPictureSize() const; // with square pixels, the right way up
    App::Rect GetPictureRect() const;

    std::weak_ptr<const Player> m_Player;
    std::unique_ptr<VideoReader> m_Reader;
    PictureShape m_Shape;
    SampleBuffer m_Shown, m_Next;
    std::shared_ptr<const App::Picture> m_Picture;
    double m_Time = 0;
};
} // namespace Media
