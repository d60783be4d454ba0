#pragma once
#include "Platform/App/View.h"
#include <functional>
#include <string>

namespace App {
/// A view for web pages. An address opens in the user's own browser; HTML is shown in the view, as plain text.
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
