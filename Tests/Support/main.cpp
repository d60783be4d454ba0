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
