#include "Toolkit/Scrolling/RegisterScrolling.h"
#include "Toolkit/Scrolling/SpringPanel.h"
#include "Toolkit/Scrolling/UICenterOnChild.h"
#include "Toolkit/Scrolling/UICenterOnClick.h"
#include "Toolkit/Scrolling/UIDragScrollView.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Scrolling/UIWrapContent.h"

void UlmarEngine::Brix::RegisterToolkitScrolling() {
    RegisterTypes<SpringPanel, UICenterOnChild, UICenterOnClick, UIDragScrollView, UIScrollView, UIWrapContent>();
}
