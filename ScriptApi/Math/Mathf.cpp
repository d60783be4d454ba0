/*
 * Holds the longer scalar functions and forwards the gamma conversion to the engine. SmoothDamp
 * keeps its velocity in the caller's variable, which has to be passed in again at the next step.
 */
#include "ScriptApi/Math/Mathf.h"

namespace UlmarEngine {
namespace {
Native<float(float)> gammaToLinearSpace{"UlmarEngine.Mathf::GammaToLinearSpace"};
} // namespace

float Mathf::Log(float f, float p) {
    double quotient = std::log(double(f)) / std::log(double(p));
    return quotient == 0 ? 0 : float(quotient); // returns 0 in place of -0
}

float Mathf::Min(const List<float>& values) {
    float least = values.empty() ? 0 : values[0];
    // Min returns its second argument if the comparison fails, so a NaN after the first element is
    // skipped, while one in first place stays.
    for (float value : values) least = Min(value, least);
    return least;
}
float Mathf::Max(const List<float>& values) {
    float most = values.empty() ? 0 : values[0];
    for (float value : values) most = Max(value, most);
    return most;
}

float Mathf::InverseLerp(float from, float to, float value) {
    if (from < to) return value < from ? 0 : value > to ? 1 : (value - from) / (to - from);
    // Equal ends give 0 here, before a division by zero.
    if (from <= to) return 0;
    // Descending range: from 10 to 0, the value 4 gives 1 - 4 / 10 = 0.6.
    return value < to ? 1 : value > from ? 0 : 1 - (value - to) / (from - to);
}

float Mathf::MoveTowards(float current, float target, float maxDelta) {
    const float difference = target - current;
    return Abs(difference) <= maxDelta ? target : current + Sign(difference) * maxDelta;
}

float Mathf::SmoothDamp(float current, float target, float& currentVelocity, float smoothTime, float maxSpeed,
                        float deltaTime) {
    constexpr float kLeastSmoothTime = 0.0001f;
    if (smoothTime < kLeastSmoothTime) smoothTime = kLeastSmoothTime;
    const float omega = 2 / smoothTime; // the spring's angular frequency
    const float x = omega * deltaTime;
    const float decay = 1 / (((x + 1) + x * (x * 0.48f)) + x * (x * (x * 0.235f))); // approximates exp(-x)

    const float maxChange = maxSpeed * smoothTime;
    float change = current - target;
    // With a smoothTime of 0.5 and a maxSpeed of 10, the spring acts on at most 5 units of the
    // gap. Below, current - change then stands in as a nearer target.
    if (change > maxChange) change = maxChange;
    if (change < -maxChange) change = -maxChange;

    const float drift = (currentVelocity + omega * change) * deltaTime;
    const float output = (current - change) + (change + drift) * decay;
    if ((target - current > 0) == (output > target)) { // overshoots the target, or has reached it
        currentVelocity = 0;
        return target;
    }
    currentVelocity = (currentVelocity - omega * drift) * decay;
    return output;
}

bool Mathf::Approximately(float a, float b) {
    constexpr float kLeast = 9.40395481e-38f; // eight times the smallest normal number
    // The tolerance grows with the larger number: around 1000 it is about 0.001. kLeast keeps it
    // above 0, without which 0 wouldn't approximate 0.
    return Abs(b - a) < Max(Max(Abs(a), Abs(b)) * 1e-6f, kLeast);
}

float Mathf::GammaToLinearSpace(float value) { return gammaToLinearSpace(value); }

} // namespace UlmarEngine
