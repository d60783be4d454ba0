#pragma once

namespace App {
/// Seconds of a clock that never goes back; in tests they pass when the test says so. Any thread may ask.
double GetTime();
} // namespace App
