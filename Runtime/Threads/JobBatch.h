#pragma once
#include "Runtime/Threads/JobScheduler.h"
#include <utility>

/// Jobs that run on all processors, or at once where there is no scheduler:
///     JobBatch jobs(int(meshes.size()));
///     for (Mesh& mesh : meshes) jobs.Run(SkinMesh, &mesh);
///     jobs.Wait(); // as the end of its scope does
class JobBatch {
public:
    JobBatch() = default;
    explicit JobBatch(int jobCount, JobScheduler* scheduler = GetJobScheduler())
        : m_Scheduler(scheduler),
          m_Group(scheduler && jobCount > 0 ? scheduler->BeginGroup(jobCount) : kNoGroup) {}
    JobBatch(JobBatch&& other) noexcept { *this = std::move(other); }
    JobBatch& operator=(JobBatch&& other) noexcept {
        Wait();
        m_Scheduler = other.m_Scheduler;
        m_Group = std::exchange(other.m_Group, kNoGroup);
        return *this;
    }
    ~JobBatch() { Wait(); }

    void Run(JobFunction function, void* userData) {
        if (m_Group == kNoGroup || !m_Scheduler->SubmitJob(m_Group, function, userData)) function(userData);
    }
    void Wait() {
        if (m_Group != kNoGroup) m_Scheduler->WaitForGroup(std::exchange(m_Group, kNoGroup));
    }

private:
    static constexpr int kNoGroup = -1;
    JobScheduler* m_Scheduler = nullptr;
    int m_Group = kNoGroup;
};
