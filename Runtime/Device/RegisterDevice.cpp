#include "Runtime/Device/RegisterDevice.h"
#include "Runtime/Core/StartupShutdown.h"
#include "Runtime/Device/CachingManager.h"
#include "Runtime/Device/DeskInput.h"
#include "Runtime/Device/HardwareStats.h"
#include "Runtime/Device/Keyboard.h"
#include "Runtime/Device/MotionSensors.h"
#include "Runtime/Device/Touches.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Modules/IDevice.h"
#include <optional>

namespace {
/// Forwards the player's calls to the functions of this folder.
class Device final : public IDevice {
public:
    Device() { Install(); }

    void Start() override {
        StartMotionSensors();
        InitInputLayer();
    }
    void UpdateInput() override {
        ReadMotionSensors();
        PublishTouches();
    }
    void Stop() override {
        StopMotionSensors();
        ShutdownInputLayer();
        ReleaseHardwareStatsRequest(m_HardwareReport);
    }
    void HideKeyboard() override { UlmarKeyboardHide(); }
    void SendHardwareReport() override { SendHardwareStats(m_HardwareReport); }

    void TouchesChanged(const App::TouchEvent& event) override { TrackTouches(event); }
    void ReceiveDeskEvent(const App::DeskEvent& event) override { ::ReceiveDeskEvent(event); }

private:
    std::shared_ptr<void> m_HardwareReport;
};
std::optional<Device> s_Device;
} // namespace

void RegisterDevice() {
    s_Device.emplace();
    AddClassRegistrationCallbacks(InputManager::kClassID, nullptr, nullptr, nullptr, [] { s_Device.reset(); });
    SetDownloadCache(&GetCachingManager());
    constexpr int kAfterDownloads = -1; // they end at the order 0, and lower orders end later
    RegisterStartupShutdownCallbacks(
        nullptr,
        [] {
            SetDownloadCache(nullptr);
            GetCachingManager().Close();
        },
        kAfterDownloads);
}
