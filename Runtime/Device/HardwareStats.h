#pragma once
#include <memory>
#include <string>
#include <string_view>

/// Tells the game's makers once, on the first start, what the game runs on. They name their server in the bundle's
/// Info.plist ("Ulmar_HWStatsServer", such as "https://stats.example.com", and the text "Ulmar_HWStatsSalt", with which
/// they know a true report); without it nothing is sent. Nobody waits for the answer.
void SendHardwareStats(std::shared_ptr<void>& request);
void ReleaseHardwareStatsRequest(std::shared_ptr<void>& request);

std::string EscapeURLText(std::string_view text);
