/*
 * Shows notices one after another over the main window. ShowNotice queues a notice and starts the
 * chain if it is alone; each shown notice arranges, after kSecondsShown, its own removal and the
 * showing of the next. The third of three raised together thus appears after about six seconds.
 */
#include "Platform/App/Services/Notice.h"
#include "Platform/App/MainLoop.h"
#include "Platform/App/Window.h"
#include <algorithm>
#include <deque>

namespace App {
namespace {
constexpr double kNoticeWidth = 280, kLeastHeadingHeight = 28, kDetailHeight = 22;
constexpr double kNoticeTextWidth = kNoticeWidth - 20, kHeadingFontSize = 17, kDetailFontSize = 13;
constexpr double kDistanceFromEdge = 8, kSecondsShown = 3;

/// Covers its window, to stay in the middle when that is resized, but lets touches through.
class NoticeView : public View {
public:
    NoticeView(const std::string& title, const std::string& message)
        : m_Title(title),
          m_Message(message),
          m_HeadingHeight(
              std::max(kLeastHeadingHeight, Canvas::GetTextHeight(title, kNoticeTextWidth, kHeadingFontSize))) {
        flexible = true;
        touchable = false;
    }

    void Draw(Canvas& canvas) override {
        // With a short title the box is 28 + 22 = 50 points high; a longer title makes it grow
        // downwards.
        const Rect box = {(GetBounds().width - kNoticeWidth) / 2, kDistanceFromEdge, kNoticeWidth,
                          m_HeadingHeight + kDetailHeight};
        const double x = box.x + (kNoticeWidth - kNoticeTextWidth) / 2;
        const Rect heading = {x, box.y, kNoticeTextWidth, m_HeadingHeight};
        const Rect detail = {x, box.y + m_HeadingHeight, kNoticeTextWidth, kDetailHeight};
        canvas.Fill(box, kWhite);
        canvas.DrawText(m_Title, heading, kHeadingFontSize, kBlack, Canvas::Align::Center);
        canvas.DrawText(m_Message, detail, kDetailFontSize, kGray, Canvas::Align::Center);
    }

private:
    std::string m_Title, m_Message;
    double m_HeadingHeight;
};

// In a deque, adding at the end leaves the other elements in place, which matters as the first one
// is in the window.
std::deque<NoticeView> s_Notices; // the first one is shown

void ShowNextNotice() {
    Window* window = GetMainWindow();
    // Without a window nothing can be shown, and the waiting notices are dropped rather than kept
    // for later.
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
