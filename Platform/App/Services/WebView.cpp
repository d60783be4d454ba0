/*
 * Hands addresses to the browser and reduces HTML to plain text, which Draw centres.
 */
#include "Platform/App/Services/WebView.h"
#include "Platform/App/Application.h"

namespace App {
void WebView::Load(const std::string& address) {
    if (onStart) onStart();
    if (OpenURL(address)) {
        m_Text = address + "\nis open in your browser.";
        if (onFinish) onFinish();
    } else if (onFail) {
        onFail("No program opens " + address);
    }
}

void WebView::ShowHTML(const std::string& html) {
    m_Text.clear();
    for (size_t i = 0; i < html.size(); ++i) {
        if (html[i] != '<') {
            m_Text += html[i];
            continue;
        }
        if (html.compare(i, 3, "<br") == 0) m_Text += '\n';
        // Moves to the closing bracket, which the loop then passes. An unclosed tag ends the text:
        // without the limit, i would be npos, wrap to 0 and start over.
        i = std::min(html.find('>', i), html.size());
    }
}

void WebView::Draw(Canvas& canvas) {
    constexpr double kMargin = 8, kFontSize = 15;
    const Rect bounds = GetBounds();
    const Rect text = {kMargin, kMargin, bounds.width - 2 * kMargin, bounds.height - 2 * kMargin};
    canvas.DrawText(m_Text, text, kFontSize, kBlack, Canvas::Align::Center);
}
} // namespace App
