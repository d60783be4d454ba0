/*
 * Starts an app controller on the current stepped machine, plays single frames on demand and reads
 * back what a display shows. The constructor makes its process-wide choices (folder, threading,
 * Metal, API) before it launches the controller, then steps the machine until the engine is ready.
 * The destructor goes the other way: surfaces first, then the device, then the controller, because
 * each of these still needs the next. The pixel readers work on the layer of a display, or on the
 * game's own screen if no shell is running.
 */
#include "Tests/Support/GameShell.h"
#include "Classes/UlmarAppController.h"
#include "Platform/App/SteppedMachine.h"
#include "Platform/App/System/Folders.h"
#include "Platform/Metal/Device.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/Targets/ShellSurfacesGLES.h"
#include "Runtime/GfxDevice/threaded/DeviceThread.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Screen/DisplaySurfaceMTL.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/PackedGame.h"
#include <cstring>

static_assert(kOnMetal == kRenderingAPIMetal);
static constexpr uint32_t kRingSize = 1 << 16; // bytes: small enough to wrap within a few frames

GameShell::GameShell(const std::string& folder, int api, bool threaded)
    : m_Controller(std::make_unique<UlmarAppController>()) {
    SetBundleFolder(folder);
    EngineParseCommandLine(0, nullptr);
    // The size of the command ring also serves as the switch: zero asks for a device without a
    // second thread.
    EngineChooseThreadedDevice(threaded ? kRingSize : 0);
    Mtl::OfferDevice(api == kRenderingAPIMetal);
    m_Controller->highestRenderingAPI = api;
    m_Controller->DidFinishLaunching({});
    m_Controller->DidBecomeActive();
    while (!m_Controller->IsEngineReady()) static_cast<App::SteppedMachine&>(App::Machine::Current()).Step();
}

/// Displays return these surfaces to the device when they are destroyed, but here the device is deleted first.
static void DestroyEngineSurfaces(DisplayManager& displays) {
    const ScopedDeviceOwnership ownership;
    auto* device = dynamic_cast<ShellSurfacesGLES*>(&GetExecutingGfxDevice());
    // Any other kind of device, such as the one for Metal, has no shell surfaces to give back
    // here.
    if (!device) return;
    for (const auto& screen : App::Machine::Current().screens) {
        const DisplayConnection* display = displays.GetDisplay(screen.get());
        // A screen may have no display and a display no surface. Each handle is set to null as it
        // is passed on, so the display finds nothing left to return when it is destroyed after the
        // device.
        if (UlmarDisplaySurfaceBase* surface = display ? display->GetSurface() : nullptr)
            for (RenderSurfaceHandle* handle : {&surface->renderColorBuffer, &surface->systemColorBuffer,
                                                &surface->renderDepthBuffer, &surface->systemDepthBuffer})
                device->DestroyShellSurface(std::exchange(*handle, nullptr));
    }
}

GameShell::~GameShell() {
    m_Controller->WillTerminate(); // without WillResignActive, which runs a frame: objects of the test may be gone
    DestroyEngineSurfaces(m_Controller->GetDisplayManager());
    delete &GetGfxDevice(); // the engine keeps it for the next start, but its context ends with the controller
    SetGfxDevice(nullptr);
    m_Controller.reset();
    // These are global, so without the reset the next game would start with what this device could
    // do.
    gGraphicsCaps = {};
    Mtl::OfferDevice(false);
}

void GameShell::RunFrame() {
    m_Controller->GetDisplayManager().PrepareFrameRendering();
    EngineRunFrame();
    m_Controller->GetDisplayManager().TeardownRendering();
}

std::vector<uint32_t> GetShownPixels(PackedGame& game) {
    // While a shell runs, its main display is read and the game passed in isn't looked at.
    UlmarAppController* shell = GetAppController();
    return shell ? GetShownPixels(shell->GetDisplayManager().GetMainDisplay()) : game.GetScreen().GetPixels();
}

static std::vector<uint8_t> ReadLayer(const Gles::Layer& layer) {
    Gles::Context* const context = GetMainEAGLContext();
    Gles::Context* const before = Gles::Context::GetCurrent();
    // Reading needs the main context to be current. The one that was current before is put back,
    // so that a test can read between its own GL calls.
    Gles::Context::SetCurrent(context);
    const std::vector<uint8_t> pixels = context->Read(layer);
    Gles::Context::SetCurrent(before);
    return pixels;
}

std::vector<uint32_t> GetShownPixels(DisplayConnection& display) {
    const ScopedDeviceOwnership ownership;
    const std::vector<uint8_t> bytes = display.GetSurface()->api == kRenderingAPIMetal
                                           ? static_cast<UlmarDisplaySurfaceMTL*>(display.GetSurface())->layer->Read()
                                           : ReadLayer(*display.GetView()->GetLayer());
    // Four bytes make a pixel: a layer of 64 by 64 gives 16384 bytes and so 4096 pixels.
    std::vector<uint32_t> pixels(bytes.size() / sizeof(uint32_t));
    memcpy(pixels.data(), bytes.data(), bytes.size());
    return pixels;
}
