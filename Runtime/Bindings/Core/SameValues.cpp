// Checks the enumerators that script and engine exchange as numbers.
#include "Runtime/Core/Log/Diagnostics.h"
#include "Runtime/Device/Touches.h"
#include "Runtime/Input/KeyCodes.h"
#include "Runtime/Objects/Object.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Scripting/SameOnBothSides.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/System/SystemQueries.h"
#include "ScriptApi/Graphics/QualitySettings.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/Input/KeyCode.h"
#include "ScriptApi/Input/Touch.h"
#include "ScriptApi/Object/Object.h"
#include "ScriptApi/Services/Application.h"

ASSERT_SAME_VALUE(kHideInHierarchy, UlmarEngine::HideFlags::HideInHierarchy);
ASSERT_SAME_VALUE(kHideInInspector, UlmarEngine::HideFlags::HideInInspector);
ASSERT_SAME_VALUE(kDontSave, UlmarEngine::HideFlags::DontSave);
ASSERT_SAME_VALUE(kNotEditable, UlmarEngine::HideFlags::NotEditable);
ASSERT_SAME_VALUE(kHideAndDontSave, UlmarEngine::HideFlags::HideAndDontSave);

ASSERT_SAME_VALUE(LogType::Error, UlmarEngine::LogType::Error);
ASSERT_SAME_VALUE(LogType::Assert, UlmarEngine::LogType::Assert);
ASSERT_SAME_VALUE(LogType::Warning, UlmarEngine::LogType::Warning);
ASSERT_SAME_VALUE(LogType::Log, UlmarEngine::LogType::Log);
ASSERT_SAME_VALUE(LogType::Exception, UlmarEngine::LogType::Exception);

ASSERT_SAME_VALUE(kPortrait, UlmarEngine::ScreenOrientation::Portrait);
ASSERT_SAME_VALUE(kPortraitUpsideDown, UlmarEngine::ScreenOrientation::PortraitUpsideDown);
ASSERT_SAME_VALUE(kLandscapeLeft, UlmarEngine::ScreenOrientation::LandscapeLeft);
ASSERT_SAME_VALUE(kLandscapeRight, UlmarEngine::ScreenOrientation::LandscapeRight);
ASSERT_SAME_VALUE(kAutoRotation, UlmarEngine::ScreenOrientation::AutoRotation);

ASSERT_SAME_VALUE(kNotReachable, UlmarEngine::NetworkReachability::NotReachable);
ASSERT_SAME_VALUE(kReachableViaCarrierDataNetwork, UlmarEngine::NetworkReachability::ReachableViaCarrierDataNetwork);
ASSERT_SAME_VALUE(kReachableViaLocalAreaNetwork, UlmarEngine::NetworkReachability::ReachableViaLocalAreaNetwork);

ASSERT_SAME_VALUE(kNoColorSpace, UlmarEngine::ColorSpace::Uninitialized);
ASSERT_SAME_VALUE(kGammaColorSpace, UlmarEngine::ColorSpace::Gamma);
ASSERT_SAME_VALUE(kLinearColorSpace, UlmarEngine::ColorSpace::Linear);

ASSERT_SAME_VALUE(TouchPhase::Began, UlmarEngine::TouchPhase::Began);
ASSERT_SAME_VALUE(TouchPhase::Moved, UlmarEngine::TouchPhase::Moved);
ASSERT_SAME_VALUE(TouchPhase::Stationary, UlmarEngine::TouchPhase::Stationary);
ASSERT_SAME_VALUE(TouchPhase::Ended, UlmarEngine::TouchPhase::Ended);
ASSERT_SAME_VALUE(TouchPhase::Canceled, UlmarEngine::TouchPhase::Canceled);

ASSERT_SAME_VALUE(kFirstMouseButton, UlmarEngine::KeyCode::Mouse0);
ASSERT_SAME_VALUE(kFirstJoystickButton, UlmarEngine::KeyCode::JoystickButton0);
