// What every fuzz program does before its first input. With "--seeds FOLDER" it writes its seeds there and ends.
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Log/Console.h"
#include "Runtime/Core/ThreadID.h"
#include "Tests/Fuzz/Fuzz.h"
#include <sanitizer/lsan_interface.h>
#include <unistd.h>

static bool WriteSeeds(const std::string& folder) {
    int number = 0;
    for (const FuzzSeed& seed : MakeFuzzSeeds())
        if (!WriteBytesToFile(seed.data(), seed.size(), folder + "/seed" + std::to_string(number++))) return false;
    return number > 0;
}

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    RecordMainThreadID();
    if (*argc == 3 && std::string_view((*argv)[1]) == "--seeds") _exit(!WriteSeeds((*argv)[2]));
    SetConsoleLogHook([](ConsoleLine, const char*, va_list) { return 0; });
    return 0;
}

/// The linker sends `exit` here. A target's engine lives until then, and can't end once the statics and thread-locals
/// that it uses are gone; so nothing is destroyed.
extern "C" [[noreturn]] void __wrap_exit(int status) {
    fflush(nullptr);
    __lsan_do_leak_check();
    _Exit(status);
}
