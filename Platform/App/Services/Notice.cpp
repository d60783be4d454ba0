#include "Platform/App/Services/Notice.h"
#include "Platform/App/MainLoop.h"
#include "Platform/App/Window.h"
#include <deque>

namespace App {
namespace {
constexpr Size kNoticeSize = {280, 50};
constexpr double kHeadingHeight = 28, kHeadingFontSize = 17, kDetailFontSize = 13;
constexpr double kDistanceFromEdge = 8, kSecondsShown = 3;

/// Covers its window, to stay in the middle when that is resized, but lets touches through.
class NoticeView : public View {
public:
    NoticeView(const std::string& title, const std::string& message) : m_Title(title), m_Message(message) {
        flexible = true;
        touchable = false;
    }

    void Draw(Canvas& canvas) override {
        const auto [width, height] = kNoticeSize;
        const Rect box = {(GetBounds().width - width) / 2, kDistanceFromEdge, width, height};
        const Rect heading = {box.x, box.y, width, kHeadingHeight};
        const Rect detail = {box.x, box.y + kHeadingHeight, width, height - kHeadingHeight};
        canvas.Fill(box, kWhite);
        canvas.DrawText(m_Title, heading, kHeadingFontSize, kBlack, Canvas::Align::Center);
        canvas.DrawText(m_Message, detail, kDetailFontSize, kGray, Canvas::Align::Center);
    }

private:
    std::string m_Title, m_Message;
};

std::deque<NoticeView> s_Notices; // the first one is shown

void ShowNextNotice() {
    Window* window = GetMainWindow();
    if (!window) s_Notices.clear();
    if (s_Notices.empty()) return;
    s_Notices.front().SetFrame(window->GetBounds());
    window->AddSubview(s_Notices.front());
    RunOnMainThread(
        [] {
            s_Notices.pop_front();
            ShowNextNotice();
        },
        kSecondsShown);
}
} // namespace

void ShowNotice(const std::string& title, const std::string& message) {
    s_Notices.emplace_back(title, message);
    if (s_Notices.size() == 1) ShowNextNotice();
}

void ForgetNotices() { s_Notices.clear(); }
} // namespace App
