#pragma once
#include <string>

/// Stores the next frame as a PNG file. With `supersize` above 1 the picture is that many times as wide and as high as
/// the screen: the frame is drawn several times, shifted by fractions of a pixel, and the results are interleaved.
void RequestScreenshot(const std::string& path, int supersize = 1);

// For the code that presents a frame. The complete picture must be bound for reading.
bool IsScreenshotPending();
void TakePendingScreenshot();

void WaitForScreenshotStore(); // blocks until the last file is written
