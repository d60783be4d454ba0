#pragma once
#include <string>
#include <vector>

/// What was reported since the last call. Every test starts without reports, and fails when it leaves some untaken:
/// an unexpected error is a failure.
std::vector<std::string> TakeReports();

/// What PrintToConsole was given since the last call or the start of the test. A test may leave it untaken: it is shown
/// if the test fails.
std::string TakePrintedText();

void ObserveReports(); // for main, before the tests run
