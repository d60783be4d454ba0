#include "Toolkit/Core/RegisterCore.h"
#include "Toolkit/Core/UISnapshotPoint.h"
#include "Toolkit/Core/UIWidget.h"

void UlmarEngine::Brix::RegisterToolkitCore() { RegisterTypes<UIRect, UIWidget, UISnapshotPoint>(); }
