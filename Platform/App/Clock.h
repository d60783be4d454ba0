#pragma once

namespace App {
/// Seconds on the machine's monotonic clock; a SteppedMachine moves it by hand. Any thread may call.
double GetTime();
} // namespace App
