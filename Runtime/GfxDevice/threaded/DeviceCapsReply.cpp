#include "Runtime/GfxDevice/threaded/DeviceCapsReply.h"
#include "Runtime/Core/Time.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/threaded/GfxCommand.h"

static constexpr uint32_t kUnanswered = ~0u;
static constexpr double kReplyPollSeconds = 0.001;

/// The bytes of gGraphicsCaps without its strings, which stand first.
static std::span<uint8_t> GetPlainCaps() {
    return {reinterpret_cast<uint8_t*>(&gGraphicsCaps.shaderLevel), reinterpret_cast<uint8_t*>(&gGraphicsCaps + 1)};
}

/// The item begins with the length of the reply.
static std::atomic_ref<uint32_t> GetLength(uint8_t* item) {
    return std::atomic_ref(*reinterpret_cast<uint32_t*>(item));
}

void ReadBackDeviceCaps(ThreadedCommandBuffer& ring) {
    static_assert(sizeof(GraphicsCaps) < kSmallestRingSize / 4);
    const auto limit = uint32_t(GetPlainCaps().size());
    GfxCommand::ReplyWithDeviceCaps::Write(ring, limit);
    uint8_t* item = ring.GetWriteDataPointer(sizeof(uint32_t) + limit, alignof(uint32_t));
    GetLength(item) = kUnanswered;
    ring.WriteSubmitData();
    while (GetLength(item) == kUnanswered) SleepSeconds(kReplyPollSeconds);
    std::copy_n(item + sizeof(uint32_t), std::min(GetLength(item).load(), limit), GetPlainCaps().data());
}

void WriteDeviceCapsReply(ThreadedCommandBuffer& ring, uint32_t limit) {
    uint8_t* item = ring.GetReadDataPointer(sizeof(uint32_t) + limit, alignof(uint32_t));
    const uint32_t length = std::min(limit, uint32_t(GetPlainCaps().size()));
    std::copy_n(GetPlainCaps().data(), length, item + sizeof(uint32_t));
    GetLength(item) = length;
}
