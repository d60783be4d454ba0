/*
 * Makes the toolkit's text classes known to the type registry in a single call.
 */
#include "Toolkit/Text/RegisterText.h"
#include "Toolkit/Text/UIFont.h"
#include "Toolkit/Text/UIInput.h"
#include "Toolkit/Text/UIInputOnGUI.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Text/UITextList.h"

void UlmarEngine::Brix::RegisterToolkitText() {
    RegisterTypes<BrixText, UIFont, UILabel, UIInput, UIInputOnGUI, UITextList>();
}
