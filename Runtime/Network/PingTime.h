#pragma once
#include <atomic>
#include <cstdint>
#include <span>
#include <string>

/// One ICMP echo, which a worker thread measures while its maker looks on.
struct PingTime {
    explicit PingTime(std::string ip) : ip(std::move(ip)) {}

    const std::string ip; // dotted
    /// Milliseconds; stays -1 when no answer came within a second, or none could be asked for.
    std::atomic<int32_t> time = -1;
    std::atomic<bool> isDone = false;
};

void RunPing(PingTime& ping);                              // blocks
uint16_t InternetChecksum(std::span<const uint8_t> bytes); // RFC 1071
