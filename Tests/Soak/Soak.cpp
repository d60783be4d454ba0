#include "Tests/Soak/Soak.h"
#include "Runtime/Player/PlayerAreas.h"
#include "Samples/Levels/SampleLevels.h"
#include "Samples/Scripts/SampleScripts.h"
#include "Tests/Support/Reports.h"
#include <filesystem>
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {
const std::string s_Folder = testing::TempDir() + "ulmar-soak-" + std::to_string(getpid());

struct FolderRemover : testing::Environment {
    void TearDown() override { std::filesystem::remove_all(s_Folder); }
};
const auto* const s_Remover = testing::AddGlobalTestEnvironment(new FolderRemover);

/// Not a death test, which would hold back the child's output: a long run must show failures at once.
void RunInChild(const std::function<void()>& function) {
    const testing::TestResult& result = *testing::UnitTest::GetInstance()->current_test_info()->result();
    const int earlierFailures = result.total_part_count();
    fflush(nullptr);
    const pid_t child = fork();
    ASSERT_GE(child, 0);
    if (child == 0) {
        GetPlayerAreas().push_back(RegisterSampleScripts);
        function();
        EXPECT_THAT(TakeReports(), testing::IsEmpty());
        exit(result.total_part_count() > earlierFailures);
    }
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0) << (WIFSIGNALED(status) ? strsignal(WTERMSIG(status)) : "The child process failed.");
}
} // namespace

int ChooseLength(int brief, int full) {
    const char* setting = getenv("ULMAR_SOAK");
    return setting && setting == std::string_view("1") ? full : brief;
}

const std::string& GetPackedSample() { return s_Folder; }
std::string GetScratchFolder() { return s_Folder + "/Scratch"; }

void PlayInChild(const std::function<void()>& play) {
    if (!std::filesystem::exists(s_Folder + "/Data/mainData"))
        RunInChild([] { EXPECT_TRUE(PackGame(s_Folder + "/Data", GetSampleLevels())); });
    std::filesystem::remove_all(GetScratchFolder());
    std::filesystem::create_directory(GetScratchFolder());
    RunInChild([&] {
        for (const char* name : {"XDG_DATA_HOME", "XDG_STATE_HOME"}) setenv(name, GetScratchFolder().c_str(), 1);
        setenv("XDG_CACHE_HOME", s_Folder.c_str(), 1); // children share the cache of compiled shaders
        play();
    });
}
