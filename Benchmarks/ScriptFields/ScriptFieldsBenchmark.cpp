// The cost of storing script fields, against an engine structure with the same fields, and for arrays against a copy.
#include "Benchmarks/Objects/Ratio.h"
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Serialize/Script/ScriptFields.h"
#include "Runtime/Transfer/MemoryCache.h"
#include "ScriptApi/Math/Quaternion.h"
#include "ScriptCore/Type.h"

using Script::Description;

namespace {
class Monster : public Script::ScriptObject {
public:
    // Registers each field by name, in the order in which NativeMonster::Transfer visits its own.
    // ReadMonster depends on that: it writes the bytes from a Monster and then reads them into a
    // NativeMonster too, so a field added, removed or moved here needs the same change there.
    static void Describe(Description<Monster>& type) {
        type.Class<ScriptObject>("Bench.Monster");
        type.Field("health", &Monster::health);
        type.Field("isAngry", &Monster::isAngry);
        type.Field("speed", &Monster::speed);
        type.Field("home", &Monster::home);
        type.Field("facing", &Monster::facing);
        type.Field("weight", &Monster::weight);
        type.Field("level", &Monster::level);
        type.Field("name", &Monster::name);
        type.Field("path", &Monster::path);
    }
    int32_t health = 1;
    bool isAngry = true;
    float speed = 2;
    UlmarEngine::Vector3 home;
    UlmarEngine::Quaternion facing;
    double weight = 3;
    int32_t level = 4;
    Script::String name = "a monster";
    Script::List<float> path = {1, 2, 3, 4};
};
// Holds the same fields as Monster with the same starting values, so that both sides move the same
// amount of data, including the text and the four floats of the path.
struct NativeMonster {
    int32_t health = 1;
    bool isAngry = true;
    float speed = 2;
    Vector3f home;
    Quaternionf facing;
    double weight = 3;
    int32_t level = 4;
    std::string name = "a monster";
    std::vector<float> path = {1, 2, 3, 4};
    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(health, "health");
        t.Transfer(isAngry, "isAngry");
        // The integer and the bool before this take five bytes, so the stream is padded here
        // before the float is read or written.
        t.Align();
        t.Transfer(speed, "speed");
        t.Transfer(home, "home");
        t.Transfer(facing, "facing");
        t.Transfer(weight, "weight");
        t.Transfer(level, "level");
        t.Transfer(name, "name");
        t.Transfer(path, "path");
    }
};

// Has a single array field, so that the time of ReadArray is almost wholly that of the array's
// elements.
class Wave : public Script::ScriptObject {
public:
    static void Describe(Description<Wave>& type) {
        type.Class<ScriptObject>("Bench.Wave");
        type.Field("samples", &Wave::samples);
    }
    Script::Array<float> samples;
};

// The cache and the transfer live only for the call of `read`, which starts at offset 0 on each
// repeat. So the cost of setting them up counts on both sides of a comparison.
template <class F> void WithReader(const SerializedBytes& bytes, F read) {
    MemoryCacheReader cache(bytes);
    StreamReadTransfer transfer(cache, 0, bytes.size());
    read(transfer);
}
// Finishes the transfer after `write` returns, so the callbacks passed in must not do so
// themselves.
template <class F> void WithWriter(SerializedBytes& bytes, F write) {
    MemoryCacheWriter cache(bytes);
    StreamWriteTransfer transfer(cache);
    write(transfer);
    transfer.FinishWriting();
}

constexpr int kCount = 10000;
// Returns a loop that holds its own copy of `function`. The lambdas passed in capture by
// reference, so the copy still works on the locals of the benchmark, which have to outlive the
// loop. The captured copy is const, which rules out mutable lambdas.
template <class F> auto Repeat(int count, F function) {
    return [=] {
        for (int i = 0; i < count; ++i) function();
    };
}

void WriteMonster(benchmark::State& state) { // mark: at most twice the engine structure
    // Built once, outside the measured loops, so that only the transfer of the fields is compared.
    const SerializationCommandCache commands(Script::TypeOf<Monster>());
    Monster monster;
    NativeMonster native;
    SerializedBytes bytes;
    auto write = [&] {
        WithWriter(bytes, [&](auto& transfer) { WriteScriptInstanceFields(transfer, monster, commands); });
    };
    auto writeNative = [&] { WithWriter(bytes, [&](auto& transfer) { native.Transfer(transfer); }); };
    CompareWith(state, Repeat(kCount, write), Repeat(kCount, writeNative));
}
void ReadMonster(benchmark::State& state) { // mark: at most 3 times the engine structure
    const SerializationCommandCache commands(Script::TypeOf<Monster>());
    Monster monster;
    NativeMonster native;
    SerializedBytes bytes;
    // Both readers get these bytes, written once from the script object. The native structure can
    // read them only as long as its layout in the stream is the same.
    WithWriter(bytes, [&](auto& transfer) { WriteScriptInstanceFields(transfer, monster, commands); });
    auto read = [&] {
        WithReader(bytes, [&](auto& transfer) { ReadScriptInstanceFields(transfer, monster, commands); });
    };
    auto readNative = [&] { WithReader(bytes, [&](auto& transfer) { native.Transfer(transfer); }); };
    CompareWith(state, Repeat(kCount, read), Repeat(kCount, readNative));
}
void ReadArray(benchmark::State& state) { // mark: at most twice a copy, both into new memory
    const SerializationCommandCache commands(Script::TypeOf<Wave>());
    Wave source;
    source.samples.resize(size_t(state.range(0)));
    SerializedBytes bytes;
    WithWriter(bytes, [&](auto& transfer) { WriteScriptInstanceFields(transfer, source, commands); });
    auto read = [&] {
        // A new object for each read, so that the array has to get its memory every time, as the
        // vector of the copy does.
        Wave wave;
        WithReader(bytes, [&](auto& transfer) { ReadScriptInstanceFields(transfer, wave, commands); });
    };
    auto copy = [&] {
        std::vector<float> copied = source.samples;
        benchmark::DoNotOptimize(copied.data());
    };
    // Keeps the work per round the same for both sizes: 100 reads of 100,000 floats or one read of
    // 10,000,000. A size above 10,000,000 would give a count of zero and measure nothing.
    const int count = int(10'000'000 / state.range(0));
    CompareWith(state, Repeat(count, read), Repeat(count, copy));
}
} // namespace

BENCHMARK(WriteMonster)->UseManualTime();
BENCHMARK(ReadMonster)->UseManualTime();
BENCHMARK(ReadArray)->Arg(100'000)->Arg(10'000'000)->UseManualTime();
