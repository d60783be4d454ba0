#pragma once
#include <cstddef>
#include <cstdint>
#include <vector>

// A fuzz target is a file of this folder that defines these two functions. `./test fuzz [SECONDS [Name]]` builds each
// with coverage guidance and the sanitizers, and runs it from its seeds. Reports are expected and not printed; a
// target fails by crashing, hanging, leaking or calling abort.

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size);

/// Returns valid inputs, made by the project's own writers. Called in a process of its own.
using FuzzSeed = std::vector<uint8_t>;
std::vector<FuzzSeed> MakeFuzzSeeds();

template <class Bytes> FuzzSeed ToSeed(const Bytes& bytes) { return FuzzSeed(bytes.begin(), bytes.end()); }
