#pragma once
#include <memory>
#include <string>
#include <string_view>

/// Sends a description of the hardware to the game's makers, once, on the first start. The bundle's Info.plist names
/// their server ("Ulmar_HWStatsServer", such as "https://stats.example.com"); without it nothing is sent. The text
/// "Ulmar_HWStatsSalt" there goes into the report's hash, by which they recognise genuine reports. The answer is
/// ignored.
void SendHardwareStats(std::shared_ptr<void>& request);
void ReleaseHardwareStatsRequest(std::shared_ptr<void>& request);

std::string EscapeURLText(std::string_view text);
