#include "Runtime/Threads/JobScheduler.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Core/Memory/Align.h"
#include "Runtime/Core/Report.h"
#include <algorithm>
#include <thread>

struct JobScheduler::Job {
    JobFunction function;
    void* userData;
    void** result;
};

struct JobScheduler::JobGroup {
    // Each on a cache line of its own: the first two change with every job that ends or starts.
    alignas(64) std::atomic<int> openCount = -1; // -1: free; else unfinished jobs, plus 1 until somebody waits for them
    alignas(64) std::atomic<int> nextJob = 0;
    alignas(64) std::atomic<int> jobCount = 0;
    int activeWorkers = 0; // workers that take jobs without m_Lock, which guards only this count
    Vector<Job, MemLabel::DynamicArray> jobs;
    Semaphore finished;

    int CountUnstarted() const { return jobCount - nextJob; }

    bool Take(Job& job) {
        int index = nextJob;
        while (index < jobCount)
            if (nextJob.compare_exchange_weak(index, index + 1)) {
                job = jobs[index];
                return true;
            }
        return false;
    }
};

static constexpr size_t kRoomStep = 256; // jobs; few groups ever need more

JobScheduler::JobScheduler(int workerCount, int groupCount, int firstProcessor)
    : m_Groups(new JobGroup[groupCount]),
      m_GroupCount(groupCount),
      m_WorkerCount(std::max(workerCount, 0)),
      m_Workers(new Thread[m_WorkerCount]) {
    // Which group a frame gets hangs on how soon workers leave the last ones, so none may allocate at its first use.
    for (int i = 0; i < m_GroupCount; i++) m_Groups[i].jobs.resize(kRoomStep);
    for (int i = 0; i < m_WorkerCount; i++) {
        m_Workers[i].SetName("UlmarWorker");
        auto work = [](void* scheduler) -> void* {
            static_cast<JobScheduler*>(scheduler)->Work();
            return nullptr;
        };
        m_Workers[i].Run(work, this, 0, firstProcessor < 0 ? -1 : firstProcessor + i);
    }
}

JobScheduler::~JobScheduler() {
    m_Quit = true;
    for (int i = 0; i < m_WorkerCount; i++) m_Wake.Signal();
    for (int i = 0; i < m_WorkerCount; i++) m_Workers[i].WaitForExit(true);
}

JobScheduler::JobGroup* JobScheduler::ClaimFreeGroup(bool idle) {
    for (int i = 0; i < m_GroupCount; i++) {
        JobGroup& group = m_Groups[i];
        if (group.openCount != -1 || (idle && group.activeWorkers)) continue;
        group.openCount = 1;
        return &group;
    }
    return nullptr;
}

int JobScheduler::BeginGroup(int jobCount) {
    m_Lock.Lock();
    JobGroup* group = ClaimFreeGroup(true);
    if (!group) group = ClaimFreeGroup(false);
    while (group && group->activeWorkers) { // these workers are about to notice that it has no more jobs
        m_Lock.Unlock();
        std::this_thread::yield();
        m_Lock.Lock();
    }
    if (group) group->nextJob = group->jobCount = 0;
    m_Lock.Unlock();
    if (!group) {
        ReportError("JobScheduler: too many job groups");
        return -1;
    }
    const size_t room = AlignUp(size_t(std::max(jobCount, 0)), kRoomStep);
    if (group->jobs.size() < room) group->jobs.resize(room);
    return int(group - m_Groups.get());
}

JobScheduler::JobGroup* JobScheduler::FindOpenGroup(int group) {
    if (group >= 0 && group < m_GroupCount && m_Groups[group].openCount > 0) return &m_Groups[group];
    ReportError("Invalid job group ID");
    return nullptr;
}

bool JobScheduler::SubmitJob(int groupID, JobFunction function, void* userData, void** result) {
    if (!m_WorkerCount) {
        void* value = function(userData);
        if (result) *result = value;
        return true;
    }
    JobGroup* group = FindOpenGroup(groupID);
    if (!group) return false;
    Job job = {function, userData, result};
    size_t index = size_t(group->jobCount.load());
    group->openCount++;
    if (index >= group->jobs.size()) {
        ReportError("More jobs than the group was opened for (%i): this one runs at once", int(index));
        Execute(*group, job);
        return true;
    }
    group->jobs[index] = job;
    group->jobCount++; // workers see it from here on
    WakeWorkers(group->CountUnstarted());
    return true;
}

void JobScheduler::WaitForGroup(int groupID) {
    JobGroup* group = FindOpenGroup(groupID);
    if (!group) return;
    if (--group->openCount != 0) {
        m_LastServedGroup = groupID; // workers look for jobs in this group first
        Job job;
        while (group->Take(job)) Execute(*group, job);
        group->finished.WaitForSignal();
    }
    group->openCount = -1;
}

void JobScheduler::Execute(JobGroup& group, const Job& job) {
    void* value = job.function(job.userData);
    if (job.result) *job.result = value;
    if (--group.openCount == 0) group.finished.Signal();
}

bool JobScheduler::TakeSleeper() {
    int sleeping = m_SleepingWorkers;
    while (sleeping > 0)
        if (m_SleepingWorkers.compare_exchange_weak(sleeping, sleeping - 1)) return true;
    return false;
}

void JobScheduler::WakeWorkers(int count) {
    for (; count > 0 && TakeSleeper(); count--) m_Wake.Signal();
}

bool JobScheduler::HasUnstartedJobs() const {
    return std::any_of(&m_Groups[0], &m_Groups[m_GroupCount],
                       [](const JobGroup& group) { return group.CountUnstarted(); });
}

bool JobScheduler::FetchJob(int& current, Job& job) {
    if (current == m_LastServedGroup && m_Groups[current].Take(job)) return true;

    AutoLock lock(m_Lock);
    if (current != -1) m_Groups[current].activeWorkers--;
    int first = m_LastServedGroup;
    for (int i = 0; i < m_GroupCount; i++) {
        current = (first + i) % m_GroupCount;
        if (!m_Groups[current].Take(job)) continue;
        m_Groups[current].activeWorkers++;
        m_LastServedGroup = current;
        return true;
    }
    current = -1;
    return false;
}

/// Waits for new jobs before going to sleep: they often come at once, and waking a worker costs the submitting thread
/// as much as a thousand short jobs.
bool JobScheduler::WaitBriefly() const {
    constexpr int kAttempts = 50;
    for (int i = 0; i < kAttempts; i++) {
        if (HasUnstartedJobs()) return true;
        std::this_thread::yield();
    }
    return false;
}

void JobScheduler::Work() {
    int current = -1; // the group that this worker serves
    Job job;
    while (!m_Quit) {
        if (FetchJob(current, job)) {
            Execute(m_Groups[current], job);
            continue;
        }
        if (WaitBriefly()) continue;
        m_SleepingWorkers++;
        // A job submitted just before this line woke nobody. Stay awake, unless a signal for this worker is on its way.
        if (HasUnstartedJobs() && TakeSleeper()) continue;
        m_Wake.WaitForSignal();
    }
}

static std::unique_ptr<JobScheduler> s_Scheduler;

void CreateJobScheduler() {
    constexpr int kMostWorkers = 128;
    int processors = int(std::thread::hardware_concurrency());
    s_Scheduler = std::make_unique<JobScheduler>(std::clamp(processors - 1, 0, kMostWorkers));
}
void DestroyJobScheduler() { s_Scheduler.reset(); }
JobScheduler* GetJobScheduler() { return s_Scheduler.get(); }
