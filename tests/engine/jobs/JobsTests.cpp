/*
 * Runs parallel loops over arrays and counters and checks that the indexes were visited exactly
 * once. The fixture sets the number of workers before the test body, so the parameterised tests
 * also run with no worker at all. Jobs write through spans or references into locals of the test,
 * which therefore have to outlive the job. The last test needs no jobs and watches how a list
 * keeps its storage.
 */
#include "engine/jobs/Jobs.h"
#include "engine/jobs/NativeArray.h"
#include "engine/jobs/NativeList.h"

#include <gtest/gtest.h>
#include <span>
#include <stdexcept>
#include <thread>
#include <vector>

using namespace Engine;

namespace {

// Each test with workers and without.
struct JobsTests : testing::TestWithParam<int> {
    // The number of workers is set for the whole program and not put back afterwards, so a test
    // that depends on it has to set it itself.
    JobsTests() { Jobs::SetWorkers(GetParam()); }
};
INSTANTIATE_TEST_SUITE_P(Workers, JobsTests, testing::Values(0, 1, 3));

void Check(const NativeArray<int>& numbers) {
    for (size_t i = 0; i < numbers.size(); ++i) ASSERT_EQ(numbers[i], static_cast<int>(i) + 1) << i;
}

} // namespace

TEST_P(JobsTests, EveryElementOnce) {
    // A batch of 0 and one far larger than the count are both allowed. Two batches of
    // 2'000'000'000 together no longer fit an int.
    for (const int count : {0, 1, 7, 1000})
        for (const int batch : {0, 1, 3, 999, 2'000'000'000}) {
            const NativeArray<int> numbers(static_cast<size_t>(count));
            // Adding instead of assigning shows a second visit: element 4 would hold 10 rather
            // than 5. It also needs the array to start at zero.
            JobHandle job = Jobs::ParallelFor(count, batch, [all = std::span(numbers)](int i) { all[i] += i + 1; });
            job.Complete();
            EXPECT_TRUE(job.IsCompleted());
            Check(numbers);
        }
}

TEST_P(JobsTests, ManyAtOnceWithoutWaiting) {
    constexpr size_t jobs = 200, size = 500;
    std::vector<NativeArray<int>> arrays;
    std::vector<JobHandle> handles;
    for (size_t i = 0; i < jobs; ++i) {
        arrays.emplace_back(size);
        // The vector may move its arrays while earlier jobs still run, so a moved NativeArray has
        // to keep its elements where they are.
        handles.push_back(Jobs::ParallelFor(size, 16, [all = std::span(arrays.back())](int i) { all[i] += i + 1; }));
    }
    while (!std::ranges::all_of(handles, &JobHandle::IsCompleted)) std::this_thread::yield();
    for (const auto& numbers : arrays) Check(numbers);
}

TEST_P(JobsTests, JobsMayStartJobs) {
    std::atomic<int> sum = 0;
    Jobs::ParallelFor(20, 1, [&sum](int) { Jobs::ParallelFor(50, 5, [&sum](int i) { sum += i; }).Complete(); }).Complete();
    // 0 to 49 add up to 49 * 25 = 1225, and twenty outer calls make 24500.
    EXPECT_EQ(sum, 20 * 49 * 25);
}

TEST_P(JobsTests, AnErrorReachesWhoeverCompletes) {
    std::atomic<int> calls = 0;
    JobHandle job = Jobs::ParallelFor(100, 1, [&calls](int i) {
        ++calls;
        if (i % 10 == 3) throw std::runtime_error("no box");
    });
    EXPECT_THROW(job.Complete(), std::runtime_error);
    // Ten of the calls throw, at 3, 13 and so on up to 93, yet the other indexes still run.
    EXPECT_EQ(calls, 100);
}

TEST(Jobs, DismissedWorkersFinishWhatHasBegun) {
    Jobs::SetWorkers(2);
    std::atomic<int> calls = 0;
    const JobHandle job = Jobs::ParallelFor(1000, 1, [&calls](int) { ++calls; });
    // This may return only when the job is done, for nobody calls Complete here.
    Jobs::SetWorkers(0);
    EXPECT_TRUE(job.IsCompleted());
    EXPECT_EQ(calls, 1000);
    EXPECT_TRUE(JobHandle().IsCompleted());
}

TEST(NativeList, GrowsAndKeepsItsStorage) {
    NativeList<int> list;
    list.Add(7);
    // The added value comes from the list itself, so it has to survive the moment when growing
    // replaces the storage.
    for (int i = 1; i < 1000; ++i) list.Add(list[0]);
    EXPECT_EQ(std::ranges::count(list, 7), 1000);
    const int* storage = list.data();
    list.Clear();
    list.Add(8);
    EXPECT_EQ(list.size(), 1u);
    EXPECT_EQ(list.data(), storage);
}
