#include "Platform/Metal/CommandBuffer.h"
#include "Platform/Metal/Device.h"
#include "Platform/Metal/Layer.h"
#include <algorithm>
#include <cassert>

namespace Mtl {
CommandBuffer::CommandBuffer(CommandQueue& queue) : m_Queue(queue) {}

bool CommandBuffer::CanEncode() const {
    if (m_Status != Status::Encoding) return m_Queue.GetDevice().Refuse("the command buffer was committed already");
    return !m_OpenEncoder || m_Queue.GetDevice().Refuse("the command buffer has an encoder that is still open");
}

RenderCommandEncoder* CommandBuffer::NewRenderCommandEncoder(const RenderPassDescriptor& pass) {
    if (!CanEncode() || !m_RenderEncoder.Begin(pass)) return nullptr;
    m_OpenEncoder = &m_RenderEncoder;
    return &m_RenderEncoder;
}

BlitCommandEncoder* CommandBuffer::NewBlitCommandEncoder() {
    if (!CanEncode()) return nullptr;
    m_OpenEncoder = &m_BlitEncoder;
    return &m_BlitEncoder;
}

void CommandBuffer::PresentDrawable(const std::shared_ptr<Drawable>& drawable) {
    if (m_Status == Status::Encoding)
        m_Drawables.push_back(drawable);
    else
        m_Queue.GetDevice().Refuse("a drawable is presented before the commit");
}

void CommandBuffer::AddCompletedHandler(std::function<void()> handler) {
    if (m_Status == Status::Encoding)
        m_CompletedHandlers.push_back(std::move(handler));
    else
        m_Queue.GetDevice().Refuse("a completion handler is added before the commit");
}

void CommandBuffer::Commit() {
    if (!CanEncode()) return;
    m_Status = Status::Committed;
    m_Queue.m_Committed.push_back(this);
    m_Queue.CompleteAllBut(m_Queue.m_Latency);
}

void CommandBuffer::WaitUntilCompleted() {
    if (m_Status == Status::Encoding) m_Queue.GetDevice().Refuse("a buffer that is not committed never completes");
    while (m_Status == Status::Committed) m_Queue.CompleteAllBut(m_Queue.m_Committed.size() - 1);
}

void CommandBuffer::Complete() {
    {
        Device& device = m_Queue.GetDevice();
        const Device::Scope scope(device);
        for (const Command& command : m_Commands) Execute(device, command);
        for (const std::shared_ptr<Drawable>& drawable : m_Drawables)
            if (drawable->layer) Execute(device, PresentCommand{drawable->layer, drawable->texture.get()});
        m_Commands.clear();
        m_Retained.clear();
        m_Drawables.clear();
    }
    m_Status = Status::Completed;
    for (const std::function<void()>& handler : m_CompletedHandlers) handler();
    m_CompletedHandlers.clear();
}

CommandQueue::~CommandQueue() {
    assert(std::ranges::all_of(m_Buffers, [](const auto& buffer) { return buffer.use_count() == 1; }));
}

std::shared_ptr<CommandBuffer> CommandQueue::NewCommandBuffer() {
    // Buffers that were dropped without a commit still hold commands, so they aren't reused.
    std::erase_if(m_Buffers, [](const auto& buffer) {
        return buffer.use_count() == 1 && buffer->m_Status == CommandBuffer::Status::Encoding;
    });
    for (const std::shared_ptr<CommandBuffer>& buffer : m_Buffers) {
        if (buffer.use_count() > 1 || buffer->m_Status != CommandBuffer::Status::Completed) continue;
        buffer->m_Status = CommandBuffer::Status::Encoding;
        return buffer;
    }
    return m_Buffers.emplace_back(std::make_shared<CommandBuffer>(*this));
}

void CommandQueue::SetLatency(size_t bufferCount) {
    m_Latency = bufferCount;
    CompleteAllBut(bufferCount);
}

void CommandQueue::CompleteAllBut(size_t bufferCount) {
    while (m_Committed.size() > bufferCount) {
        CommandBuffer* oldest = m_Committed.front();
        m_Committed.erase(m_Committed.begin());
        oldest->Complete();
    }
}
} // namespace Mtl
