/*
 * Times the save system: replacing one tag in a file, loading all tags, and encrypting a buffer.
 * SaveTags prepares the files for the first two, inside a SaveWorld that lives as long as the
 * benchmark. Saving and encrypting are compared with the plain file or OpenSSL calls that do
 * similar work, while loading reports its throughput in tags.
 */
#include "Benchmarks/Objects/Ratio.h"
#include "SaveKit/Security/PelvaneSecurity.h"
#include "ScriptCore/File.h"
#include "Tests/Support/SaveWorld.h"
#include <openssl/evp.h>

using namespace UlmarEngine;
using namespace UlmarEngine::SaveKit;

static void SaveTags(int64_t count) {
    // All tags go through one writer and are saved once at the end, so preparing the file doesn't
    // rewrite it for each tag.
    KS9Writer writer = KS9Writer::Create("a");
    for (int64_t i = 0; i < count; ++i) writer.Write(Vector3(1, 2, 3), "boat" + std::to_string(i));
    writer.Save();
}

/// Compared with the safe replacement of a file of that size, which waits for the disk as well.
static void SaveOneTagOfAThousand(benchmark::State& state) {
    const SaveWorld world;
    SaveTags(1000);
    const Bytes bytes = KS9::LoadRaw("a");
    // The tag already exists, as the names run from boat0 to boat999, so the file keeps its number
    // of tags from one iteration to the next.
    CompareWith(
        state, [] { KS9::Save(Vector3(), "a?tag=boat500"); }, [&] { File::Replace(world.folder + "/b", bytes); });
}
BENCHMARK(SaveOneTagOfAThousand)->UseManualTime()->Iterations(200)->Unit(benchmark::kMicrosecond);

static void LoadAllTags(benchmark::State& state) {
    const SaveWorld world;
    SaveTags(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(KS9::LoadAll("a"));
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(LoadAllTags)->Arg(1000)->Arg(100'000)->Iterations(10)->Unit(benchmark::kMicrosecond);

static void Encrypt(benchmark::State& state) {
    const Bytes data(size_t(state.range(0)));
    const PelvaneSecurity::AESEncryptor encryptor("ahoy", AESBits::BITS128);
    const auto bare = [&] {
        // One derivation fills both halves: the first 16 bytes serve as the key of AES-128 and the
        // last 16 as the initialisation vector.
        uint8_t secret[32];
        PKCS5_PBKDF2_HMAC_SHA1("ahoy", 4, encryptor.Salt.data(), encryptor.Salt.Count(), 50, sizeof secret, secret);
        // CBC padding adds 1 to 16 bytes, so 100 bytes become 112 and a full block is added when
        // the size is a multiple of 16.
        const std::unique_ptr<uint8_t[]> output(new uint8_t[data.size() + 16]);
        EVP_CIPHER_CTX* context = EVP_CIPHER_CTX_new();
        int length;
        EVP_EncryptInit_ex(context, EVP_aes_128_cbc(), nullptr, secret, secret + 16);
        EVP_EncryptUpdate(context, output.get(), &length, data.data(), data.Count());
        // The last block goes behind what the update wrote; the old length is used for the address
        // before the call overwrites it.
        EVP_EncryptFinal_ex(context, output.get() + length, &length);
        EVP_CIPHER_CTX_free(context);
    };
    CompareWith(
        state, [&] { benchmark::DoNotOptimize(encryptor.Encrypt(data)); }, bare);
}
BENCHMARK(Encrypt)->Arg(100)->Arg(1 << 20)->UseManualTime()->Iterations(200)->Unit(benchmark::kMicrosecond);
