#include "Tests/Soak/SampleInShell.h"
#include "Classes/UlmarAppController.h"
#include "Platform/App/System/Folders.h"
#include "Platform/Metal/Device.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/threaded/ClientCreation.h"
#include "Runtime/Player/EngineInterface.h"
#include "ScriptApi/Services/Application.h"
#include "Tests/Soak/Soak.h"
#include <stdexcept>

SampleInShell::SampleInShell(const Options& options) : machine(options.size, 1) {
    SetBundleFolder(GetPackedSample());
    Mtl::OfferDevice(options.api == kRenderingAPIMetal);
    EngineParseCommandLine(0, nullptr);
    EngineChooseFirstLevel(options.level.c_str());
    if (options.threaded) EngineChooseThreadedDevice(kDefaultGfxQueueSize);
    m_Controller = std::make_unique<UlmarAppController>();
    m_Controller->highestRenderingAPI = options.api;
    machine.Begin(*m_Controller);
    while (!m_Controller->IsEngineReady()) machine.Step();
}

SampleInShell::~SampleInShell() { App::Terminate(); }

void SampleInShell::RunFrames(int count) {
    constexpr int kMostRefreshesAFrame = 60;
    const int last = m_Controller->GetPresentedFrameCount() + count;
    for (int refreshes = 0; m_Controller->GetPresentedFrameCount() < last; ++refreshes) {
        if (refreshes > count * kMostRefreshesAFrame) throw std::runtime_error("the shell presents no frames");
        machine.Step();
    }
}

void SampleInShell::LoadLevel(const std::string& name) {
    UlmarEngine::Application::LoadLevel(Script::String(name));
    RunFrames();
}
