#pragma once
#include "Platform/Metal/Encoders.h"
#include <functional>

namespace Mtl {
class CommandQueue;
struct Drawable;

/// Work for the GPU, written by one encoder after the other. It keeps what its commands use until it has completed.
class CommandBuffer {
public:
    explicit CommandBuffer(CommandQueue& queue);

    /// Null, with a refusal, while another encoder is open, after the commit, and for attachments that don't fit
    /// together. The command buffer owns its encoders.
    RenderCommandEncoder* NewRenderCommandEncoder(const RenderPassDescriptor& pass);
    BlitCommandEncoder* NewBlitCommandEncoder();

    void PresentDrawable(const std::shared_ptr<Drawable>& drawable); // runs after all other commands
    void AddCompletedHandler(std::function<void()> handler);         // runs on the thread that completes the buffer
    void Commit();
    void WaitUntilCompleted();

private:
    friend class CommandQueue;
    friend class CommandEncoder;
    enum class Status { Encoding, Committed, Completed };

    bool CanEncode() const;
    void Complete();

    CommandQueue& m_Queue;
    Status m_Status = Status::Encoding;
    RenderCommandEncoder m_RenderEncoder{*this};
    BlitCommandEncoder m_BlitEncoder{*this};
    const CommandEncoder* m_OpenEncoder = nullptr;

    std::vector<Command> m_Commands;
    std::vector<std::shared_ptr<const void>> m_Retained;
    std::vector<std::shared_ptr<Drawable>> m_Drawables;
    std::vector<std::function<void()>> m_CompletedHandlers;
};

/// Runs command buffers in the order of their commits. It must outlive them.
class CommandQueue {
public:
    explicit CommandQueue(std::shared_ptr<Device> device) : m_Device(std::move(device)) {}
    ~CommandQueue();
    CommandQueue(const CommandQueue&) = delete;

    std::shared_ptr<CommandBuffer> NewCommandBuffer();
    Device& GetDevice() const { return *m_Device; }

    /// Simulates a GPU that lags: the oldest committed buffer runs when more than bufferCount are waiting. With 0, a
    /// commit completes at once.
    void SetLatency(size_t bufferCount);

private:
    friend class CommandBuffer;
    void CompleteAllBut(size_t bufferCount);

    const std::shared_ptr<Device> m_Device;
    std::vector<std::shared_ptr<CommandBuffer>> m_Buffers; // all buffers ever created; completed ones are reused
    std::vector<CommandBuffer*> m_Committed;
    size_t m_Latency = 0;
};
} // namespace Mtl
