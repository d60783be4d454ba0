#pragma once
#include "Runtime/Threads/LightweightLock.h"
#include "Runtime/Threads/Thread.h"
#include <memory>

using JobFunction = void* (*)(void* userData);

/// Spreads short, independent pieces of work over the processors. Jobs are submitted in groups. A thread that waits for
/// a group runs its jobs too, so that the group finishes even if no worker is free or there are none:
///     JobScheduler& jobs = *GetJobScheduler();
///     int group = jobs.BeginGroup(count);
///     for (Mesh& mesh : meshes) jobs.SubmitJob(group, SkinMesh, &mesh);
///     jobs.WaitForGroup(group);
/// Several groups may be open at once, and jobs may open their own. Only one thread may submit to a group, and it must
/// wait for the group exactly once. A JobBatch sees to that, and also works without a scheduler.
class JobScheduler {
public:
    explicit JobScheduler(int workerCount, int groupCount = 16, int firstProcessor = -1);
    ~JobScheduler();

    int BeginGroup(int jobCount); // -1, with a report, if all groups are in use
    /// Without workers, the job runs at once. `result` receives the function's result before the group finishes.
    bool SubmitJob(int group, JobFunction function, void* userData, void** result = nullptr);
    void WaitForGroup(int group);

    int GetWorkerCount() const { return m_WorkerCount; }

private:
    struct Job;
    struct JobGroup;

    JobGroup* FindOpenGroup(int group);
    JobGroup* ClaimFreeGroup(bool idle);
    bool HasUnstartedJobs() const;
    bool WaitBriefly() const;
    bool FetchJob(int& group, Job& job);
    void Execute(JobGroup& group, const Job& job);
    void WakeWorkers(int count);
    bool TakeSleeper();
    void Work();

    std::unique_ptr<JobGroup[]> m_Groups;
    int m_GroupCount;
    int m_WorkerCount;
    std::unique_ptr<Thread[]> m_Workers;
    LightweightLock m_Lock; // guards which worker serves which group
    Semaphore m_Wake;
    std::atomic<bool> m_Quit = false;
    std::atomic<int> m_SleepingWorkers = 0;
    std::atomic<int> m_LastServedGroup = 0;
};

void CreateJobScheduler(); // one worker for each processor but the main thread's
void DestroyJobScheduler();
JobScheduler* GetJobScheduler(); // null while there is none
