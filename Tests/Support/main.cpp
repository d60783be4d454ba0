#include "Runtime/Core/Memory.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

int main(int argc, char** argv) {
    InitializeMainThreadMemory();
    testing::InitGoogleMock(&argc, argv);
    ObserveReports();
    const int result = RUN_ALL_TESTS();
    ShutdownMainThreadMemory();
    return result;
}

/// The software driver leaks a small buffer while the island is drawn through the Metal layer. OpenGL objects that we
/// leak would be missed anyway, as their context still reaches them; Tests/Soak counts those.
extern "C" const char* __lsan_default_suppressions() { return "leak:swrast_dri.so"; }

/// The sanitizer mistakes some thread-local blocks of the driver for others, by their address, and then crashes in its
/// search for leaks. It finds them without this interception, too, as the dynamic linker allocated them.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }
