#include "Platform/Sound/Mixing/Space.h"
#include "Platform/Sound/Reverb.h"
#include <algorithm>
#include <numbers>

namespace SoundKit {
constexpr float kRadiansPerDegree = std::numbers::pi_v<float> / 180;
constexpr float kSpeedOfSound = 340;

static float Dot(const Vector& a, const Vector& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
static Vector Subtract(const Vector& a, const Vector& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
static Vector Cross(const Vector& a, const Vector& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

static Vector UnitOrZero(const Vector& v) {
    const float length = std::sqrt(Dot(v, v));
    if (!std::isfinite(length) || length < 1e-5f) return {};
    return {v.x / length, v.y / length, v.z / length};
}

float GetDistance(const Vector& a, const Vector& b) {
    const Vector between = Subtract(a, b);
    return std::sqrt(Dot(between, between));
}

static float LeftGain(float pan) { return std::sqrt((1 - Limit(pan, -1, 1)) / 2); }
static float RightGain(float pan) { return std::sqrt((1 + Limit(pan, -1, 1)) / 2); }

PanGains Pan2D(int channels, float pan) {
    if (channels == 1) return {LeftGain(pan), RightGain(pan)};
    return {Limit(1 - pan, 0, 1), 0, 0, Limit(1 + pan, 0, 1)};
}

static float GetConeGain(const Emitter& emitter, const Vector& toEmitter) {
    if (emitter.coneInsideAngle >= 360) return 1;
    const float cosine = Limit(-Dot(UnitOrZero(emitter.coneOrientation), toEmitter), -1, 1);
    const float angle = 2 * std::acos(cosine) / kRadiansPerDegree; // width of a cone that just meets the listener
    const float width = std::max(emitter.coneOutsideAngle - emitter.coneInsideAngle, 1e-3f);
    return std::lerp(1.0f, Limit(emitter.coneOutsideVolume, 0, 1),
                     Limit((angle - emitter.coneInsideAngle) / width, 0, 1));
}

PanGains Pan3D(int channels, const Emitter& emitter, const Listener& listener) {
    const Vector toEmitter = UnitOrZero(Subtract(emitter.position, listener.position));
    const float halfSpread = Limit(emitter.spread, 0, 360) / 2 * kRadiansPerDegree;
    const float pan = Dot(toEmitter, UnitOrZero(Cross(listener.up, listener.forward))) * std::cos(halfSpread);
    const float cone = GetConeGain(emitter, toEmitter);
    if (channels == 1) return Pan2D(1, pan) * cone;

    // The two sides of a stereo sound come from one point, and move apart as it spreads.
    const float width = std::sin(halfSpread);
    const PanGains gains = {LeftGain(pan - width), RightGain(pan - width), LeftGain(pan + width),
                            RightGain(pan + width)};
    return gains * (cone * std::lerp(std::sqrt(0.5f), 1.0f, width));
}

float GetInverseRolloff(const Emitter& emitter, float distance, float rolloffScale) {
    const float beyond = std::min(distance, emitter.maxDistance) - emitter.minDistance;
    return beyond <= 0 ? 1 : emitter.minDistance / (emitter.minDistance + beyond * rolloffScale);
}

float GetDopplerShift(const Emitter& emitter, const Listener& listener, float dopplerScale) {
    const Vector toEmitter = UnitOrZero(Subtract(emitter.position, listener.position));
    const float scale = dopplerScale * emitter.dopplerLevel * Limit(emitter.panLevel, 0, 1);
    const auto speedAlong = [&](const Vector& velocity) {
        constexpr float kFastest = kSpeedOfSound / 2; // limits the pitch of a teleported object
        const float speed = Dot(velocity, toEmitter) * scale;
        return std::isnan(speed) ? 0 : Limit(speed, -kFastest, kFastest);
    };
    return (kSpeedOfSound + speedAlong(listener.velocity)) / (kSpeedOfSound + speedAlong(emitter.velocity));
}

static EffectValues ToValues(const ReverbProperties& p) {
    EffectValues values = {};
    values[kReverbDryLevel] = kSilentLevel; // the voices add the dry sound themselves
    values[kReverbRoom] = float(p.room);
    values[kReverbRoomHF] = float(p.roomHF);
    values[kReverbRoomLF] = float(p.roomLF);
    values[kReverbDecayTime] = p.decayTime;
    values[kReverbDecayHFRatio] = p.decayHFRatio;
    values[kReverbReflectionsLevel] = float(p.reflections);
    values[kReverbReflectionsDelay] = p.reflectionsDelay;
    values[kReverbLevel] = float(p.reverb);
    values[kReverbDelay] = p.reverbDelay;
    values[kReverbDiffusion] = p.diffusion;
    values[kReverbDensity] = p.density;
    values[kReverbHFReference] = p.hfReference;
    values[kReverbLFReference] = p.lfReference;
    return values;
}

float BlendReverbs(std::span<Reverb* const> reverbs, const Vector& listener, EffectValues& room) {
    // Levels blend as gains: in millibels, one silent room would silence the others.
    constexpr ReverbParameter kLevels[] = {kReverbRoom, kReverbRoomHF, kReverbRoomLF, kReverbReflectionsLevel,
                                           kReverbLevel};
    EffectValues mean = {};
    float total = 0;
    for (const Reverb* reverb : reverbs) {
        if (!reverb->isActive) continue;
        const float distance = GetDistance(reverb->position, listener);
        const float fade = std::max(reverb->maxDistance - reverb->minDistance, 1e-6f);
        const float weight = distance <= reverb->minDistance ? 1 : Limit((reverb->maxDistance - distance) / fade, 0, 1);
        if (weight == 0) continue;
        EffectValues values = ToValues(reverb->properties);
        for (const ReverbParameter level : kLevels) values[level] = MillibelsToGain(values[level]);
        total += weight;
        for (size_t i = 0; i < mean.size(); ++i) mean[i] = std::lerp(mean[i], values[i], weight / total);
    }
    if (total == 0) return 0;
    for (const ReverbParameter level : kLevels) mean[level] = GainToMillibels(mean[level]);
    room = mean;
    return std::min(total, 1.0f);
}
} // namespace SoundKit
