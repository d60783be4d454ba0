#include "Runtime/Core/Memory.h"
#include "Runtime/Core/Memory/MemoryManager.h"
#include <benchmark/benchmark.h>
#include <cmath>
#include <cstdlib>
#include <random>

namespace {

struct System {
    static void* Allocate(size_t size) { return malloc(size); }
    static void Free(void* memory) { free(memory); }
};
template <MemLabel label> struct Label {
    static void* Allocate(size_t size) { return LabeledMalloc(size, 16, label); }
    static void Free(void* memory) { LabeledFree(memory, label); }
};
using Default = Label<MemLabel::Default>;
using Temp = Label<MemLabel::TempAlloc>;
struct New {
    static void* Allocate(size_t size) { return operator new(size); }
    static void Free(void* memory) { operator delete(memory); }
};

template <class T> void OneBlock(benchmark::State& state) {
    const size_t size = size_t(state.range(0));
    for (auto _ : state) {
        void* block = T::Allocate(size);
        benchmark::DoNotOptimize(block);
        T::Free(block);
    }
}
BENCHMARK(OneBlock<System>)->Arg(16)->Arg(64)->Arg(256)->Arg(4096)->Arg(40000);
BENCHMARK(OneBlock<Default>)->Arg(16)->Arg(64)->Arg(256)->Arg(4096)->Arg(40000);
BENCHMARK(OneBlock<New>)->Arg(16)->Arg(64)->Arg(256)->Arg(4096)->Arg(40000);
BENCHMARK(OneBlock<Temp>)->Arg(16)->Arg(64)->Arg(256)->Arg(4096)->Arg(40000);

template <class T> void MixedSizes(benchmark::State& state) {
    std::mt19937 r(state.thread_index()); std::vector<void*> v(4096); std::vector<std::pair<uint16_t,uint32_t>> ops(65536); for(auto&o:ops)o={uint16_t(r()%4096),uint32_t(std::exp2(4+(r()%1000)/1000.0*(std::log2(state.range(0))-4)))}; size_t i=0; for(auto _:state){ auto&o=ops[i++&65535]; T::Free(v[o.first]); v[o.first]=T::Allocate(o.second); *(char*)v[o.first]=1;} for(auto p:v)T::Free(p);
}
BENCHMARK(MixedSizes<System>)->Arg(512)->Arg(65536)->Threads(1)->Threads(8)->UseRealTime();
BENCHMARK(MixedSizes<Default>)->Arg(512)->Arg(65536)->Threads(1)->Threads(8)->UseRealTime();
BENCHMARK(MixedSizes<New>)->Arg(512)->Arg(65536)->Threads(1)->Threads(8)->UseRealTime();
} // namespace
namespace {
template <class V> void OneVector(benchmark::State& state) {
    for (auto _ : state) {
        V v(size_t(state.range(0)));
        benchmark::DoNotOptimize(v.data());
    }
}
BENCHMARK(OneVector<std::vector<int*>>)->Arg(16)->Arg(256);
BENCHMARK(OneVector<Vector<int*>>)->Arg(16)->Arg(256);
BENCHMARK(OneVector<TempVector<int*>>)->Arg(16)->Arg(256);
template <class V> void PushBack(benchmark::State& state) {
    for (auto _ : state) {
        V v;
        for (int i=0;i<state.range(0);++i) v.push_back(nullptr);
        benchmark::DoNotOptimize(v.data());
    }
}
BENCHMARK(PushBack<std::vector<int*>>)->Arg(16)->Arg(256);
BENCHMARK(PushBack<Vector<int*>>)->Arg(16)->Arg(256);
BENCHMARK(PushBack<TempVector<int*>>)->Arg(16)->Arg(256);
}
