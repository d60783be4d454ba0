#pragma once
#include "Runtime/GfxDevice/FramePresent.h"
#include "Runtime/GfxDevice/Skinning/SkinningJobInfo.h"
#include "Runtime/GfxDevice/threaded/CommandPayload.h"
#include "Runtime/GfxDevice/threaded/GfxCommandList.h"
#include "Runtime/GfxDevice/threaded/GfxDeviceWorker.h"

// Each line of GfxCommandList.h becomes a type, such as GfxCommand::SetViewport, with three functions derived from the
// one that performs the command: Perform calls it at once, Write writes its arguments to a queue, and Replay reads them
// from there and calls it. Commands of a vertex buffer take the buffer's cell as their first argument.

template <auto function> struct GfxCommandFunction;

template <class Target, class R, class... Parameters, R (Target::*function)(Parameters...)>
struct GfxCommandFunction<function> {
    static constexpr bool kIsOfBuffer = std::is_same_v<Target, VBO>;
    using Signature = std::conditional_t<kIsOfBuffer, R(VBOCell*, Parameters...), R(Parameters...)>;

    static R Perform(GfxDeviceWorker& worker, Parameters... arguments) requires(!kIsOfBuffer) {
        if constexpr (std::is_same_v<Target, GfxDeviceWorker>)
            return (worker.*function)(arguments...);
        else
            return (static_cast<Target&>(worker.GetRealDevice()).*function)(arguments...);
    }
    static R Perform(GfxDeviceWorker&, VBOCell* cell, Parameters... arguments) requires kIsOfBuffer {
        return (cell->real->*function)(arguments...);
    }
};

template <uint32_t id, uint32_t flags, class Function, class Signature = typename Function::Signature>
struct GfxCommandOf;

template <uint32_t id, uint32_t flags, class Function, class R, class... Parameters>
struct GfxCommandOf<id, flags, Function, R(Parameters...)> : Function {
    static constexpr bool kWaits = (flags & kCommandWaits) == kCommandWaits;
    using Reply = std::conditional_t<kWaits, R, void>;
    static constexpr bool Is(GfxCommandFlags wanted) { return (flags & wanted) == wanted; }

    /// Arguments and result of a command that waits. They stay on the caller's stack: the queue holds their address.
    struct Call {
        explicit Call(Parameters... given) : arguments(given...) {}
        std::tuple<Parameters...> arguments;
        std::conditional_t<std::is_void_v<R>, bool, std::remove_cvref_t<R>> result = {};
    };
    using Payload =
        std::conditional_t<kWaits, CommandPayload<Call*>, CommandPayload<std::remove_cvref_t<Parameters>...>>;

    template <class... Values> static void Write(ThreadedCommandBuffer& queue, const Values&... values) {
        queue.WriteValueType(id);
        Payload::Write(queue, values...);
    }

    static void Replay(GfxDeviceWorker& worker, ThreadedCommandBuffer& queue, PayloadScratch& scratch) {
        const auto perform = [&](auto&... arguments) -> R { return Function::Perform(worker, arguments...); };
        auto values = Payload::Read(queue, scratch);
        if constexpr (!kWaits)
            std::apply(perform, values);
        else if constexpr (std::is_void_v<R>)
            std::apply(perform, std::get<Call*>(values)->arguments);
        else
            std::get<Call*>(values)->result = std::apply(perform, std::get<Call*>(values)->arguments);
    }
};

namespace GfxCommand {
#define GFX_DECLARE_COMMAND(id, Target, Name, flags)                                                                   \
    struct Name : GfxCommandOf<id, flags, GfxCommandFunction<&Target::Name>> {};
GFX_COMMANDS(GFX_DECLARE_COMMAND)
#undef GFX_DECLARE_COMMAND
} // namespace GfxCommand
