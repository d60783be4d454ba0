#pragma once
#include "Runtime/Math/Vector2.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/PPtr.h"
#include <string>

enum ColorSpace : int { kNoColorSpace = -1, kGammaColorSpace = 0, kLinearColorSpace = 1 };

/// Settings of the game that were chosen when it was built.
class PlayerSettings : public GlobalGameManager {
    ENGINE_CLASS(PlayerSettings, GlobalGameManager, 129)
public:
    std::string companyName, productName;
    std::string bundleIdentifier = "com.Company.ProductName";

    // The screen. Stored orientations are 0 portrait, 1 upside down, 2 landscape right, 3 landscape left, 4 automatic;
    // ScreenOrientation has other numbers.
    int defaultScreenOrientation = 4;
    bool GetAutorotationAllowed(int orientation) const; // takes 0 to 3
    bool useOSAutorotation = true;                      // the system animates the rotation
    int targetResolution = 0;                           // a TargetResolution
    bool use32BitDisplayBuffer = true;                  // false: 16 bits a pixel
    bool use24BitDepthBuffer = true;                    // with a stencil; false: 16 bits without one

    // Rendering.
    int targetIOSGraphics = -1; // the highest RenderingAPI that may be chosen; -1 for any
    int GetMobileRenderingPath() const { return m_MobileRenderingPath; } // for cameras without a path of their own
    ColorSpace GetDesiredColorSpace() const; // kGammaColorSpace if the graphics device can't do linear
    bool gpuSkinning = false;

    int accelerometerFrequency = 60; // samples a second
    bool overrideIPodMusic = false;
    bool prepareIOSForRecording = false;
    bool enableHWStatistics = true; // the game may send one report about its device

    PPtr<Object> defaultCursor; // a Texture2D
    Vector2f cursorHotspot;
    void ApplyCursor() const;

    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    struct AspectRatios {
        static constexpr const char* kTypeName = "AspectRatios";
        bool is4To3 = true, is5To4 = true, is16To10 = true, is16To9 = true, others = true;
        template <class Kind> void Transfer(Kind& transfer);
    };

    bool m_AllowedAutorotations[4] = {true, true, true, true}; // indexed by orientation
    int m_MobileRenderingPath = 1;
    int m_ActiveColorSpace = 0;

    // Settings of other platforms, kept only to write them as they were read.
    bool m_AndroidProfiler = false;
    int m_TargetDevice = 2, m_TargetGlesGraphics = 1;
    int m_DefaultScreenWidth = 1024, m_DefaultScreenHeight = 768;
    int m_DefaultScreenWidthWeb = 960, m_DefaultScreenHeightWeb = 600;
    int m_RenderingPath = 1;
    bool m_MTRendering = true, m_MobileMTRendering = false, m_UseDX11 = true, m_Stereoscopic3D = false;
    int m_IosShowActivityIndicatorOnLoading = -1, m_AndroidShowActivityIndicatorOnLoading = -1;
    int m_DisplayResolutionDialog = 1;
    bool m_DefaultIsFullScreen = true, m_DefaultIsNativeResolution = true, m_RunInBackground = false;
    bool m_CaptureSingleScreen = false, m_UsePlayerLog = true, m_StripPhysics = false, m_ForceSingleInstance = false;
    bool m_ResizableWindow = false, m_Reserved = false, m_VisibleInBackground = false;
    bool m_XboxPIXTextureCapture = false, m_XboxEnableAvatar = false, m_XboxEnableKinect = false;
    bool m_XboxEnableKinectAutoTracking = false, m_XboxEnableFitness = false;
    int m_MacFullscreenMode = 2, m_D3d9FullscreenMode = 1;
    bool m_D3d11ForceExclusiveMode = false;
    unsigned m_XboxSpeechDB = 0;
    bool m_XboxEnableHeadOrientation = false, m_XboxEnableGuest = false;
    int m_VideoMemoryForVertexBuffers = 0;
    AspectRatios m_SupportedAspectRatios;
    bool m_MetroEnableIndependentInputSource = false, m_MetroEnableLowLatencyPresentationAPI = false;
};
PlayerSettings& GetPlayerSettings();
bool IsPlayerSettingsPresent();

/// The colour space in which the game is lit. kNoColorSpace while there are no player settings.
ColorSpace GetActiveColorSpace();

/// The mouse pointer's image, unless a script sets another one.
struct CursorImage {
    PPtr<Object> texture;
    Vector2f hotSpot; // the pixel of the image that points
};
void SetDefaultCursorImage(const CursorImage& image);
const CursorImage& GetDefaultCursorImage();
