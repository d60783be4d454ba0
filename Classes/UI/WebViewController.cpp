/*
 * Lays a web view and a close button over the main window, and takes both away again on Close.
 * Load doesn't pause the engine, but Close always resumes it.
 */
#include "Classes/UI/WebViewController.h"
#include "Platform/App/Application.h"
#include "Runtime/Player/EngineInterface.h"

// The parts fill 320 by 480 points below a strip of 16: the page ends at 16 + 432 = 448, where the
// button starts.
WebViewController::WebViewController() : m_WebView({0, 16, 320, 432}), m_CloseButton({0, 448, 320, 32}) {
    m_WebView.backgroundColor = App::kWhite;
    // The error replaces the page inside the web view, so the close button stays usable.
    m_WebView.onFail = [this](const std::string& error) {
        m_WebView.ShowHTML("<html><center><font size=+5 color='red'>An error occurred:<br>" + error +
                           "</font></center></html>");
    };
    m_CloseButton.title = "Close";
    m_CloseButton.onTap = [this] { Close(); };
}

void WebViewController::Load(const std::string& address) {
    App::Window* window = App::GetMainWindow();
    if (!window) return;
    window->AddSubview(m_WebView);
    window->AddSubview(m_CloseButton);
    App::SetStatusBarHidden(false);
    m_WebView.Load(address);
}

void WebViewController::Close() {
    m_WebView.RemoveFromParent();
    m_CloseButton.RemoveFromParent();
    App::SetStatusBarHidden(true);
    EngineSetPaused(false);
}
