#include "Classes/Main.h"
#include "Classes/PlayOptions.h"
#include "Classes/Rehearsal.h"
#include "Classes/UlmarAppController.h"
#include "Platform/App/Desktop/WindowedMachine.h"
#include "Platform/App/Services/LocalGameCenter.h"
#include "Platform/App/SteppedMachine.h"
#include "Platform/App/System/Environment.h"
#include "Platform/App/System/Folders.h"
#include "Platform/Metal/Device.h"
#include "Runtime/Core/Log/Console.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/threaded/ClientCreation.h"
#include "Runtime/Player/EngineInterface.h"
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cxxabi.h>
#include <exception>
#include <execinfo.h>
#include <malloc.h>
#include <syslog.h>

static std::terminate_handler s_PreviousHandler;

static void WriteException(const char* reason) {
    const std::type_info* type = abi::__cxa_current_exception_type();
    char* name = type ? abi::__cxa_demangle(type->name(), nullptr, nullptr, nullptr) : nullptr;
    void* frames[64];
    int count = backtrace(frames, 64);
    char** names = backtrace_symbols(frames, count);
    std::string stack;
    for (int i = 0; names && i < count; ++i) stack += std::string(names[i]) + "\n";
    syslog(LOG_ERR, "Uncaught exception: %s: %s\n%s", name ? name : "unknown", reason, stack.c_str());
}

[[noreturn]] static void HandleUncaughtException() {
    try {
        if (std::exception_ptr exception = std::current_exception()) std::rethrow_exception(exception);
        WriteException("");
    } catch (const std::exception& exception) { WriteException(exception.what()); } catch (...) {
        WriteException("");
    }
    if (s_PreviousHandler) s_PreviousHandler();
    std::abort();
}

static int WriteToSystemLog(ConsoleLine, const char* format, va_list arguments) {
    vsyslog(LOG_INFO, format, arguments);
    return 1; // the line is also printed
}

/// Runs at exit. An engine that can't start ends the process with messages for developers: this one is for players.
static void ExplainFailedStart() {
    const UlmarAppController* controller = GetAppController();
    if (!controller || controller->IsEngineReady()) return;
    fprintf(stderr, "The game in %s can't be played: %s.\n", GetBundleFolder().c_str(),
            controller->GetUlmarView() ? "its graphics could not be started"
                                       : "its data is broken, or made for another version");
}

/// The driver takes large aligned blocks for textures and shadow maps. A freed one leaves a hole in the heap that is a
/// little too small for the next, so the heap would grow with each level: they get mappings of their own. Buffers below
/// that size come and go within frames; the heap keeps its free end for them.
static void KeepHeapFromGrowing() {
    constexpr int kSmallestMapping = 1 << 20, kFreeEndOfHeap = 64 << 20; // in bytes
    mallopt(M_MMAP_THRESHOLD, kSmallestMapping);
    mallopt(M_TRIM_THRESHOLD, kFreeEndOfHeap);
}

static void PrepareProcess() {
    KeepHeapFromGrowing();
    atexit(ExplainFailedStart);
    s_PreviousHandler = std::set_terminate(HandleUncaughtException);
    putchar('\n');
    const bool isFile = ftell(stdout) >= 0;
    if (!isFile) SetConsoleLogHook(WriteToSystemLog); // otherwise the output would be lost
    signal(SIGPIPE, SIG_IGN);                         // writing to a closed socket fails, but doesn't end the process
}

/// Makes SIGINT, SIGTERM and SIGHUP end the game as closing its window does.
static void EndOnSignals() {
    for (int number : {SIGINT, SIGTERM, SIGHUP}) {
        const auto before = signal(number, [](int which) {
            App::Machine::Current().End();
            signal(which, SIG_DFL); // a second signal kills a process that hangs
        });
        if (before == SIG_IGN) signal(number, SIG_IGN); // stays ignored for nohup and for a shell's background jobs
    }
}

static void OpenPreferences(App::Preferences& preferences) {
    const std::string folder = GetDocumentsFolder();
    if (folder.empty()) return;
    if (const std::string problem = preferences.Open(folder + "/Preferences.plist"); !problem.empty())
        ReportError("%s", problem.c_str());
}

static std::unique_ptr<App::Machine> OpenMachine(PlayOptions& options, App::Property info) {
    constexpr int kFramesWithoutAnEnd = 300;
    std::unique_ptr<App::Machine> machine;
    if (!options.offScreen) machine = App::OpenWindowedMachine(GetGameName(), options.size);
    if (!options.offScreen && !machine)
        fputs("No window with OpenGL ES could be opened on a display: the game plays off screen.\n", stderr);
    if (!options.frames && (!machine || !options.picture.empty())) options.frames = kFramesWithoutAnEnd;
    if (!machine) {
        auto stepped = std::make_unique<App::SteppedMachine>(options.size, 1);
        stepped->network = stepped->Machine::GetNetwork();
        stepped->device = App::DescribeThisMachine();
        machine = std::move(stepped);
    }
    machine->bundleInfo = std::move(info);
    OpenPreferences(machine->preferences);
    return machine;
}

int UlmarMain(int argc, char** argv) { return UlmarMain<UlmarAppController>(argc, argv); }

int UlmarMain(int argc, char** argv, UlmarAppController* (*newController)()) {
    PlayOptions options = ParsePlayOptions(argc, argv);
    if (options.help) {
        fputs(GetPlayHelp(), stdout);
        return 0;
    }
    if (!options.error.empty()) {
        fprintf(stderr, "%s\n", options.error.c_str());
        return 1;
    }
    SetBundleFolder(options.bundleFolder);
    App::Property info = App::ReadProperties(GetBundleFolder() + "/Info.plist");
    SetGameName(info["CFBundleName"].ToText());
    PrepareProcess();
    if (!EngineParseCommandLine(argc, argv)) return -1;

    std::unique_ptr<App::Machine> machine = OpenMachine(options, std::move(info));
    const std::string documents = GetDocumentsFolder();
    // The window has opened with the user's own settings, which tell where the input method listens.
    if (!documents.empty()) App::SetConfigFolder(documents);
    App::LocalGameCenter localGameCenter(documents.empty() ? "" : documents + "/GameCenter.plist");
    if (!App::GameCenter::installed) App::GameCenter::installed = &localGameCenter;
    EngineChooseFirstLevel(options.level.c_str());
    if (options.threaded) EngineChooseThreadedDevice(kDefaultGfxQueueSize);
    EndOnSignals();
    const std::unique_ptr<UlmarAppController> controller(newController());
    controller->highestRenderingAPI = options.highestAPI;
    Mtl::OfferDevice(options.highestAPI == kRenderingAPIMetal);
    Rehearsal rehearsal(options);
    machine->Run(*controller);
    if (rehearsal.HasFailed())
        fprintf(stderr, "No picture was saved as %s: it can't be written, or the game ended before frame %d.\n",
                options.picture.c_str(), options.frames);
    return rehearsal.HasFailed();
}
