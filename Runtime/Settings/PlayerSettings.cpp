#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/System/DeviceModel.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>

template <class Kind> void PlayerSettings::AspectRatios::Transfer(Kind& transfer) {
    transfer.Transfer(is4To3, "4:3");
    transfer.Transfer(is5To4, "5:4");
    transfer.Transfer(is16To10, "16:10");
    transfer.Transfer(is16To9, "16:9");
    transfer.Transfer(others, "Others");
    transfer.Align();
}

// Older builds stored other numbers for some choices.
static int GetCurrentGraphicsChoice(int stored) { return stored == 9000 ? kRenderingAPIMetal : stored; }
static int GetCurrentResolutionChoice(int stored) {
    return stored == 1 ? k640x960 : stored == 2 ? kNativeResolution : stored;
}

template <class Kind> void PlayerSettings::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_AndroidProfiler, "AndroidProfiler");
    transfer.Align();
    transfer.Transfer(defaultScreenOrientation, "defaultScreenOrientation");
    transfer.Transfer(m_TargetDevice, "targetDevice");
    transfer.Transfer(m_TargetGlesGraphics, "targetGlesGraphics");
    transfer.Transfer(targetIOSGraphics, "targetIOSGraphics");
    transfer.Transfer(targetResolution, "targetResolution");
    if (transfer.IsReading()) {
        targetIOSGraphics = GetCurrentGraphicsChoice(targetIOSGraphics);
        targetResolution = GetCurrentResolutionChoice(targetResolution);
    }
    transfer.Transfer(accelerometerFrequency, "accelerometerFrequency");
    transfer.Transfer(companyName, "companyName");
    transfer.Transfer(productName, "productName");
    transfer.Transfer(defaultCursor, "defaultCursor", kNoMetaFlags, "PPtr<Texture2D>");
    transfer.Transfer(cursorHotspot, "cursorHotspot");
    transfer.Transfer(m_DefaultScreenWidth, "defaultScreenWidth");
    transfer.Transfer(m_DefaultScreenHeight, "defaultScreenHeight");
    transfer.Transfer(m_DefaultScreenWidthWeb, "defaultScreenWidthWeb");
    transfer.Transfer(m_DefaultScreenHeightWeb, "defaultScreenHeightWeb");
    transfer.Transfer(m_RenderingPath, "m_RenderingPath");
    transfer.Transfer(m_MobileRenderingPath, "m_MobileRenderingPath");
    transfer.Transfer(m_ActiveColorSpace, "m_ActiveColorSpace");
    transfer.Transfer(m_MTRendering, "m_MTRendering");
    transfer.Transfer(m_MobileMTRendering, "m_MobileMTRendering");
    transfer.Transfer(m_UseDX11, "m_UseDX11");
    transfer.Transfer(m_Stereoscopic3D, "m_Stereoscopic3D");
    transfer.Align();
    transfer.Transfer(m_IosShowActivityIndicatorOnLoading, "iosShowActivityIndicatorOnLoading");
    transfer.Transfer(m_AndroidShowActivityIndicatorOnLoading, "androidShowActivityIndicatorOnLoading");
    transfer.Transfer(m_DisplayResolutionDialog, "displayResolutionDialog");
    transfer.Transfer(m_AllowedAutorotations[0], "allowedAutorotateToPortrait");
    transfer.Transfer(m_AllowedAutorotations[1], "allowedAutorotateToPortraitUpsideDown");
    transfer.Transfer(m_AllowedAutorotations[2], "allowedAutorotateToLandscapeRight");
    transfer.Transfer(m_AllowedAutorotations[3], "allowedAutorotateToLandscapeLeft");
    transfer.Transfer(useOSAutorotation, "useOSAutorotation");
    transfer.Transfer(use32BitDisplayBuffer, "use32BitDisplayBuffer");
    transfer.Transfer(use24BitDepthBuffer, "use24BitDepthBuffer");
    transfer.Align();
    transfer.Transfer(m_DefaultIsFullScreen, "defaultIsFullScreen");
    transfer.Transfer(m_DefaultIsNativeResolution, "defaultIsNativeResolution");
    transfer.Transfer(m_RunInBackground, "runInBackground");
    transfer.Transfer(m_CaptureSingleScreen, "captureSingleScreen");
    transfer.Transfer(overrideIPodMusic, "Override IPod Music");
    transfer.Transfer(prepareIOSForRecording, "Prepare IOS For Recording");
    transfer.Transfer(enableHWStatistics, "enableHWStatistics");
    transfer.Transfer(m_UsePlayerLog, "usePlayerLog");
    transfer.Transfer(m_StripPhysics, "stripPhysics");
    transfer.Transfer(m_ForceSingleInstance, "forceSingleInstance");
    transfer.Transfer(m_ResizableWindow, "resizableWindow");
    transfer.Transfer(m_Reserved, "reserved");
    transfer.Transfer(gpuSkinning, "gpuSkinning");
    transfer.Transfer(m_XboxPIXTextureCapture, "xboxPIXTextureCapture");
    transfer.Transfer(m_XboxEnableAvatar, "xboxEnableAvatar");
    transfer.Transfer(m_XboxEnableKinect, "xboxEnableKinect");
    transfer.Transfer(m_XboxEnableKinectAutoTracking, "xboxEnableKinectAutoTracking");
    transfer.Transfer(m_XboxEnableFitness, "xboxEnableFitness");
    transfer.Transfer(m_VisibleInBackground, "visibleInBackground");
    transfer.Align();
    transfer.Transfer(m_MacFullscreenMode, "macFullscreenMode");
    transfer.Transfer(m_D3d9FullscreenMode, "d3d9FullscreenMode");
    transfer.Transfer(m_D3d11ForceExclusiveMode, "d3d11ForceExclusiveMode");
    transfer.Align();
    transfer.Transfer(m_XboxSpeechDB, "xboxSpeechDB");
    transfer.Transfer(m_XboxEnableHeadOrientation, "xboxEnableHeadOrientation");
    transfer.Transfer(m_XboxEnableGuest, "xboxEnableGuest");
    transfer.Align();
    transfer.Transfer(m_VideoMemoryForVertexBuffers, "videoMemoryForVertexBuffers");
    transfer.Transfer(m_SupportedAspectRatios, "m_SupportedAspectRatios");
    transfer.Transfer(bundleIdentifier, "iPhoneBundleIdentifier");
    transfer.Transfer(m_MetroEnableIndependentInputSource, "metroEnableIndependentInputSource");
    transfer.Transfer(m_MetroEnableLowLatencyPresentationAPI, "metroEnableLowLatencyPresentationAPI");
    transfer.Align();
}
IMPLEMENT_TRANSFER(PlayerSettings)

