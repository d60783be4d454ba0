#include <gmock/gmock.h>

void ObserveReports();

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    ObserveReports();
    return RUN_ALL_TESTS();
}
