#pragma once
#include "Platform/App/Input/Controls.h"
#include "Platform/App/Services/WebView.h"
#include "Platform/App/ViewController.h"

/// A page of the web over the game, with a button that closes it.
class WebViewController : public App::ViewController {
public:
    WebViewController();

    void Load(const std::string& address);

private:
    void Close(); // also resumes the game

    App::WebView m_WebView;
    App::Button m_CloseButton;
};
