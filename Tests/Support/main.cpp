#include "Runtime/Core/Memory.h"
#include <gmock/gmock.h>

void ObserveReports();

int main(int argc, char** argv) {
    InitializeMainThreadMemory();
    testing::InitGoogleMock(&argc, argv);
    ObserveReports();
    const int result = RUN_ALL_TESTS();
    ShutdownMainThreadMemory();
    return result;
}

/// The software driver loses a small buffer of its own while the island is drawn through the Metal layer. OpenGL
/// objects that we forget stay reachable in their context anyway; Tests/Soak counts those.
extern "C" const char* __lsan_default_suppressions() { return "leak:swrast_dri.so"; }
