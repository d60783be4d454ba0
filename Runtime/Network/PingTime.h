#pragma once
#include <atomic>
#include <cstdint>
#include <span>
#include <string>

/// One ICMP echo. A worker thread measures it, and any thread may read the result.
struct PingTime {
    explicit PingTime(std::string ip) : ip(std::move(ip)) {}

    const std::string ip; // dotted text
    /// Milliseconds; stays -1 if no answer came within a second, or if the request could not be sent.
    std::atomic<int32_t> time = -1;
    std::atomic<bool> isDone = false;
};

void RunPing(PingTime& ping);                              // blocks until the answer or the time-out
uint16_t InternetChecksum(std::span<const uint8_t> bytes); // RFC 1071
