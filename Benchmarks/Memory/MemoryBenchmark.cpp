/*
 * Times the same allocation work on malloc and on a second allocator, and reports the median of
 * their time ratios. Small structs with static Allocate and Free functions stand for the
 * allocators, so a workload is a template over one of them and both sides run identical code. A
 * benchmark builds its workload once for each side and hands the pair to Compare, which runs them
 * back to back in every iteration. The workloads cover random sizes among live blocks, single
 * blocks, scratch arrays, and vectors that grow or start at full size.
 */
#include "Runtime/Core/Memory.h"
#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <random>

// Each benchmark runs the same work on malloc and on the engine's memory in turn. "vs malloc" is the engine's time
// divided by malloc's: below 1, the engine is faster.

namespace {
struct Malloc {
    static void* Allocate(size_t size) { return malloc(size); }
    static void Free(void* memory) { free(memory); }
    template <class T> using Vector = std::vector<T>;
};
template <MemLabel label> struct Labels {
    // The alignment is 16 whatever the size, which is also what malloc gives on common 64-bit
    // platforms.
    static void* Allocate(size_t size) { return LabeledMalloc(size, 16, label); }
    static void Free(void* memory) { LabeledFree(memory, label); }
    template <class T> using Vector = Vector<T, label>;
};
using Default = Labels<MemLabel::Default>;
using Temp = Labels<MemLabel::TempAlloc>;
// Without a Vector alias this fits the block workloads, but a vector workload would not compile
// with it.
struct New {
    static void* Allocate(size_t size) { return operator new(size); }
    static void Free(void* memory) { operator delete(memory); }
};

// Takes the work by reference, so its state, such as the live blocks of Mixed, carries over from
// one run to the next.
template <class Work> double Time(Work& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// The workloads arrive fully set up, so their construction is not timed. The engine's time alone
// becomes the iteration time.
template <class Theirs, class Ours> void Compare(benchmark::State& state, Theirs theirs, Ours ours) {
    std::vector<double> shares;
    for (auto _ : state) {
        const double system = Time(theirs), engine = Time(ours);
        shares.push_back(engine / system);
        state.SetIterationTime(engine);
    }
    // Puts the median in the middle without sorting the rest: of 5 shares, index 5 / 2 = 2 has two
    // on either side. A few disturbed iterations hardly move it.
    std::ranges::nth_element(shares, shares.begin() + long(shares.size() / 2));
    // Counters are summed over the threads, so 8 threads with a share of 0.5 would show 4 without
    // the averaging flag.
    state.counters["vs malloc"] = {shares[shares.size() / 2], benchmark::Counter::kAvgThreads};
}

/// Allocates and frees blocks of random sizes, mostly small ones, while a thousand others stay allocated.
template <class Memory> struct Mixed {
    // Draws all steps in advance, so that random numbers are not timed. Seeding with the thread's
    // index gives both sides the same steps, and each thread its own.
    explicit Mixed(const benchmark::State& state) : m_Steps(20000), m_Live(1000) {
        std::mt19937 random(unsigned(state.thread_index()));
        // Sizes are spread evenly over the powers of two from 8 up to the argument. For 500 the
        // range is log2(62.5), about 5.97, and a middle draw gives 8 * 2^2.98, about 63 bytes, so
        // half of the blocks are smaller than that.
        const double range = std::log2(double(state.range(0)) / 8);
        for (auto& [index, size] : m_Steps) {
            index = random() % m_Live.size();
            size = size_t(8 * std::exp2(range * random() / random.max()));
        }
    }
    // The destructor frees the blocks, so a copy would free them twice. Declaring the move deletes
    // the copy, and a moved-from vector is empty.
    Mixed(Mixed&&) = default;
    ~Mixed() {
        for (void* block : m_Live) Memory::Free(block);
    }
    void operator()() {
        for (auto [index, size] : m_Steps) {
            // The slots start as null, so the first step on a slot frees null, which Memory::Free
            // has to accept.
            Memory::Free(m_Live[index]);
            m_Live[index] = Memory::Allocate(size);
            *static_cast<char*>(m_Live[index]) = 1;
        }
    }
    std::vector<std::pair<size_t, size_t>> m_Steps;
    std::vector<void*> m_Live;
};
template <class Memory> void MixedSizes(benchmark::State& state) {
    Compare(state, Mixed<Malloc>(state), Mixed<Memory>(state));
}

/// Frees each block before the next is allocated, which is malloc's best case.
template <class Memory> struct Pairs {
    void operator()() {
        for (int i = 0; i < 10000; ++i) {
            void* block = Memory::Allocate(size);
            // Keeps the compiler from removing the allocation together with its free.
            benchmark::DoNotOptimize(block);
            Memory::Free(block);
        }
    }
    size_t size;
};
template <class Memory> void OneBlock(benchmark::State& state) {
    Compare(state, Pairs<Malloc>{size_t(state.range(0))}, Pairs<Memory>{size_t(state.range(0))});
}

/// A function's scratch memory: a few arrays that are freed when it returns.
template <class Memory> struct Scratch {
    void operator()() {
        for (int i = 0; i < 3000; ++i) {
            void* blocks[] = {Memory::Allocate(200), Memory::Allocate(3000), Memory::Allocate(40),
                              Memory::Allocate(9000)};
            benchmark::DoNotOptimize(blocks);
            // Frees in the reverse order of allocation, as the destructors of local arrays would.
            for (int j = 3; j >= 0; --j) Memory::Free(blocks[j]);
        }
    }
};
void ScratchArrays(benchmark::State& state) { Compare(state, Scratch<Malloc>(), Scratch<Temp>()); }

template <class Memory> struct PushBack {
    void operator()() {
        for (int i = 0; i < 1000; ++i) {
            typename Memory::template Vector<int*> vector;
            // Nothing is reserved, so the vector's growth policy is part of what is timed.
            for (int j = 0; j < count; ++j) vector.push_back(nullptr);
            benchmark::DoNotOptimize(vector.data());
        }
    }
    int count;
};
template <class Memory> void GrowingVector(benchmark::State& state) {
    Compare(state, PushBack<Malloc>{int(state.range(0))}, PushBack<Memory>{int(state.range(0))});
}

/// A vector that is constructed with its final size.
template <class Memory> struct Construct {
    void operator()() {
        for (int i = 0; i < 1000; ++i) {
            typename Memory::template Vector<int*> vector(count);
            benchmark::DoNotOptimize(vector.data());
        }
    }
    size_t count;
};
template <class Memory> void SizedVector(benchmark::State& state) {
    Compare(state, Construct<Malloc>{size_t(state.range(0))}, Construct<Memory>{size_t(state.range(0))});
}

// With manual time the library reports what Compare passes to SetIterationTime, not the whole loop
// with malloc's part in it.
BENCHMARK(OneBlock<Default>)->Arg(16)->Arg(192)->Arg(4000)->UseManualTime();
BENCHMARK(OneBlock<Temp>)->Arg(16)->Arg(192)->Arg(4000)->UseManualTime();
BENCHMARK(OneBlock<New>)->Arg(16)->Arg(192)->Arg(4000)->UseManualTime();
// Each of the 8 threads builds its own pair of workloads, so they meet in the allocator and not in
// the slots.
BENCHMARK(MixedSizes<Default>)->Arg(500)->Arg(60000)->Threads(1)->Threads(8)->UseManualTime();
BENCHMARK(MixedSizes<New>)->Arg(500)->Arg(60000)->Threads(1)->Threads(8)->UseManualTime();
BENCHMARK(ScratchArrays)->UseManualTime();
BENCHMARK(SizedVector<Default>)->Arg(4)->Arg(100)->UseManualTime();
BENCHMARK(SizedVector<Temp>)->Arg(4)->Arg(100)->UseManualTime();
BENCHMARK(GrowingVector<Default>)->Arg(4)->Arg(100)->UseManualTime();
BENCHMARK(GrowingVector<Temp>)->Arg(4)->Arg(100)->UseManualTime();
} // namespace
