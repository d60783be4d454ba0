#pragma once
#include "Platform/App/View.h"
#include <functional>
#include <string>

namespace App {
/// A place for a page of the web. Pages by address open in the user's own browser, which shows them better than this
/// view could; what it is given as HTML it shows itself, as plain text.
class WebView : public View {
public:
    using View::View;
    std::function<void()> onStart, onFinish;
    std::function<void(const std::string& error)> onFail;

    void Load(const std::string& address);
    void ShowHTML(const std::string& html);
    const std::string& GetText() const { return m_Text; }

    void Draw(Canvas& canvas) override;

private:
    std::string m_Text;
};
} // namespace App
