#pragma once
#include <cstdint>

namespace Nav {

/// What an operation returns: failed, OK or running, and any of the details. The library itself never logs.
using Result = uint32_t;
constexpr Result NAV_RESULT_FAILED = 0x80000000;
constexpr Result NAV_RESULT_OK = 0x40000000;
constexpr Result NAV_RESULT_RUNNING = 0x20000000; // a sliced search is under way

constexpr Result NAV_RESULT_DETAIL_MASK = 0x00FFFFFF;
constexpr Result NAV_BAD_MAGIC = 0x01;
constexpr Result NAV_BAD_VERSION = 0x02;
constexpr Result NAV_NO_MEMORY = 0x04;
constexpr Result NAV_BAD_ARGUMENT = 0x08;
constexpr Result NAV_BUFFER_FULL = 0x10;     // the output array has no room left
constexpr Result NAV_NODES_EXHAUSTED = 0x20; // the search's node pool ran out
constexpr Result NAV_PARTIAL_PATH = 0x40;    // the path leads to the closest point found, not to the goal

constexpr Result kBadArgument = NAV_RESULT_FAILED | NAV_BAD_ARGUMENT;
constexpr Result kNoMemory = NAV_RESULT_FAILED | NAV_NO_MEMORY;

constexpr bool failed(Result result) { return result & NAV_RESULT_FAILED; }
constexpr bool succeeded(Result result) { return result & NAV_RESULT_OK; }
constexpr bool running(Result result) { return result & NAV_RESULT_RUNNING; }

} // namespace Nav
