#pragma once
#include "Runtime/Camera/Scene/SceneCullingParameters.h"
#include "Runtime/Camera/Shadows/CasterPlanes.h"

class Light;
struct CameraShadowSetup;

/// The part of the camera's frustum between two distances along the view.
ReceiverFrustum GetReceiverFrustum(const CameraShadowSetup& setup, float nearDistance, float farDistance);

/// The nodes of the camera's lists whose shadows from this light can fall into the camera's shadow range.
void CullLightShadowCasters(const Light& light, const CameraShadowSetup& setup, IndexLists& casters);
