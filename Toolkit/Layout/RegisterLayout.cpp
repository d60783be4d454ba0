#include "Toolkit/Layout/RegisterLayout.h"
#include "Toolkit/Layout/ContainerFollower.h"
#include "Toolkit/Layout/UIAnchor.h"
#include "Toolkit/Layout/UIOrthoCamera.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Layout/UIStretch.h"
#include "Toolkit/Layout/UIViewport.h"

void UlmarEngine::Brix::RegisterToolkitLayout() {
    RegisterTypes<UIRoot, UIOrthoCamera, UIViewport, ContainerFollower, UIAnchor, UIStretch>();
}