PlayerSettings& GetPlayerSettings() { return *GetManagerInSlot<PlayerSettings>(ManagerSlot::PlayerSettings); }
bool IsPlayerSettingsPresent() { return GetManagerInSlot(ManagerSlot::PlayerSettings); }

void PlayerSettings::CheckConsistency() {
    Super::CheckConsistency();
    m_RenderingPath = std::clamp(m_RenderingPath, 0, 2);
    m_ActiveColorSpace = std::clamp<int>(m_ActiveColorSpace, kGammaColorSpace, kLinearColorSpace);
}

void PlayerSettings::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (mode & kAwakeFromFileThreaded && HasGfxDevice()) ApplyCursor();
}
void PlayerSettings::ApplyCursor() const { SetDefaultCursorImage({defaultCursor, cursorHotspot}); }

bool PlayerSettings::GetAutorotationAllowed(int orientation) const {
    if (orientation >= 0 && orientation < 4) return m_AllowedAutorotations[orientation];
    ReportError("orientation out of range");
    return false;
}

ColorSpace PlayerSettings::GetDesiredColorSpace() const {
    return gGraphicsCaps.hasSRGBReadWrite ? ColorSpace(m_ActiveColorSpace) : kGammaColorSpace;
}

ColorSpace GetActiveColorSpace() {
    return IsPlayerSettingsPresent() ? GetPlayerSettings().GetDesiredColorSpace() : kNoColorSpace;
}

static CursorImage s_DefaultCursorImage;
void SetDefaultCursorImage(const CursorImage& image) { s_DefaultCursorImage = image; }
const CursorImage& GetDefaultCursorImage() { return s_DefaultCursorImage; }
