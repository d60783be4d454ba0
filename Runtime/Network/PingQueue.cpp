#include "Runtime/Network/PingQueue.h"

std::shared_ptr<const PingTime> PingQueue::Add(std::string ip) {
    return m_Waiting.emplace_back(std::make_shared<PingTime>(std::move(ip)));
}

void PingQueue::Update() {
    if (m_Waiting.empty() || m_Worker.IsRunning()) return;
    m_Worker.WaitForExit(false);
    m_Running = std::move(m_Waiting.front());
    m_Waiting.pop_front();
    const auto run = [](void* ping) -> void* {
        RunPing(*static_cast<PingTime*>(ping));
        return nullptr;
    };
    if (!m_Worker.Run(run, m_Running.get())) m_Running->isDone = true;
}

void PingQueue::WaitForRunningPing() { m_Worker.WaitForExit(true); }
