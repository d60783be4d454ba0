/*
 * Keeps alerts in a queue and shows the first as a view over the main window. A tap on a button,
 * or AcceptAlert, leads to Choose, which takes the alert off the queue, brings up the next and
 * then calls the callback with the button's index. ShowListInAlerts builds on this: it fills one
 * alert with lines and passes the rest to itself when More is chosen.
 */
#include "Platform/App/Services/Alert.h"
#include "Platform/App/Window.h"
#include <algorithm>
#include <deque>

namespace App {
namespace {
constexpr double kWidth = 280, kTitleHeight = 36, kLeastMessageHeight = 84, kButtonHeight = 44;
constexpr double kMessageWidth = kWidth - 20, kTitleFontSize = 17, kMessageFontSize = 14;

/// Covers its window, so that nothing else is touched, and draws the question in the middle.
class AlertView : public View {
public:
    AlertView(const std::string& title, const std::string& message, const std::vector<std::string>& buttons,
              std::function<void(int)> onChoice)
        : m_Title(title),
          m_Message(message),
          m_MessageHeight(
              std::max(kLeastMessageHeight, Canvas::GetTextHeight(message, kMessageWidth, kMessageFontSize))),
          m_OnChoice(std::move(onChoice)) {
        backgroundColor = {0, 0, 0, 0.4};
        for (const std::string& button : buttons) {
            int index = int(m_Buttons.size());
            m_Buttons.push_back(std::make_unique<Button>());
            m_Buttons.back()->title = button;
            m_Buttons.back()->onTap = [this, index] { Choose(index); };
            AddSubview(*m_Buttons.back());
        }
    }

    // Worked out from the current bounds for layout and drawing alike, so that buttons and text
    // stay together. With one button and a short message in a 320 x 480 window, the height is 36 +
    // 84 + 44 = 164 and the corner lies at 20, 158.
    Rect GetBox() const {
        double height = kTitleHeight + m_MessageHeight + kButtonHeight * double(m_Buttons.size());
        return {(GetBounds().width - kWidth) / 2, (GetBounds().height - height) / 2, kWidth, height};
    }

    void LayoutSubviews() override {
        Rect box = GetBox();
        double y = box.y + kTitleHeight + m_MessageHeight;
        for (auto& button : m_Buttons) {
            button->SetFrame({box.x, y, kWidth, kButtonHeight});
            y += kButtonHeight;
        }
    }

    void Draw(Canvas& canvas) override {
        Rect box = GetBox();
        canvas.Fill(box, kWhite);
        canvas.DrawText(m_Title, {box.x, box.y, kWidth, kTitleHeight}, kTitleFontSize, kBlack, Canvas::Align::Center);
        const Rect message = {box.x + (kWidth - kMessageWidth) / 2, box.y + kTitleHeight, kMessageWidth,
                              m_MessageHeight};
        canvas.DrawText(m_Message, message, kMessageFontSize, kBlack, Canvas::Align::Center);
    }

    void Accept() { Choose(int(m_Buttons.size()) - 1); }

private:
    void Choose(int button);

    std::string m_Title, m_Message;
    double m_MessageHeight;
    std::function<void(int)> m_OnChoice;
    std::vector<std::unique_ptr<Button>> m_Buttons;
};

std::deque<std::unique_ptr<AlertView>> s_Alerts; // the first one is shown

void ShowFirst() {
    Window* window = GetMainWindow();
    if (s_Alerts.empty() || !window) return;
    s_Alerts.front()->SetFrame(window->GetBounds());
    s_Alerts.front()->flexible = true;
    window->AddSubview(*s_Alerts.front());
    s_Alerts.front()->LayoutIfNeeded();
}

void AlertView::Choose(int button) {
    // The alert being answered is the first, as the others are not in the window yet. Holding it
    // here keeps this object, and so m_OnChoice, alive to the end of the method.
    std::unique_ptr<AlertView> self = std::move(s_Alerts.front());
    s_Alerts.pop_front();
    self->RemoveFromParent();
    ShowFirst();
    // Called when this alert has left the queue, so an alert that the callback asks for need not
    // wait for this one.
    if (m_OnChoice) m_OnChoice(button);
}
} // namespace

void ShowAlert(const std::string& title, const std::string& message, const std::vector<std::string>& buttons,
               std::function<void(int button)> onChoice) {
    s_Alerts.push_back(std::make_unique<AlertView>(title, message, buttons, std::move(onChoice)));
    // Behind others, the alert waits until Choose brings it up.
    if (s_Alerts.size() == 1) ShowFirst();
}

void ShowListInAlerts(const std::string& title, const std::vector<std::string>& lines) {
    const Size screen = GetMainScreen().GetBounds().GetSize();
    // The smaller side counts, as the screen may be turned while the alert shows.
    const double room = std::min(screen.width, screen.height) - kTitleHeight - 2 * kButtonHeight;
    std::string page = lines.empty() ? "None yet" : lines.front();
    // The first line is taken without measuring, so each page shortens the list and the pages come
    // to an end.
    size_t shown = 1;
    for (; shown < lines.size(); ++shown) {
        const std::string longer = page + '\n' + lines[shown];
        if (Canvas::GetTextHeight(longer, kMessageWidth, kMessageFontSize) > room) break;
        page = longer;
    }
    if (shown >= lines.size()) return ShowAlert(title, page, {"OK"});
    const std::vector<std::string> others(lines.begin() + std::ptrdiff_t(shown), lines.end());
    // The lambda runs after this function has returned, hence the copies of title and others.
    // AcceptAlert picks OK, the last button, and so ends the list.
    ShowAlert(title, page, {"More", "OK"}, [=](int button) {
        if (button == 0) ShowListInAlerts(title, others);
    });
}

bool IsAlertShown() { return !s_Alerts.empty(); }
// Needs an alert in the queue, which IsAlertShown tells.
void AcceptAlert() { s_Alerts.front()->Accept(); }
void ForgetAlerts() { s_Alerts.clear(); }
} // namespace App
