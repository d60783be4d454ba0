/*
 * Measures how fast serialized data turns back into arrays and objects, compared with doing the
 * same by hand. The array benchmarks write one large array through a StreamWriteTransfer and read
 * it back from memory or from a file, with a plain copy as the baseline. The object benchmark
 * stores many small objects in a serialized file, then reads and registers them, with direct
 * creation as the baseline. Files are written before the comparison starts and deleted after it,
 * so neither is part of the compared work.
 */
#include "Benchmarks/Objects/Ratio.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Serialize/File/SerializedFile.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Serialize/Stream/FileCacherRead.h"
#include "Runtime/Transfer/Transfer.h"
#include <cstring>

// 16,777,216 numbers of four bytes each, or 67,108,864 bytes.
static constexpr size_t kNumbers = 16 << 20;

static SerializedBytes StoreNumbers() {
    std::vector<uint32_t> numbers(kNumbers, 7);
    SerializedBytes bytes;
    MemoryCacheWriter cache(bytes);
    StreamWriteTransfer transfer(cache);
    transfer.Transfer(numbers, "numbers");
    // Has to come before the bytes are returned, as it ends the writing into them.
    transfer.FinishWriting();
    return bytes;
}

// Each call makes a new transfer over the range from 0 to the end, so one cache can be read again
// and again.
static void ReadNumbers(CacheReaderBase& cache, std::vector<uint32_t>& numbers) {
    StreamReadTransfer transfer(cache, 0, cache.GetFileSize());
    transfer.Transfer(numbers, "numbers");
    benchmark::DoNotOptimize(numbers.data());
}

/// Reads 64 MB of numbers; the baseline copies them with memcpy. Into new memory, or into an existing array.
static void CompareWithMemcpy(benchmark::State& state, CacheReaderBase& cache, const SerializedBytes& bytes) {
    std::vector<uint32_t> numbers, copy;
    const bool isNew = state.range(0);
    // With argument 0 both arrays get their full size here, so the compared work doesn't have to
    // grow them.
    if (!isNew) numbers.resize(kNumbers), copy.resize(kNumbers);
    CompareWith(
        state, [&] { ReadNumbers(cache, numbers); },
        [&] {
            // The numbers start at byte 4, behind the four bytes that the transfer stores ahead of
            // the elements.
            const auto* from = reinterpret_cast<const uint32_t*>(bytes.data() + 4);
            // Constructing from the range writes the memory once. A resize followed by memcpy
            // would fill it with zeros first.
            if (isNew)
                copy = std::vector<uint32_t>(from, from + kNumbers);
            else
                memcpy(copy.data(), from, kNumbers * 4);
            benchmark::DoNotOptimize(copy.data());
        },
        [&] {
            if (isNew) numbers = {}, copy = {};
        });
    state.SetBytesProcessed(state.iterations() * int64_t(kNumbers) * 4);
}

static void ReadArrayFromMemory(benchmark::State& state) {
    const SerializedBytes bytes = StoreNumbers();
    // Reads from `bytes`, which therefore has to outlive the cache.
    MemoryCacheReader cache(bytes);
    CompareWithMemcpy(state, cache, bytes);
}
BENCHMARK(ReadArrayFromMemory)->ArgName("new")->Arg(0)->Arg(1)->UseManualTime()->Unit(benchmark::kMillisecond);

static void ReadArrayFromFile(benchmark::State& state) {
    const SerializedBytes bytes = StoreNumbers();
    // ReadSmallObjects uses the same path. Each of the two writes its own content before it opens
    // the file.
    const std::string path = "/tmp/ulmar-transfer-benchmark";
    WriteBytesToFile(bytes.data(), bytes.size(), path);
    FileCacherRead cache(path, 7168, 2);
    CompareWithMemcpy(state, cache, bytes);
    DeleteFileOrDirectory(path);
}
BENCHMARK(ReadArrayFromFile)->ArgName("new")->Arg(0)->Arg(1)->UseManualTime()->Unit(benchmark::kMillisecond);

// ---- small objects

class Small : public Object {
    ENGINE_CLASS(Small, Object, 1000)
public:
    Vector3f m_Position, m_Direction;
    float m_Weight = 0;
    int m_Kind = 0;
    bool m_IsOn = false;
    PPtr<Small> m_Next;
};
// One template serves reading and writing, so the order of the calls is the layout of the stored
// data. Moving a line changes both sides together.
template <class Kind> void Small::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Position, "m_Position");
    transfer.Transfer(m_Direction, "m_Direction");
    transfer.Transfer(m_Weight, "m_Weight");
    transfer.Transfer(m_Kind, "m_Kind");
    transfer.Transfer(m_IsOn, "m_IsOn");
    // The bool leaves the position unaligned, so padding follows it before m_Next. Reader and
    // writer must both do this, or m_Next would be read from the wrong place.
    transfer.Align();
    transfer.Transfer(m_Next, "m_Next");
}
IMPLEMENT_TRANSFER(Small)

/// Reads 100,000 objects from a file on disk and registers them; the baseline creates the same objects and sets their
/// fields.
static void ReadSmallObjects(benchmark::State& state) {
    // Resolves references while reading: path ID 5 becomes instance ID 10. The loop below numbers
    // the objects by the same rule, as path ID i + 1 gets instance ID 2 * i + 2. The opposite
    // direction is left empty.
    struct References final : FileReferences {
        InstanceID FileAndPathIDToInstanceID(int32_t, int32_t pathID) override { return 2 * pathID; }
        void InstanceIDToFileAndPathID(InstanceID, int32_t&, int32_t&) override {}
    } references;
    // Has to exist before the first CreateObject, since it registers the class Small.
    ObjectModel model({RegisterObjects, ClassRegistry::AddClass<Small>});
    constexpr int kCount = 100'000;
    std::vector<Object*> read(kCount), made(kCount);
    for (Object*& object : made) object = CreateObject<Small>();
    const SerializedBytes bytes = WriteSerializedFile(made);
    const std::string path = "/tmp/ulmar-transfer-benchmark";
    WriteBytesToFile(bytes.data(), bytes.size(), path);
    SerializedFile file;
    file.OpenFile(path, {}, 7168, 2);
    // Kills the objects one by one, then calls Free once for the whole batch.
    auto free = [](std::vector<Object*>& objects) {
        for (Object* object : objects) ObjectAccess::Kill(*object);
        ObjectAccess::Free();
    };
    // The file already holds their data. The baseline later fills `made` with new objects.
    free(made);
    CompareWith(
        state,
        [&] {
            for (int i = 0; i < kCount; ++i)
                read[size_t(i)] = file.ReadObjectData(i + 1, 2 * i + 2, false, kOnLoadingThread, references);
            ObjectAccess::Register(read);
        },
        [&] {
            for (int i = 0; i < kCount; ++i) {
                Small* small = CreateObjectAsleep<Small>();
                small->m_Position = small->m_Direction = {1, 2, 3};
                small->m_Weight = 1;
                small->m_Kind = i;
                small->m_IsOn = true;
                small->m_Next.SetInstanceID(i);
                made[size_t(i)] = small;
            }
        },
        [&] {
            // Both lists hold live objects at this point, one from each side of the comparison.
            // Freeing them here keeps the objects of one round from piling up in the next.
            free(read);
            free(made);
        });
    DeleteFileOrDirectory(path);
}
BENCHMARK(ReadSmallObjects)->UseManualTime()->Unit(benchmark::kMillisecond);
