/*
 * Checks that the jobs of a group have run and stored their results once WaitForGroup returns,
 * also with nested groups and several submitting threads. A group is begun with the number of jobs
 * it expects, filled with SubmitJob and closed by one wait, after which its ID can be given out
 * again. RunGroup makes this whole round and returns a sum that is easy to predict. Misuse shows
 * in the reports, which TakeReports also clears.
 */
#include "Runtime/Threads/JobScheduler.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Core/Time.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>
#include <numeric>

using testing::ElementsAre;

static void* Twice(void* number) { return reinterpret_cast<void*>(uintptr_t(number) * 2); }

/// Runs `count` jobs that double the numbers from 0 on. Returns the sum of their results.
static uintptr_t RunGroup(JobScheduler& jobs, int count) {
    // Sized in advance, since the jobs write through pointers to its elements and a growing vector
    // would move them.
    std::vector<void*> results(size_t(count), nullptr);
    int group = jobs.BeginGroup(count);
    for (int i = 0; i < count; i++)
        EXPECT_TRUE(jobs.SubmitJob(group, Twice, reinterpret_cast<void*>(intptr_t(i)), &results[i]));
    jobs.WaitForGroup(group);
    // Twice the sum of 0 to count - 1 is count * (count - 1), for instance 9900 for 100 jobs.
    return std::accumulate(results.begin(), results.end(), uintptr_t(0),
                           [](uintptr_t sum, void* result) { return sum + uintptr_t(result); });
}

// The parameter is the number of workers. With 0, the calling threads have to run the jobs
// themselves.
struct JobSchedulerTest : testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Workers, JobSchedulerTest, testing::Values(0, 1, 3));

TEST_P(JobSchedulerTest, EveryResultIsThereWhenTheGroupHasFinished) {
    JobScheduler jobs(GetParam());
    for (int round = 0; round < 300; round++)
        for (int count : {0, 1, 2, 100, 1000}) ASSERT_EQ(RunGroup(jobs, count), uintptr_t(count) * (count - 1));
}

TEST_P(JobSchedulerTest, JobsMayRunGroupsOfTheirOwn) {
    JobScheduler jobs(GetParam());
    // At most 12 groups are open at once: this one, one for each of its ten jobs and the one
    // below. That stays under the limit of 16.
    int outer = jobs.BeginGroup(10);
    std::vector<void*> sums(10);
    for (void*& sum : sums)
        jobs.SubmitJob(
            outer, [](void* jobs) { return reinterpret_cast<void*>(RunGroup(*static_cast<JobScheduler*>(jobs), 50)); },
            &jobs, &sum);
    EXPECT_EQ(RunGroup(jobs, 50), 2450u); // while the outer group is open
    jobs.WaitForGroup(outer);
    EXPECT_THAT(sums, testing::Each(reinterpret_cast<void*>(2450)));
}

TEST_P(JobSchedulerTest, ManyThreadsSubmit) {
    JobScheduler jobs(GetParam());
    // Declared after the scheduler and so destroyed before it. The test relies on the destructors
    // to wait for the threads.
    Thread threads[4];
    for (Thread& thread : threads)
        thread.Run(
            [](void* jobs) -> void* {
                for (int i = 0; i < 500; i++) EXPECT_EQ(RunGroup(*static_cast<JobScheduler*>(jobs), 20), 380u);
                return nullptr;
            },
            &jobs);
}

TEST(JobScheduler, TheWaitingThreadRunsWhatWorkersHaveNotStarted) {
    struct Shared {
        Semaphore started, release;
        ThreadID ranOn = 0;
    } shared;
    JobScheduler jobs(1);
    int group = jobs.BeginGroup(3);
    auto block = [](void* data) -> void* {
        static_cast<Shared*>(data)->started.Signal();
        static_cast<Shared*>(data)->release.WaitForSignal();
        return nullptr;
    };
    auto note = [](void* data) -> void* {
        static_cast<Shared*>(data)->ranOn = CurrentThreadID();
        return nullptr;
    };
    auto release = [](void* data) -> void* {
        static_cast<Shared*>(data)->release.Signal();
        return nullptr;
    };
    // Has to occupy the worker before the wait below begins. Otherwise the waiting thread could
    // take this job itself and leave the next one to the worker.
    jobs.SubmitJob(group, block, &shared);
    shared.started.WaitForSignal(); // the only worker is busy
    // Submitted before the release, because the worker is free after that and could take this job.
    jobs.SubmitJob(group, note, &shared);
    jobs.SubmitJob(group, release, &shared);
    jobs.WaitForGroup(group);
    EXPECT_EQ(shared.ranOn, CurrentThreadID());
}

TEST(JobScheduler, GroupsAreLimitedAndChecked) {
    JobScheduler jobs(1);
    std::vector<int> groups;
    for (int i = 0; i < 16; i++) groups.push_back(jobs.BeginGroup(1));
    EXPECT_EQ(jobs.BeginGroup(1), -1);
    EXPECT_THAT(TakeReports(), ElementsAre("JobScheduler: too many job groups"));
    // The wait ends although the announced job was never submitted, and it frees the ID for the
    // next group.
    jobs.WaitForGroup(groups[3]);
    EXPECT_EQ(jobs.BeginGroup(1), groups[3]);

    jobs.WaitForGroup(-1);
    jobs.WaitForGroup(16);
    EXPECT_FALSE(jobs.SubmitJob(16, Twice, nullptr));
    for (int group : groups) jobs.WaitForGroup(group);
    jobs.WaitForGroup(groups[0]); // its only wait is over
    EXPECT_THAT(TakeReports(), testing::AllOf(testing::SizeIs(4), testing::Each("Invalid job group ID")));
}

TEST(JobScheduler, JobsBeyondTheAnnouncedNumberStillRun) {
    JobScheduler jobs(1);
    int group = jobs.BeginGroup(1);
    std::vector<void*> results(300);
    for (void*& result : results) EXPECT_TRUE(jobs.SubmitJob(group, Twice, reinterpret_cast<void*>(1), &result));
    jobs.WaitForGroup(group);
    EXPECT_THAT(results, testing::Each(reinterpret_cast<void*>(2)));
    // The first 256 jobs give no report. The other 44 give one each and still run.
    EXPECT_EQ(TakeReports().size(), 300u - 256u);
}

TEST(JobScheduler, NoGroupAllocatesAtItsFirstUse) {
    constexpr int kGroups = 4;
    JobScheduler jobs(1, kGroups);
    int groups[kGroups];
    // Counted after the constructor, which may allocate, and compared before the waits.
    const long before = CountAllocations();
    for (int& group : groups) group = jobs.BeginGroup(1);
    EXPECT_EQ(CountAllocations(), before);
    for (const int group : groups) jobs.WaitForGroup(group);
}

TEST(JobScheduler, TheProcessHasOneScheduler) {
    EXPECT_EQ(GetJobScheduler(), nullptr);
    CreateJobScheduler();
    EXPECT_EQ(RunGroup(*GetJobScheduler(), 10), 90u);
    DestroyJobScheduler();
    EXPECT_EQ(GetJobScheduler(), nullptr);
}
