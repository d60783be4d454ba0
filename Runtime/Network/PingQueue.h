#pragma once
#include "Runtime/Network/PingTime.h"
#include "Runtime/Threads/Thread.h"
#include <deque>
#include <memory>

/// Pings that run one after the other, on a thread.
class PingQueue {
public:
    std::shared_ptr<const PingTime> Add(std::string ip);
    void Update(); // starts the next ping once the last one has ended
    void WaitForRunningPing();

private:
    std::deque<std::shared_ptr<PingTime>> m_Waiting;
    std::shared_ptr<PingTime> m_Running;
    Thread m_Worker{"Ping"}; // declared last, so that it ends before m_Running is destroyed
};
