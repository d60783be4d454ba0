#pragma once
#include <string>

/// Asks for the next picture on the screen as a PNG file. Above 1, it gets that many times as wide and as high as the
/// screen: it is drawn several times, each time a part of a pixel further, and put together from these.
void RequestScreenshot(const std::string& path, int supersize = 1);

// For who presents a frame, with its whole picture bound for reading.
bool IsScreenshotPending();
void TakePendingScreenshot();

void WaitForScreenshotStore(); // until the last file is written
